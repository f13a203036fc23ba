/*
 * Types mixed Latin and Persian digits into a focused input and checks the shown text, the hidden
 * value and the caret.
 */
import { Translator, useTranslator } from '@common/localization/translator';
import { NumberLocalizer } from './number-localizer';

// The input has to be focused, because the caret is put back only in the active element.
it('shows local digits where the caret stays, and keeps Latin ones beside them', () => {
  useTranslator(new Translator('fa'));
  const [input, hidden] = [document.createElement('input'), document.createElement('input')];
  document.body.append(input);
  input.focus();
  const localizer = new NumberLocalizer(input, hidden);
  localizer.localizeNumbers();
  input.value = '12۳4';
  input.setSelectionRange(2, 2);
  input.dispatchEvent(new Event('input'));
  expect([input.value, hidden.value, input.selectionStart]).toEqual(['۱۲۳۴', '1234', 2]);
  localizer.localizeBack();
  expect(input.value).toBe('1234');
  input.remove();
});
