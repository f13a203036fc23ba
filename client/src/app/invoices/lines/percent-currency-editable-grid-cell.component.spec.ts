/*
 * Tests the discount cell inside a form, through the events that a user's keys and pasting would
 * raise. Made-up events put no text into a box, so each test sets the input's value itself and
 * then sends an `input` event and Enter. The outcome is read from the host's bound text, and in
 * one test also from the form's validation. The remembered mode in localStorage is shared state,
 * so the tests that depend on it set or clear it first.
 */
import '@common/localization/locale';
import { Component, ViewChild } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import type { NumberFormat } from '@common/localization/translator';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { PercentCurrencyEditableGridCellComponent } from './percent-currency-editable-grid-cell.component';

@Component({
  imports: [PercentCurrencyEditableGridCellComponent, ValidationGroupDirective],
  template: `
    <form lgValidationGroup>
      <app-percent-currency-editable-grid-cell [format]="format" [(value)]="discount" />
    </form>
  `,
})
class HostComponent {
  @ViewChild(ValidationGroupDirective) group!: ValidationGroupDirective;
  readonly format: Exclude<NumberFormat, string> = { type: 'currency', currency: 'IRR' };
  /**
   * Bound both ways: it gives the cell its first text and receives what the cell emits.
   */
  discount = '';
}

it.each(['', '5%', '7%', '700'])('takes "٪5" for a percent, also after amounts, and over "%s"', (before) => {
  // With amounts remembered, the empty discount begins as one too, so the percent can come only
  // from the sign.
  localStorage.setItem('percent-currency-editable-grid-cell', 'currency');
  const fixture = TestBed.createComponent(HostComponent);
  fixture.componentInstance.discount = before;
  fixture.detectChanges();
  const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
  input.dispatchEvent(new KeyboardEvent('keydown', { key: '٪', bubbles: true }));
  fixture.detectChanges();
  // Over "5%" the sign alone switches to an amount, and this digit right after it switches back to
  // percent. It is a Persian digit, which the cell has to accept like a Latin one.
  input.dispatchEvent(new KeyboardEvent('keydown', { key: '۵', bubbles: true }));
  fixture.detectChanges();
  input.value = '5';
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(fixture.componentInstance.discount).toBe('5%');
  // The mode set last is the one remembered for the next empty discount.
  expect(localStorage.getItem('percent-currency-editable-grid-cell')).toBe('percent');
});

it('takes a pasted "5%" for a percent, also over an amount', () => {
  const fixture = TestBed.createComponent(HostComponent);
  fixture.componentInstance.discount = '700';
  fixture.detectChanges();
  const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
  // Two cells, parted by a tab: only the first decides, so the 7 must have no effect.
  const clipboardData = { getData: () => '5%\t7' };
  input.dispatchEvent(Object.assign(new Event('paste', { bubbles: true }), { clipboardData }));
  fixture.detectChanges();
  input.value = '5';
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }));
  expect(fixture.componentInstance.discount).toBe('5%');
});

it.each([
  ['50', '', '50%', true],
  ['500', '', '500', true],
  ['150', '%', '150%', false],
])('takes "%s%s", which begins as a percent, for %s at once; valid: %s', (figure, sign, discount, isValid) => {
  // With nothing remembered, an empty discount begins as a percent.
  localStorage.clear();
  const fixture = TestBed.createComponent(HostComponent);
  fixture.detectChanges();
  const input: HTMLInputElement = fixture.nativeElement.querySelector('input');
  input.value = figure;
  input.dispatchEvent(new InputEvent('input', { bubbles: true }));
  const press = (key: string) => input.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  if (sign) {
    press(sign);
    fixture.detectChanges();
  }
  // The key that ends the typing sends the form before the page is drawn anew.
  press('Enter');
  const host = fixture.componentInstance;
  // 500 is above 100 and turns into an amount without a bound, so it is valid. 150 with the sign
  // stays a percent and breaks the bound of 100.
  expect([host.group.validate().isValid, host.discount]).toEqual([isValid, discount]);
});
