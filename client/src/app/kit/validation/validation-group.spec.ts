/*
 * Mounts a form with a second group inside it and checks how the outer group validates. The fields
 * register themselves with the nearest group, and the tests reach that group through the template
 * reference `form`. They cover the order of the broken rules, the holding back of a submit, the
 * removal of errors that no longer apply, and values not yet rendered when the check begins.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from './validation-group';

/**
 * The description stays empty and required throughout, so it would break the outer form if the
 * inner group did not keep it.
 */
@Component({
  imports: [TextBoxComponent, ValidationGroupDirective],
  template: `
    <form lgValidationGroup #form="lgValidationGroup" (submit)="saved = saved + 1">
      @if (withName) {
        <lg-text-box label="Name" required [(value)]="name" />
      }
      <lg-text-box label="Code" [required]="codeNeeded" [(value)]="code" />
      <section lgValidationGroup #lines="lgValidationGroup">
        <lg-text-box label="Description" required [value]="''" />
      </section>
      <button type="submit">Save</button>
    </form>
  `,
})
class HostComponent {
  withName = false;
  name = '';
  code = '';
  codeNeeded = true;
  saved = 0;
}

it('checks what is on the screen, in its order, without the groups inside, before a form is sent', () => {
  const fixture = TestBed.createComponent(HostComponent);
  const host: HTMLElement = fixture.nativeElement;
  // Only an element in the document can take the focus or have its form submitted by a click.
  document.body.append(host);
  const show = () => {
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
  };
  const submit = () => host.querySelector('button')!.click();
  show();
  fixture.componentInstance.withName = true; // The name is added last and stands first.
  show();

  const form = fixture.debugElement.children[0].references['form'] as ValidationGroupDirective;
  const { isValid, brokenRules } = form.validate();
  // Code registered before Name, so this order comes from sorting by position in the document.
  expect([isValid, ...brokenRules.map(({ title }) => title)]).toEqual([false, 'Name', 'Code']);
  expect(document.activeElement).toBe(host.querySelector('input'));

  submit();
  expect(fixture.componentInstance.saved).toBe(0);
  const [name, code] = host.querySelectorAll('input');
  for (const input of [name, code]) {
    input.value = 'x';
    // Setting `value` from code raises no event, so the key press is what makes the editor take
    // the text over.
    input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' }));
  }
  submit();
  expect(fixture.componentInstance).toMatchObject({ saved: 1, name: 'x', code: 'x' });
});

it('takes an error away once it is no longer true, whoever changed the value or the rule', async () => {
  const fixture = TestBed.createComponent(HostComponent);
  const host = fixture.componentInstance;
  host.withName = true;
  fixture.autoDetectChanges();
  const errors = () => fixture.nativeElement.querySelectorAll('[role=alert]').length;
  (fixture.debugElement.children[0].references['form'] as ValidationGroupDirective).validate();
  const seen = [];
  // The changes add up: both fields fail, then only Code, then neither once Code is optional.
  for (const change of [{}, { name: 'x' }, { codeNeeded: false }, { name: '' }]) {
    Object.assign(host, change);
    fixture.changeDetectorRef.markForCheck();
    await fixture.whenStable();
    seen.push(errors());
  }
  // An emptied field says nothing before it is checked again.
  expect(seen).toEqual([2, 1, 0, 0]);
});

it('judges by what another field has filled in just before', () => {
  const fixture = TestBed.createComponent(HostComponent);
  fixture.autoDetectChanges();
  const form = fixture.debugElement.children[0].references['form'] as ValidationGroupDirective;
  // The new code has not reached the text box yet. `validate` runs a tick first, without which the
  // required field would still count as empty.
  fixture.componentInstance.code = '1405';
  fixture.changeDetectorRef.markForCheck();
  expect(form.validate().isValid).toBe(true);
});
