/*
 * Checks how `recordName` joins type, number and name, in English so that the expected texts are
 * fixed.
 */
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { general } from '@common/texts/general';
import { Contact } from './models/contact';
import { Invoice } from './models/invoice';
import { recordName } from './record-name';

// In the last row the type "Receipt" and " - " make 10 characters, which are cut from the
// description so that the type isn't said twice.
it.each([
  [new Invoice({ number: '1640', contactTitle: 'Reza', note: 'urgent' }), 'Sales-Invoice', 'Sales invoice 1640 - Reza'],
  [new Contact({ code: '000065', displayName: 'Reza' }), '', '000065 - Reza'],
  [{ number: 94, description: '' }, 'Document-Title', 'Document 94'],
  [{ number: 2, description: 'Receipt - Reza - Loan #1' }, 'Log-Receipt', 'Receipt 2 - Reza - Loan #1'],
] as const)('calls %o by type, number and name', (record, type, name) => {
  registerTexts(general);
  useTranslator(new Translator('en'));
  expect(recordName(record, type)).toBe(name);
});
