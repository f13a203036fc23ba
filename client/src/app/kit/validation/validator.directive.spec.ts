/*
 * Runs each row of a table through a text box inside a validation group and compares the messages
 * of the broken rules. The settings pass through the directive into the editor's rules, and the
 * group's `validate()` returns what is broken.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { madeText } from '@common/localization/message';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { start } from '@common/texts/start';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from './validation-group';
import { ValidatorDirective, type ValidationSettings } from './validator.directive';

@Component({
  imports: [TextBoxComponent, ValidationGroupDirective, ValidatorDirective],
  template: `<div lgValidationGroup #group="lgValidationGroup">
    <lg-text-box [appValidator]="settings" [value]="value" />
  </div>`,
})
class HostComponent {
  settings: ValidationSettings = {};
  value = '';
}

// The order of the rule types decides the first two rows: an empty value breaks `required` before
// `numeric` is asked, while "x" passes `required` and fails as a number. In the fourth row
// `errorMessage` replaces the sentence of `compare`.
it.each<[ValidationSettings, string, string[]]>([
  [{ title: 'Code', required: true, numeric: true }, '', ['Code is required.']],
  [{ title: 'Code', required: true, numeric: true }, 'x', ['Code must be a number.']],
  [{ title: 'Code', stringLength: { max: 3 }, numeric: true }, '', []],
  [{ title: 'Code', compare: { comparisonTarget: () => 'a' }, errorMessage: madeText('No!') }, 'b', ['No!']],
  [{ title: 'Code', custom: { validationCallback: ({ value }) => value > 'b' } }, 'a', ['Code is not valid.']],
])('settings %o say of "%s": %j', (settings, value, messages) => {
  registerTexts(start);
  useTranslator(new Translator('en'));
  const fixture = TestBed.createComponent(HostComponent);
  // The values must stand before the first `detectChanges()`, which hands them to the inputs.
  Object.assign(fixture.componentInstance, { settings, value });
  fixture.detectChanges();
  const group = fixture.debugElement.children[0].references['group'] as ValidationGroupDirective;
  expect(group.validate().brokenRules.map(({ message }) => message)).toEqual(messages);
});
