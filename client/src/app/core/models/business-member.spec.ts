/*
 * Checks what the page for managing members relies on: login times typed as text, limitations and
 * presets kept as names of records, and rights that are ticked together with those they need.
 */
import { AccessLimitationType as Limit } from '@common/enums';
import { Permission } from '@common/permission';
import { BusinessMember } from './business-member';
import { Contact } from './contact';
import { LoginTime } from './login-time';

it.each([
  ['7:05', '07:05'],
  ['23:59', '23:59'],
  ['24:00', '00:00'],
  ['7:5', '00:00'],
])('reads the time %s as %s', (text, time) => {
  // Begins at 9:30, so that a text that can't be read is seen to reset the time to 00:00 and not
  // to leave the old one.
  const login = new LoginTime({ fromHour: 9, fromMinute: 30 });
  login.fromHourMinute = text;
  expect(login.fromHourMinute).toBe(time);
});

// A bank goes by its code and a project by its title, so "Tower" is stored and its code "9" is
// not. An empty choice still leaves an entry, with no codes.
it('limits a member to records by the names that last', () => {
  const member = new BusinessMember();
  const banks = ['1', '2', '3'].map((code) => ({ code }));
  expect(member.getLimitedEntities(banks, Limit.Bank)).toEqual([]);
  member.setLimitedEntities([banks[2], banks[0]], Limit.Bank);
  member.setLimitedEntities([{ title: 'Tower', code: '9' }], Limit.Project);
  member.setLimitedEntities([], Limit.Cash);
  expect(member.limitations).toEqual([
    { type: Limit.Bank, codes: ['3', '1'] },
    { type: Limit.Project, codes: ['Tower'] },
    { type: Limit.Cash, codes: [] },
  ]);
  // The records come back in the order of the list that is passed in, not in the order 3, 1 in
  // which they were stored.
  expect(member.getLimitedEntities(banks, Limit.Bank)).toEqual([banks[0], banks[2]]);
});

it('presets records, the contact as a whole', () => {
  const member = new BusinessMember();
  const contact = new Contact({ id: 4, code: '7', displayName: 'Sara', note: 'private' });
  member.setDefaultEntity(contact, Limit.DefaultContact);
  // Only id, code and name are kept of the contact; its note must not get into the limitation.
  expect(member.limitations[0].codes).toEqual(['{"id":4,"code":"7","displayName":"Sara"}']);
  expect(member.getDefaultEntity([], Limit.DefaultContact)).toMatchObject({ id: 4, displayName: 'Sara' });
  // Clearing a preset keeps its entry and stores an empty code, which is read back as no contact.
  member.setDefaultEntity(null, Limit.DefaultContact);
  expect(member.getDefaultEntity([], Limit.DefaultContact)).toBeNull();
  expect(member.limitations).toEqual([{ type: Limit.DefaultContact, codes: [''] }]);
});

it('takes away with a right what needs it, and keeps what it stands on', () => {
  const { Bank_View, Bank_Save, Cash_View, Project_Limit, Project_Documents_Limit } = Permission;
  const member = new BusinessMember({ permissions: [Cash_View, Project_Limit, Project_Documents_Limit] });
  const [view, save] = [
    { permissions: [Bank_View], requiredPermissions: [] },
    { permissions: [Bank_Save], requiredPermissions: [Bank_View] },
  ];
  member.setCheck(save, true);
  expect([member.isChecked(save), member.isChecked(view)]).toEqual([true, true]);
  // Unticking a group leaves alone the rights that it requires, so the right to view outlasts the
  // right to save.
  member.setCheck(save, false);
  expect([member.isChecked(save), member.isChecked(view)]).toEqual([false, true]);
  member.setCheck(save, true);
  // Saving needs viewing, so it goes along with it. In the same way `Project_Documents_Limit` goes
  // with `Project_Limit` below, and only `Cash_View`, which needs neither, is left.
  member.setCheck(view, false);
  member.setPermissions(Project_Limit, false);
  expect(member.permissions).toEqual([Cash_View]);
});
