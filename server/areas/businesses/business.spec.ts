/*
 * Tests the calls about businesses against a running test server: creating, inviting, changing,
 * handing over, restoring, copying and deleting, and what an API key opens. The tests share one
 * server and its databases, so what one leaves behind is there for the next, and several take the
 * newest member from the end of the list. Tests that shift the clock or the session's age put it
 * back. Many calls go through answer, which joins status and body into one text, so that a refusal
 * can be compared as it is.
 */
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { DashboardWidgetType } from '../../../common/dashboard';
import { AccessLimitationType, BackupType, BusinessUserStatus, UserType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { marksOfQuestion } from '../../../common/question-marks';
import { hashPassword } from '../../signin/passwords';
import { confirmAddress } from '../../signin/users';
import { emptyBusiness } from '../../store/business';

import { anyTime, testServer, testYear, type TestClient, type TestServer } from '../../testing';

/**
 * Members, invitations and businesses that a test adds stay here until the end, unless the test
 * removes them.
 */
let server: TestServer;
const password = 'secret-1';

beforeAll(async () => {
  server = await testServer();
  const hash = await hashPassword(password);
  // Without a WHERE, this gives the password to the users who exist at this point. A member added
  // later who has to type one needs it set in the test.
  server.services.accounts.run('UPDATE user SET passwordHash = ?', hash);
});
afterAll(() => server.close());

/**
 * A valid body for inviting and updating alike, so that a test names only what it is about. The
 * limitation of type DB appears in the member's own list as the default bank 0001.
 */
const memberData = (emailOrPhone: string, changes = {}) => ({
  emailOrPhone,
  userType: UserType.Standard,
  permissions: [Permission.Bank_View],
  limitations: [{ type: 'DB', codes: ['0001'] }],
  salesmanCode: '',
  loginTime: anyTime,
  ...changes,
});
const list = (client: TestClient) => client.get('business/list') as Promise<any[]>;
/**
 * Uses send, because post rejects when a call is refused, and here the refusal itself is wanted.
 * The key lets the same client address another of its businesses.
 */
const answer = async (client: TestClient, path: string, body?: object, key = client.business) => {
  const { statusCode, body: text } = await client.send('POST', path, body, { 'ledgora-business-key': key });
  return `${statusCode} ${text}`;
};

/**
 * Builds new objects at each call, so a test may alter one without touching another. The changes
 * apply to the business and not to its year.
 */
const newData = (changes = {}) => ({
  business: { ...emptyBusiness, name: 'Shop', legalName: 'Shop', balance: 5, ...changes },
  financialYear: {
    name: '1405',
    startDate: '2026-03-21T00:00:00',
    endDate: '2027-03-20T00:00:00',
    useInventorySystem: true,
    inventoryMethod: 0,
  },
  defaultLanguage: 'en',
});
const newBusiness = (owner: TestClient, changes = {}) => owner.post('business/create', newData(changes));

it('creates a business that its owner can open, with its year', async () => {
  const { owner } = server;
  const confirm = (email: string | null) =>
    server.services.accounts.run('UPDATE user SET confirmedEmail = ? WHERE id = ?', email, owner.userId);
  // Without a confirmed address the user can't create a business, so the address is taken away
  // first and then given back.
  confirm(null);
  await expect(newBusiness(owner)).rejects.toThrow('Confirm-Address-First');
  confirm('owner@example.com');
  // Two separate bodies: the first gets a year that ends on the day it starts, the second only
  // lends its start date. The expected text is the Persian message about the end date.
  const [oneDay, { financialYear }] = [newData(), newData()];
  oneDay.financialYear.endDate = financialYear.startDate;
  expect(await answer(owner, 'business/create', oneDay)).toMatch(/^400 .*تاریخ پایان/);
  const { key } = await newBusiness(owner, { currency: 'USD' });
  // Clients find a year's business by the part before the only "y".
  expect(key).toMatch(/^[a-xz0-9]{10}$/);
  // The list is ordered by membership, so the new business comes after the one that the owner had
  // before.
  expect((await list(owner)).map(({ business }) => business.key)).toEqual([owner.business, key]);
  const headers = { 'ledgora-business-key': key };
  const opened = JSON.parse((await owner.send('GET', 'business/loadBusinessAndYears', undefined, headers)).body);
  expect(opened).toMatchObject({ business: { name: 'Shop', currency: 'USD' }, owner: true });
  // A year's key is the key of its business, a "y" and a number, which is 1 for the first year.
  expect(opened.financialYears).toMatchObject([{ key: `${key}y1`, startDate: '2026-03-21T00:00:00', firstYear: true }]);
});

it('corrects an invitation whose answer was lost, and asks before it invites somebody else as well', async () => {
  const { owner } = server;
  // The requestMark names this call, and lostMarks names earlier ones whose answers never arrived.
  const invite = (address: string, marks: string, more = {}) =>
    answer(owner, `business/inviteUser?${marks}`, memberData(address, more));
  // Invited without any rights, so that the corrected invitation can be told from this one.
  await invite('sara@example.com', 'requestMark=a', { permissions: [] });
  // Call a had invited the same address. Its row is withdrawn and a new one takes its place, with
  // the right to view banks.
  expect(await invite('sara@example.com', 'requestMark=b&lostMarks=a')).toBe('200 null');
  // The lost calls had invited Sara and not Ali, so there is no open invitation to withdraw for
  // this address, and the server asks.
  expect(await invite('ali@example.com', 'requestMark=c&lostMarks=a,b')).toBe('400 Done-Before');
  // No earlier call has the mark "none", so this counts as an ordinary second invitation and not
  // as a correction.
  expect(await invite('sara@example.com', 'requestMark=d&lostMarks=none')).toBe('400 User-Already-Invited');
  // The first row is the owner's. Exactly one more may be left, which shows that Ali was not
  // invited and that Sara has one invitation with the corrected rights.
  expect((await owner.get('business/users')).slice(1)).toMatchObject([
    { emailOrPhone: 'sara@example.com', permissions: [Permission.Bank_View] },
  ]);
});

it('invites by address, and only who has confirmed the address can answer', async () => {
  const { owner, services } = server;
  const guest = server.member();
  // The test server's members belong to the business from the start, so this one is put outside
  // first.
  services.accounts.run('DELETE FROM membership WHERE userId = ?', guest.userId);
  // The phone is only entered here and not confirmed, and that difference is what the next steps
  // test.
  services.accounts.run(`UPDATE user SET phone = '09121111111' WHERE id = ?`, guest.userId);

  // The contact's code is not valid JSON, so the whole invitation is refused and no row is left to
  // disturb the next one.
  const nobody = memberData('09121111111', { limitations: [{ type: 'DCO', codes: ['{5'] }] });
  expect(await answer(owner, 'business/inviteUser', nobody)).toBe('400 Invalid-Data');
  // The number is typed in Persian digits, yet the message and the second invitation find it under
  // the ASCII ones.
  await owner.post('business/inviteUser', memberData('۰۹۱۲۱۱۱۱۱۱۱', { permissions: [] }));
  // The s flag lets the dot match line breaks, since the name of the business and the link may
  // stand on different lines.
  expect(services.outbox.list('09121111111')[0].text).toMatch(/First.*http\S+\/u\/register/s);
  expect(await answer(owner, 'business/inviteUser', memberData('09121111111'))).toBe('400 User-Already-Invited');
  // Having entered the phone is not enough: the invitation is neither shown to the guest nor open
  // to an answer.
  expect(await list(guest)).toEqual([]);
  expect(await answer(guest, 'business/setInvitationResult', { accepted: true })).toBe('404 Invitation-Is-Gone');

  const { email } = services.accounts.get<{ email: string }>('SELECT email FROM user WHERE id = ?', guest.userId)!;
  // The second invitation goes to the mail address. With the phone confirmed next, both belong to
  // the guest, but the list shows the business once.
  await owner.post('business/inviteUser', memberData(email));
  services.accounts.run('UPDATE user SET confirmedPhone = phone WHERE id = ?', guest.userId);
  expect(await list(guest)).toMatchObject([{ status: BusinessUserStatus.Invited, business: { name: 'First' } }]);
  // The list shows an invited person the name, but the business itself stays closed until the
  // invitation is accepted.
  expect((await guest.send('GET', 'business/loadBusinessAndYears')).statusCode).toBe(401);
  // Both invitations are one for the guest. When they come anew, the last one counts.
  expect(await answer(guest, 'business/setInvitationResult', { accepted: false })).toBe('200 null');
  expect(await list(guest)).toEqual([]);
  // The two new invitations differ in their rights: none for the mail address, viewing banks for
  // the phone, which comes last. The rights found after joining tell which of them has counted.
  await owner.post('business/inviteUser', memberData(email, { permissions: [] }));
  await owner.post('business/inviteUser', memberData('09121111111'));
  const join = () => answer(guest, 'business/setInvitationResult', { accepted: true });
  expect([await join(), await join()]).toEqual(['200 null', '200 null']); // Two tabs may show the invitation.
  expect(await answer(guest, 'business/setInvitationResult', { accepted: false })).toBe('400 Invitation-Is-Accepted');
  expect(await list(guest)).toMatchObject([
    { status: BusinessUserStatus.Accepted, permissions: [Permission.Bank_View], defaults: { bank: '0001', cash: '' } },
  ]);

  // A default that lies outside the limits has no effect, so its name isn't told.
  await owner.post('business/updateUser', memberData('09121111111', { permissions: [Permission.Bank_Limit] }));
  expect(await list(guest)).toMatchObject([{ places: { bank: 0 }, defaults: { bank: '' } }]);

  // The other address may be changed before the guest leaves, so its invitation must not outlive the joining.
  expect((await owner.get('business/users')).map((member: any) => member.emailOrPhone)).not.toContain(email);

  // Switched off, the member still sees the business and can leave it.
  await owner.post('business/updateUser', memberData('09121111111', { disabled: true }));
  // A disabled member is refused with another text than somebody who isn't signed in.
  expect((await guest.send('GET', 'business/loadBusinessAndYears')).body).toBe('Object-Access-Denied');
  expect(await list(guest)).toMatchObject([{ isDisabled: true }]);
  // Quitting goes by the user and the key in the header, without entering the business, which is
  // why it still works here.
  expect(await answer(guest, 'business/quit')).toBe('200 null');
  expect(await list(guest)).toEqual([]);
});

it('invites each person once, by addresses that are his or hers', async () => {
  const { owner, services } = server;
  const secretary = server.member();
  const { email } = services.accounts.get<{ email: string }>('SELECT email FROM user WHERE id = ?', secretary.userId)!;
  const bossPhone = '09124444444';
  services.accounts.run('DELETE FROM membership WHERE userId = ?', secretary.userId);
  services.accounts.run('UPDATE user SET phone = ? WHERE id = ?', bossPhone, secretary.userId);
  // Only the mail address is confirmed. Accepting therefore joins by that one, and the invitation
  // to the phone stays open, as the list shows.
  for (const address of [bossPhone, email]) await owner.post('business/inviteUser', memberData(address));
  expect(await answer(secretary, 'business/setInvitationResult', { accepted: true })).toBe('200 null');
  expect((await owner.get('business/users')).map((member: any) => member.emailOrPhone)).toContain(bossPhone);
  // An open page still shows the invitation.
  const shown = { emailOrPhone: email, userId: null };
  expect(await answer(owner, 'business/removeUser', shown)).toBe('404 User-Has-Joined');

  // A member is not invited by another address, which could be a way back after the end of the membership.
  await owner.post('business/removeUser', { emailOrPhone: bossPhone });
  // From here on the phone is known to be the secretary's, so the invitation to it is refused
  // although the membership is kept under the mail address.
  services.accounts.run('UPDATE user SET confirmedPhone = phone WHERE id = ?', secretary.userId);
  expect(await answer(owner, 'business/inviteUser', memberData(bossPhone))).toBe('400 User-Already-Invited');

  // What the secretary gives up, a successor may get. An open page still finds the secretary by the former address.
  services.accounts.run("UPDATE user SET email = 'new@example.com' WHERE id = ?", secretary.userId);
  // Confirming the new address also moves the membership to it, which leaves the former one free
  // for somebody else.
  confirmAddress(services.accounts, secretary.userId, 'new@example.com');
  expect(await answer(owner, 'business/inviteUser', memberData(email))).toBe('200 null');
  // Two rows fit this body: the secretary's by the id and the successor's by the address. The id
  // has to win.
  const open = { ...memberData(email, { disabled: true }), userId: secretary.userId };
  expect(await answer(owner, 'business/updateUser', open)).toMatch(/^200/);
  // Only the secretary is disabled. The successor's invitation, which has the address from the
  // body, is untouched and still without a user.
  expect((await owner.get('business/users')).slice(-2)).toMatchObject([
    { emailOrPhone: 'new@example.com', isDisabled: true },
    { emailOrPhone: email, userId: null },
  ]);

  // Invited by one more address, which turns out to be the secretary's, too.
  const another = '09125555555';
  await owner.post('business/inviteUser', memberData(another));
  services.accounts.run('UPDATE user SET phone = ? WHERE id = ?', another, secretary.userId);
  // Confirming an address that has an open invitation to the same business drops that invitation,
  // because its person is a member already.
  confirmAddress(services.accounts, secretary.userId, another);
  expect((await owner.get('business/users')).map((member: any) => member.emailOrPhone)).not.toContain(another);
});

it('changes, promotes and removes only whom the page has shown under an address', async () => {
  const { owner, services } = server;
  const [former, successor] = [server.member(), server.member()];
  const { emailOrPhone, userId } = (await owner.get('business/users')).find((one: any) => one.userId === former.userId);
  // The former member's row goes and the successor takes over the address, while the page still
  // holds the former member's id.
  services.accounts.run('DELETE FROM membership WHERE userId = ?', former.userId);
  services.accounts.run('UPDATE membership SET address = ? WHERE userId = ?', emailOrPhone, successor.userId);
  // One body serves all three calls. The password is there for the change of ownership, which
  // checks it before it looks for the member.
  const shown = { ...memberData(emailOrPhone), userId, password };
  // The address finds the successor's row, whose user is not the one in the body, so each call
  // must stop before it changes anything.
  for (const path of ['business/updateUser', 'business/changeOwnership', 'business/removeUser'])
    expect(await answer(owner, path, shown)).toBe('404 User-Has-Successor');
  // With the id of the person who really has the address now, the same removal goes through.
  expect(await answer(owner, 'business/removeUser', { emailOrPhone, userId: successor.userId })).toBe('200 null');
});

it('lets members in at their hours only', async () => {
  const { owner } = server;
  const member = server.member();
  const { emailOrPhone } = (await owner.get('business/users')).at(-1);
  // The hours run over midnight, so 23 and 5 lie inside them and 12 lies outside.
  const evening = { ...anyTime, enable: true, enableHour: true, fromHour: 22, toHour: 6 };
  const onDays = { enableWeekday: true, weekdays: ['Sunday', 'Monday', 'Saturday'], enableDateRange: true };
  const loginTime = { ...evening, ...onDays, from: '2026-05-01T00:00:00', to: '2026-06-30T00:00:00' };
  await owner.post('business/updateUser', memberData(emailOrPhone, { loginTime }));
  const enterAt = async (hour: number) => {
    // Months count from 0, so this is 1 June 2026, a Monday within the allowed days and dates.
    // Only the hour decides. Faking nothing but Date leaves the timers running that the server may
    // wait for.
    vi.useFakeTimers({ now: new Date(2026, 5, 1, hour), toFake: ['Date'] });
    const { body } = await member.send('GET', 'business/loginToBusiness');
    vi.useRealTimers();
    return body;
  };
  expect(await enterAt(23)).toBe('null');
  expect(await enterAt(5)).toBe('null');
  // The characters taken out are invisible marks of text direction. The message gives the dates in
  // the Persian calendar, so 2026-05-01 reads 1405/02/11, and it names the days from Saturday on,
  // not in the order in which they were stored.
  expect((await enterAt(12)).replace(/[\u2066-\u2069]/g, '')).toBe(
    'ورود به این کسب‌وکار تنها در این زمان‌ها ممکن است: از ۲۲:۰۰ تا ۰۶:۰۰؛ شنبه، یکشنبه، دوشنبه؛ از ۱۴۰۵/۰۲/۱۱ تا ۱۴۰۵/۰۴/۰۹.',
  );
});

it('counts a reload as no new entry', async () => {
  const member = server.member();
  // Calls after 1 and 9 minutes count as reloads. The one at minute 30 comes 21 minutes after the
  // last and is a new entry.
  for (const minute of [0, 1, 9, 30]) {
    vi.useFakeTimers({ now: new Date(2026, 5, 1, 8, minute), toFake: ['Date'] });
    await member.get('business/loginToBusiness');
    vi.useRealTimers();
  }
  // Looks at the log and not at the answers, which are the same whether or not an entry is
  // written.
  const entries = server.db.all('SELECT dateTime FROM actionLog WHERE userId = ?', member.userId);
  expect(entries).toEqual(['00', '30'].map((minute) => ({ dateTime: `2026-06-01T08:${minute}:00` })));
});

it('never changes or removes the owner, who can only hand the business over', async () => {
  const { owner } = server;
  // The manager has the right to manage members, so the refusals below come from who is to be
  // changed and not from a missing right.
  const manager = server.member(Permission.Setting_Users);
  // The manager will own the business for a while and has to type a password to hand it back.
  server.services.accounts.run(
    'UPDATE user SET passwordHash = ? WHERE id = ?',
    await hashPassword(password),
    manager.userId,
  );
  const address = (await owner.get('business/users')).at(-1).emailOrPhone;
  const ownerAddress = 'owner@example.com';
  expect(await answer(manager, 'business/removeUser', { emailOrPhone: ownerAddress })).toBe('400 Cannot-Remove-Owner');
  expect(await answer(manager, 'business/updateUser', memberData(ownerAddress))).toBe(
    '400 Cannot-Change-Owner-Or-Self',
  );
  // The refusal is the same one that somebody outside the business would get.
  expect(await answer(owner, 'business/quit')).toBe('401 Object-Access-Denied');

  // Kept to show further down that the new owner finds another key.
  const { apiKey } = await owner.get('setting/getApiKey');
  const handOver = (client: TestClient, emailOrPhone: string, typed = password) =>
    answer(client, 'business/changeOwnership', { emailOrPhone, password: typed });
  expect(await handOver(owner, address, 'wrong')).toBe('400 Wrong-Password');
  expect(await handOver(owner, address)).toBe('200 null');
  expect((await list(manager))[0]).toMatchObject({ owner: true });
  // The former owner stays in the business as an administrator and is not removed.
  expect((await list(owner))[0]).toMatchObject({ owner: false, userType: UserType.Admin });
  expect(await manager.get('setting/getApiKey')).not.toMatchObject({ apiKey });
  // Handed back, because the tests that follow need the first owner in place. It also shows that a
  // former owner can become the owner again.
  expect(await handOver(manager, ownerAddress)).toBe('200 null');
  // Both changes are in the log under their Persian title, each with the address of the person who
  // received the business.
  const told = "SELECT description FROM actionLog WHERE description LIKE 'انتقال مالکیت%' ORDER BY id";
  expect(server.db.all(told)).toEqual([address, ownerAddress].map((to) => ({ description: `انتقال مالکیت - ${to}` })));
});

it('takes along what a removed member has prepared to come back', async () => {
  const { owner, services } = server;
  const manager = server.member(Permission.Setting_Users, Permission.Bank_View);
  const { emailOrPhone } = (await owner.get('business/users')).at(-1);
  // The manager invites a number that nobody has yet, and enters it as his or her own only
  // afterwards.
  await manager.post('business/inviteUser', memberData('09122222222', { userType: UserType.ReadOnly }));
  await owner.post('business/inviteUser', memberData('09123333333'));
  services.accounts.run(`UPDATE user SET phone = '09122222222' WHERE id = ?`, manager.userId);
  // The phone is still unconfirmed at this moment, and the invitation to it must go all the same.
  await owner.post('business/removeUser', { emailOrPhone });
  services.accounts.run('UPDATE user SET confirmedPhone = phone WHERE id = ?', manager.userId);
  // Even with the phone confirmed there is no invitation left by which the removed manager could
  // return.
  expect(await list(manager)).toEqual([]);
  // The owner's invitation to an unrelated number has survived, so the removal took only what
  // belonged to the manager.
  expect((await owner.get('business/users')).at(-1).emailOrPhone).toBe('09123333333');
});

it('restores what a backup holds, and keeps what was there before', async () => {
  const { owner } = server;
  const rename = async (name: string) => owner.post('business/update', { ...emptyBusiness, name, legalName: name });
  const nameNow = async () => (await list(owner))[0].business.name;
  // The backup is made between two renamings. It holds "Before" while the business is called
  // "First", so the name tells which state is in use.
  await rename('Before');
  await owner.post('business/backup');
  await rename('First');
  const [backup] = await owner.get('business/backupList');
  expect(backup.type).toBe(1);

  const restore = (entry: { key: string; type: number }, typed = password) =>
    answer(owner, 'business/restore', { backupKey: entry.key, type: entry.type, password: typed });
  expect(await restore(backup, 'wrong')).toBe('400 Wrong-Password');
  // The key is compared with those of the listed backups, so one that contains a path matches none
  // of them.
  expect(await restore({ key: `../${owner.business}/${backup.key}`, type: 1 })).toBe('404 Backup-Not-Found');
  expect(await restore(backup)).toBe('200 null');
  expect(await nameNow()).toBe('Before');

  // The restoring has put the former state aside as a backup of its own type, which now heads the
  // list.
  const [undo] = await owner.get('business/backupList');
  expect(undo.type).toBe(3);
  // This type can't be deleted by the call, so the way back from a restoring stays open.
  expect(await answer(owner, 'business/deleteBackup', { backupKey: undo.key, type: 3 })).toBe('400 Invalid-Data');
  // Restoring what was put aside undoes the first restoring.
  expect(await restore(undo)).toBe('200 null');
  expect(await nameNow()).toBe('First');
});

it('limits members to the same records when a backup brings back their former names', async () => {
  const { owner, services } = server;
  // Takes the first backup of the list. After one restoring that is the state put aside, so a
  // second call goes back to where the first began.
  const restore = async () => {
    const [{ key, type }] = await owner.get('business/backupList');
    await owner.post('business/restore', { backupKey: key, type, password });
  };
  // An id of 0 adds a record, and any other id saves the record that has it, here under another
  // code.
  const save = (name: string, code: string, id = 0) => owner.post('bank/save', { id, name, code, currency: 'IRR' });
  const [open, closed] = [await save('Open', '0501'), await save('Closed', '0502')];
  const member = server.member(Permission.Bank_View, Permission.Bank_Limit);
  // Limits name a record by its code and not by its id, so they have to follow when the code
  // changes.
  const limitations = JSON.stringify([{ type: AccessLimitationType.Bank, codes: ['0501'] }]);
  services.accounts.run('UPDATE membership SET limitations = ? WHERE userId = ?', limitations, member.userId);
  const saveSalesman = (name: string, code: string, id = 0) => owner.post('salesman/save', { id, name, code });
  const [own, other] = [await saveSalesman('Own', '0001'), await saveSalesman('Other', '0002')];
  services.accounts.run("UPDATE membership SET salesmanCode = '0001' WHERE userId = ?", member.userId);
  // Gives the names of the banks that the member can see, then the member's salesman as the
  // owner's page shows it. Names stay the same while the codes move.
  const seen = async () => {
    const { salesman } = (await owner.get('business/users')).find(({ userId }: any) => userId === member.userId);
    return [...(await member.get('bank/list')).map(({ name }: any) => name), salesman.name];
  };
  // Holds the codes as they were at first: Open 0501, Closed 0502, Own 0001 and Other 0002.
  await owner.post('business/backup');
  // The two salesmen exchange their codes by way of the free 0003. A limit that stayed at 0001
  // would now mean Other.
  await saveSalesman('Other', '0003', other.id);
  await saveSalesman('Own', '0002', own.id);
  await saveSalesman('Other', '0001', other.id);
  // Closed makes room, Open moves from 0501 to 0502, and the new bank Later takes 0501. A limit
  // that had not followed would show Later instead of Open.
  await save('Closed', '0503', closed.id);
  await save('Open', '0502', open.id);
  await save('Later', '0501');
  expect(await seen()).toEqual(['Open', 'Own']);
  // The backup brings Open back to 0501 and Own to 0001, so the member's limit and salesman have
  // to go back with them.
  await restore();
  expect(await seen()).toEqual(['Open', 'Own']);
  // Now the later codes return, and the limits must follow in the other direction, too.
  await restore();
  expect(await seen()).toEqual(['Open', 'Own']);
});

it('lets a program into the one business whose keys it has, until they change', async () => {
  const { app, owner, services } = server;
  // A second business of the same owner, to show that the key is bound to one business and not to
  // the person.
  const other = services.businesses.create(owner.userId, emptyBusiness, testYear, 'fa');
  const { apiKey, loginToken } = await owner.get('setting/getApiKey');
  // Calls as a program does, with the login token and the API key in headers. It keeps the values
  // read above, so after a reset it still sends the old ones.
  const read = async (key: string, path = 'business/loadBusinessAndYears', method: 'GET' | 'POST' = 'GET') => {
    const headers = { authorization: `basic ${loginToken}`, 'ledgora-api-key': apiKey, 'ledgora-business-key': key };
    const { statusCode, body } = await app.inject({ method, url: `/api/${path}`, headers });
    return statusCode === 200 ? 'read' : body;
  };
  expect(await read(owner.business)).toBe('read');
  expect(await read(other)).toBe('Not-Signed-In');
  // It could else let its own people in, and renew its key.
  for (const path of ['business/users', 'setting/getApiKey', 'user/getProfile', 'wallet/get'])
    expect(await read(owner.business, path), path).toBe('Object-Access-Denied');
  // Calls that deal with payments and bank accounts stay closed to a program as well. They are
  // sent with the key of a year instead of the bare business key.
  for (const path of [
    'payPing/detach',
    'faraboom/startLogin',
    'faraboom/refreshToken',
    'faraboom/paya',
    'faraboom/billPay',
  ])
    expect(await read(`${owner.business}y1`, path, 'POST'), path).toBe('Object-Access-Denied');
  await owner.get('setting/resetApiKey');
  expect(await read(owner.business)).toBe('Not-Signed-In');
  // As many characters as the real token, but not ASCII, and two bytes each in UTF-8. It has to
  // end in an ordinary 401 and not in an error of the server.
  const odd = { authorization: `basic ${'é'.repeat(loginToken.length)}`, 'ledgora-business-key': owner.business };
  expect((await app.inject({ url: '/api/bank/list', headers: odd })).statusCode).toBe(401);
  // Removed again, so that the owner's list is as it was for the tests that follow.
  await services.businesses.delete(other);
});

it('opens books and money to others only by a session that has proved itself of late', async () => {
  const { owner, services } = server;
  const emailOrPhone = '09127777777';
  const held = memberData(emailOrPhone, { userType: UserType.Standard, permissions: [Permission.Bank_View] });
  await owner.post('business/inviteUser', held);
  // Makes every session 15 minutes older, 900,000 in the unit of the column, so that none counts
  // as lately proved any more.
  services.accounts.run('UPDATE session SET startedAt = startedAt - ?', 15 * 60 * 1000);
  for (const path of ['getApiKey', 'resetApiKey'])
    expect((await owner.send('GET', `setting/${path}`)).body).toBe('Change-Needs-Password');
  const transfer = { address: 'a-stranger', amount: 1000, note: '' };
  expect((await owner.send('POST', 'wallet/transfer', transfer)).body).toBe('Change-Needs-Password');
  // One permission more, yet less access, because this one is a limit. Saving it must not ask for
  // the password.
  const limited = { ...held, permissions: [Permission.Bank_View, Permission.Bank_Limit] };
  const from = '2026-01-01T00:00:00';
  const spring = { ...anyTime, enable: true, enableDateRange: true, from, to: '2026-03-20T00:00:00' };
  // Narrower than spring, which is open at any hour within its dates, while this one allows only
  // 22 to 6.
  const nights = { ...spring, enableHour: true, fromHour: 22, toHour: 6 };
  // The order matters, since rows that pass are saved and the next is compared with them. After
  // the limit is set, lifting it is refused. After the hours have shrunk from 22 to 6 to 23 to 5,
  // going back is refused, as it opens two hours. Dropping the dates or all times is refused, too.
  // Disabling passes, and enabling again does not.
  for (const [path, body, refused] of [
    ['payPing/getAttachUrl', { returnUrl: 'http://localhost:80/' }, true],
    ['business/inviteUser', memberData('09126666666', { permissions: [] }), true],
    ['business/updateUser', { ...held, userType: UserType.Admin }, true],
    ['business/updateUser', { ...held, permissions: [Permission.Bank_View, Permission.Bank_Save] }, true],
    ['business/updateUser', limited, false],
    ['business/updateUser', held, true],
    ['business/updateUser', { ...limited, loginTime: nights }, false],
    ['business/updateUser', { ...limited, loginTime: { ...nights, fromHour: 23, toHour: 5 } }, false],
    ['business/updateUser', { ...limited, loginTime: nights }, true],
    ['business/updateUser', { ...limited, loginTime: { ...nights, enableDateRange: false } }, true],
    ['business/updateUser', { ...limited, loginTime: anyTime }, true],
    ['business/updateUser', { ...limited, loginTime: { ...nights, fromHour: 23, toHour: 5 }, disabled: true }, false],
    ['business/updateUser', limited, true],
  ] as const) {
    const said = await answer(owner, path, body);
    // Path and body are compared along with the result only so that a failure shows which row it
    // was.
    expect([path, body, said === '400 Change-Needs-Password']).toEqual([path, body, refused]);
  }
  // Gives the sessions their former age, as later tests make changes that need a fresh one.
  services.accounts.run('UPDATE session SET startedAt = startedAt + ?', 15 * 60 * 1000);
});

it.each([
  ['business/create', 'Corner', newData({ name: 'Corner' })],
  ['business/makeCopy', 'Second', { name: 'Second', password, copyUsers: false }],
])('asks before %s makes a second business of one name, as after a lost answer', async (path, name, body) => {
  const { owner } = server;
  const ask = (asksFirst: string) => answer(owner, `${path}?asksFirst=${asksFirst}`, body);
  // Nothing has this name yet, so the call goes through although it allows a question.
  expect(await ask('true')).toMatch(/^200/);
  const asked = await ask('true');
  expect(asked).toMatch(/^400 Asks-First-/);
  // What follows the prefix is the question itself. Its marks, sent back in place of "true", say
  // that this question was answered.
  const question = asked.replace('400 Asks-First-', '');
  expect(await ask(marksOfQuestion(question).join('-'))).toMatch(/^200/);
  const made = (await list(owner)).filter(({ business }) => business.name === name);
  expect(made).toHaveLength(2);
  // Each one is deleted by its own key, since the name fits both.
  for (const { business } of made) await answer(owner, 'business/delete', { password }, business.key);
  // With both deleted there is nothing left to ask about, so the question depends on the
  // businesses that exist and not on earlier calls.
  expect(await ask('true')).toMatch(/^200/);
});

it('copies a business with its members, and deletes one from every list', async () => {
  const { owner } = server;
  const member = server.member(Permission.Bank_View);
  // The member is still known by an address that the owner has taken over.
  const sql = "UPDATE membership SET address = 'owner@example.com' WHERE userId = ?";
  // The owner's row moves to a phone first, which frees the mail address for the member's row. The
  // copy has to take both addresses as they stand in the rows and not from the users.
  server.services.accounts.run("UPDATE membership SET address = '09120000001' WHERE userId = ?", owner.userId);
  server.services.accounts.run(sql, member.userId);
  // Notices, a tax office setting and a tile with a known id are set in the original, because the
  // copy must treat each of them differently.
  await owner.post('setting/updateSmsSetting2', { autoSendInvoice: true, debtorsActive: true, debtorsTemplate: 'Pay' });
  await owner.post('setting/updateTaxCollectSetting', { memoryId: 'A1B2C3' });
  const tile = { rows: 3, cols: 2, data: { type: DashboardWidgetType.ProfitAndLoss, settings: { id: 'profit' } } };
  await owner.post('dashboard/save', [tile]);
  await owner.post('business/makeCopy', { name: 'Copy', password, copyUsers: true });
  // The newest membership stands last in the list, so this is the copy.
  const copy = (await list(owner)).at(-1).business;
  expect(copy.name).toBe('Copy');
  expect((await list(member)).map(({ business }) => business.key)).toEqual([owner.business, copy.key]);
  // Its customers hear from the original alone.
  const notices = await owner.send('GET', 'setting/getSmsSetting2', undefined, { 'ledgora-business-key': copy.key });
  expect(JSON.parse(notices.body)).toMatchObject({
    autoSendInvoice: false,
    debtorsActive: false,
    debtorsTemplate: 'Pay',
  });
  // The switches are off in the copy alone. Its template was kept, and the original goes on
  // sending.
  expect(await owner.get('setting/getSmsSetting2')).toMatchObject({ autoSendInvoice: true, debtorsActive: true });
  const taxOffice = await owner.send('GET', 'setting/getTaxCollectSetting', undefined, {
    'ledgora-business-key': copy.key,
  });
  expect(JSON.parse(taxOffice.body).memoryId).toBe('');
  expect((await owner.get('setting/getTaxCollectSetting')).memoryId).toBe('A1B2C3');
  // A device remembers what is chosen on a tile by the tile's id.
  const tiles = await owner.send('GET', 'dashboard/get', undefined, { 'ledgora-business-key': `${copy.key}y1` });
  // The tile is the same except for its id, which must be a new one.
  expect(JSON.parse(tiles.body)).toEqual([
    { ...tile, data: { ...tile.data, settings: { id: expect.not.stringMatching('profit') } } },
  ]);
  // The copy's years are its own.
  const years = await owner.send('GET', 'business/loadBusinessAndYears', undefined, {
    'ledgora-business-key': `${copy.key}y1`,
  });
  expect(JSON.parse(years.body).financialYears[0].key).toBe(`${copy.key}y1`);

  // The header names the copy, so the original stays, and the member's list loses only the copy.
  expect(await answer(owner, 'business/delete', { password }, copy.key)).toBe('200 null');
  expect((await list(member)).map(({ business }) => business.key)).toEqual([owner.business]);
});

it('backs up once a day what was worked in, and keeps a week', async () => {
  const { services, stranger } = server;
  const dailyAfter = async (days: number) => {
    // A day is taken as 25 hours, so that the faked time is surely past a full day. With 0 the
    // clock stands at the present.
    vi.useFakeTimers({ now: Date.now() + days * 25 * 60 * 60 * 1000, toFake: ['Date'] });
    await services.businesses.backUpDaily();
    vi.useRealTimers();
    return services.businesses.backups(stranger.business).length;
  };
  // The first round makes a backup, and the second finds one from the same day and makes none.
  expect(await dailyAfter(0)).toBe(1);
  expect(await dailyAfter(0)).toBe(1);
  // Nobody worked in it since.
  expect(await dailyAfter(1)).toBe(1);
  // Calls backUp directly, which makes a backup even though nothing has changed. With the one from
  // before, that is nine, of which seven may remain.
  for (let day = 0; day < 8; day++) await services.businesses.backUp(stranger.business, BackupType.Daily);
  expect(services.businesses.backups(stranger.business)).toHaveLength(7);
});
