/*
 * Checks the texts of logged actions: whole phrases, a verb with its record, and the bare name or
 * number where neither fits.
 */
import { expect, it } from 'vitest';
import { actionName } from './action-name';
import { ActionType } from './enums';
import { registerTexts } from './localization/texts';
import { Translator } from './localization/translator';

registerTexts({ 'Log-Save': ['ذخیرهٔ', 'Save'], Contact: ['شخص', 'Contact'], Sms: ['پیامک', 'SMS'] });
const english = new Translator('en');

// Words without a registered text come out as their keys. `SalesChangeStatus` loses its verb,
// `Sales` becomes `Sales-Invoice`, and its first letter is lowered; "SMS" keeps its capitals.
it.each([
  [ActionType.ContactSave, 'Save contact'],
  [ActionType.SalesChangeStatus, 'Log-Change-Status sales-Invoice'],
  [ActionType.AddUser, 'Add user'],
  [ActionType.RemoveUser, 'Delete user'],
  [ActionType.ExportAll, 'Export all'],
  [ActionType.StockTakingStart, 'Stock-Taking-Start-Over'],
  [ActionType.ArchiveDelete, 'ArchiveDelete'],
  [ActionType.SmsDelete, 'Delete SMS'],
  [ActionType.SmsDeleteAll, 'SMS-Delete-All'],
  [ActionType.Logout, 'Logout'],
  [9999 as ActionType, '9999'],
])('names action %i: %s', (action, name) => {
  expect(actionName(action, english)).toBe(name);
});

it('puts the verb first in Persian too', () => {
  expect(actionName(ActionType.ContactSave, new Translator('fa'))).toBe('ذخیرهٔ شخص');
});
