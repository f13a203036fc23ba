/*
 * Mounts two buttons in a small host and drives them with real DOM events, to check the accessible
 * name, the tooltip text and which clicks get through. The host's counters record the clicks that
 * pass the button's capturing guard, so the expectations read them instead of spying on handlers.
 * The steps share one fixture: the first click must come before the button is disabled.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { start } from '@common/texts/start';
import * as drawings from '@kit/icons/drawings';
import { addIcons } from '@kit/icons/icon.component';
import { ButtonComponent } from './button.component';

@Component({
  imports: [ButtonComponent],
  template: `
    <lg-button icon="save" hint="Save" shortcut="F8" [disabled]="disabled" (click)="clicks = clicks + 1" />
    <lg-button icon="trash" hint="Delete" (click)="deleted = deleted + 1" />
  `,
})
class HostComponent {
  disabled = false;
  clicks = 0;
  deleted = 0;
}

it('is named by its hint, silent while disabled, and a bin takes one click of a double-click', () => {
  registerTexts(start);
  useTranslator(new Translator('en'));
  addIcons(drawings);
  const fixture = TestBed.createComponent(HostComponent);
  fixture.detectChanges();
  const button: HTMLButtonElement = fixture.nativeElement.querySelector('button');
  expect(button.ariaLabel ?? button.getAttribute('aria-label')).toBe('Save');
  // "F8" holds no plus sign, so the tooltip getter puts no direction marks around it and plain
  // text matches.
  expect(button.dataset['tooltip']).toBe('Save (F8)');
  expect(button.querySelector('svg')).not.toBeNull();

  button.click();
  fixture.componentInstance.disabled = true;
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  // A pointer's click on the drawing reaches the host although the button is disabled.
  button.querySelector('svg')!.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // Still 1: the guard stops the second click while it is being captured, before the host's own
  // listener runs.
  expect(fixture.componentInstance.clicks).toBe(1);

  // The next row has come under the pointer by the second click.
  const bin = fixture.nativeElement.querySelector('button[aria-label=Delete]');
  // The guard drops a bin's click when `detail` is above 1, so 1 counts and 2 doesn't.
  for (const detail of [1, 2]) bin.dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  expect(fixture.componentInstance.deleted).toBe(1);
});
