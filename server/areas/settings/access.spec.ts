/*
 * Tests what members may grant to each other, how their limits follow renamed or deleted records,
 * and how the business settings for tax, currencies, the payment gateway and the tax key behave.
 * The requests go to one test server, with the owner preparing the state and a manager or the
 * owner then trying the call in question. Refusals are compared as text through `said`. Members,
 * settings and records outlive a test, so the order of the tests matters where one starts from the
 * tax rate that another left.
 */
import { createPrivateKey, createPublicKey } from 'node:crypto';
import forge from 'node-forge';
import { afterAll, expect, it } from 'vitest';
import { AccessLimitationType as Limit, ActionType, CategoryType, UserType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { chosenRecordLimits, ownRecordLimits } from '../../../common/permission-catalogue';
import { type ChoosingLimit, isLimit } from '../../../common/rights';
import { textOf } from '../../records/faults';
import { mayEnter } from '../../signin/login-time';
import { dropUnmetRights } from '../../signin/member-rights';
import { clock } from '../../store/clock';
import { anyTime, type TestClient, testServer } from '../../testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';

const server = await testServer();
const { owner, services } = server;
afterAll(() => server.close());

/**
 * The body of an invitation or update with no permissions or limits and no restriction on time.
 * `more` is spread last and replaces whole fields, so a list given there is not merged with the
 * default. An update made with it states the member's full rights, not a change to them.
 */
const member = (emailOrPhone: string, more = {}) => ({
  emailOrPhone,
  userType: UserType.ReadOnly,
  permissions: [],
  limitations: [],
  salesmanCode: '',
  loginTime: anyTime,
  ...more,
});
/**
 * The calls name a member by e-mail address, while a test client knows its user id, so the address
 * is read from the accounts.
 */
const addressOf = ({ userId }: TestClient) =>
  services.accounts.get<{ email: string }>('SELECT email FROM user WHERE id = ?', userId)!.email;
/**
 * Turns success into 'done' and hands back the raw body of any other answer, so one comparison
 * covers both the outcome and the reason for a refusal.
 */
const said = async (client: TestClient, path: string, body: unknown) => {
  const answer = await client.send('POST', path, body);
  return answer.statusCode === 200 ? 'done' : answer.body;
};

it('lets nobody give more than he or she holds', async () => {
  const manager = server.member();
  const banks = (...codes: string[]) => [{ type: Limit.Bank, codes }];
  // The limit is itself a permission: `Bank_View` alone opens all banks, and `Bank_Limit` narrows
  // it to the codes listed in `limitations`.
  const permissions = [Permission.Setting_Users, Permission.Bank_View, Permission.Bank_Limit];
  const held = { permissions, limitations: banks('0001') };
  await owner.post('business/updateUser', member(addressOf(manager), held));
  const lacksLimit = textOf('fa', 'Cannot-Lift-Own-Limit', textOf('fa', 'Bank'));
  // Each case changes one thing in what the manager holds: a further permission, a higher user
  // type, the limit left out, and a second bank. Leaving out the limit is refused like the second
  // bank, because both open more banks than 0001.
  for (const [more, answer] of [
    [{ permissions: [...permissions, Permission.Bank_Save] }, textOf('fa', 'Cannot-Grant-More', 'بانک: ذخیره')],
    [{ userType: UserType.Admin }, textOf('fa', 'Cannot-Grant-More', 'نوع کاربر: مدیر')],
    [{ permissions: [Permission.Bank_View] }, lacksLimit],
    [{ limitations: banks('0001', '0002') }, lacksLimit],
  ] as const) {
    expect(await said(manager, 'business/inviteUser', member('new@example.com', { ...held, ...more }))).toBe(answer);
  }
  // Granting exactly what one holds is the upper bound and still passes.
  expect(await said(manager, 'business/inviteUser', member('new@example.com', held))).toBe('done');
  // The body equals what the manager has already, so the refusal comes from whom it concerns and
  // not from what it grants.
  expect(await said(manager, 'business/updateUser', member(addressOf(manager), held))).toBe(
    'Cannot-Change-Owner-Or-Self',
  );
  // What the owner has given may stay.
  const clerk = member(addressOf(server.member(Permission.Cash_Save)), { permissions: [Permission.Cash_Save] });
  // The manager lacks `Cash_Save`, but the clerk had it before. Repeating it while disabling the
  // clerk adds nothing, so the update passes.
  expect(await said(manager, 'business/updateUser', { ...clerk, disabled: true })).toBe('done');
  // All banks would be more than either of them has seen.
  const withBanks = member(addressOf(server.member()), { permissions: [Permission.Bank_View] });
  expect(await said(manager, 'business/updateUser', withBanks)).toBe(lacksLimit);
});

it('lets nobody who is kept to hours let others in at other ones, but those who came then', async () => {
  const [manager, clerk] = [server.member(), server.member()].map((one) => ({ one, address: addressOf(one) }));
  // These hours span the whole day, yet the switch is on, so whoever has them counts as kept to
  // hours. The test therefore turns on the restriction itself and not on how narrow it is.
  const all = { enableHour: true, fromHour: 0, fromMinute: 0, toHour: 23, toMinute: 59 };
  const hours = { loginTime: { ...anyTime, ...all } };
  await owner.post(
    'business/updateUser',
    member(manager.address, { ...hours, permissions: [Permission.Setting_Users] }),
  );
  // Matches the beginning alone, leaving the rest of the message open.
  const refused = /^نمی‌توانید به این کاربر زمان ورودی/;
  // The default body has the hours switched off, which is wider than what the manager has. The
  // next invitation repeats the manager's own hours and passes.
  expect(await said(manager.one, 'business/inviteUser', member('night@example.com'))).toMatch(refused);
  expect(await said(manager.one, 'business/inviteUser', member('day@example.com', hours))).toBe('done');
  // The same body is sent twice for the clerk. Now it leaves the clerk's free login time as it was
  // and passes; after the owner has set hours, it would lift them and is refused.
  expect(await said(manager.one, 'business/updateUser', member(clerk.address))).toBe('done');
  await owner.post('business/updateUser', member(clerk.address, hours));
  expect(await said(manager.one, 'business/updateUser', member(clerk.address))).toMatch(refused);
});

it('lets nobody give others a longer edit time, but for one that they had', async () => {
  // `own` is the manager's edit time and `given` the one he or she tries to grant. Without `had` a
  // new address is invited; with it, the owner first gives the clerk that time and the manager
  // then updates the clerk. Each call makes new members, so the cases do not touch each other.
  const invite = async (own: number, given: number, had?: number) => {
    const manager = server.member(Permission.Setting_Users);
    const clerk = addressOf(server.member());
    const timed = (editTime: number, more = {}) => ({ loginTime: { ...anyTime, editTime }, ...more });
    const rights = { permissions: [Permission.Setting_Users] };
    await owner.post('business/updateUser', member(addressOf(manager), timed(own, rights)));
    if (had === undefined) return said(manager, 'business/inviteUser', member(`for${clerk}`, timed(given)));
    await owner.post('business/updateUser', member(clerk, timed(had)));
    return said(manager, 'business/updateUser', member(clerk, timed(given)));
  };
  const most = (minutes: number) => textOf('fa', 'Cannot-Grant-Longer-Edit-Time', minutes);
  // With 5 minutes of one's own, 6 is refused and 5 passes. Here -1 counts as longer than 5, and a
  // manager who has -1 may give 100,000.
  expect([await invite(5, 6), await invite(5, 5), await invite(5, -1), await invite(-1, 100_000)]).toEqual([
    most(5),
    'done',
    most(5),
    'done',
  ]);
  // With 30 minutes set for the business, a manager whose own time is 0 is held to 30, so 31 is
  // refused. The clerk's former time raises the bound: a manager with 5 may leave a clerk at 20,
  // and the refusal of 0 names 20 and not 5.
  await owner.post('setting/updateInvoiceSetting', { editTime: 30 });
  expect([await invite(0, 31), await invite(0, -1), await invite(5, 0, 20), await invite(5, 20, 20)]).toEqual([
    most(30),
    'done',
    most(20),
    'done',
  ]);
  // Put back because the server is shared with the tests below.
  await owner.post('setting/updateInvoiceSetting', { editTime: 0 });
});

it('lets nobody open more records to others than he or she may see, by no limit that there is', async () => {
  // Makes an entry for each limit type, naming the records by id as JSON text, so the same ids can
  // be tried whatever kind of record a limit covers.
  const chosen = (...ids: number[]) =>
    Object.values(Limit).map((type) => ({ type, codes: ids.map((id) => JSON.stringify({ id })) }));
  const ownRecords = ownRecordLimits.map(([, right]) => right);
  // The values of a numeric enum include its names as well, so the numbers are picked out first.
  // Taking the list from the enum brings a new limit into the test by itself; the limits to one's
  // own records are left out, since the loop tests chosen records.
  const limits = Object.values(Permission)
    .filter((right) => typeof right === 'number')
    .filter((right) => isLimit(right) && !ownRecords.includes(right));
  for (const limit of limits) {
    const permissions = [Permission.Setting_Users, limit];
    const manager = server.member(...permissions);
    // The manager is held to record 1 in every type. Inviting someone to 1 and 2 must therefore
    // fail for record 2, and to 1 alone must pass.
    server.limit(manager, Object.fromEntries(chosen(1).map(({ type, codes }) => [type, codes])));
    const invite = (...ids: number[]) => {
      const more = { permissions, limitations: chosen(...ids) };
      return said(manager, 'business/inviteUser', member(`friend${limit}@example.com`, more));
    };
    const lacksLimit = textOf('fa', 'Cannot-Lift-Own-Limit', textOf('fa', chosenRecordLimits[limit as ChoosingLimit]));
    // The name of the permission is the message of the assertion, so a failure tells which turn of
    // the loop it was.
    expect([await invite(1, 2), await invite(1)], Permission[limit]).toEqual([lacksLimit, 'done']);
  }
});

it('lets who is limited to a category give others a part of it', async () => {
  const permissions = [Permission.Setting_Users, Permission.Contact_Category_Limit];
  const manager = server.member(...permissions);
  server.limit(manager, { [Limit.Category]: ['All : Tehran'] });
  const lacksLimit = textOf('fa', 'Cannot-Lift-Own-Limit', textOf('fa', 'Contact-Reports'));
  // A category below the manager's own is a part of it. 'All : Tehran2' begins with the same
  // letters but is another category, so comparing bare prefixes would wrongly let it through;
  // 'All' lies above and would open more.
  for (const [path, answer] of [
    ['All : Tehran : North', 'done'],
    ['All : Tehran2', lacksLimit],
    ['All', lacksLimit],
  ]) {
    const more = { permissions, limitations: [{ type: Limit.Category, codes: [path] }] };
    // The path stands on both sides so that a failure shows which one it was.
    expect([path, await said(manager, 'business/inviteUser', member('part@example.com', more))]).toEqual([
      path,
      answer,
    ]);
  }
});

it('gives no right without those that it needs, to members of old neither', async () => {
  const { Bank_Save, Cash_View, Cash_Save, Reports_51, Project_Documents_Limit } = Permission;
  // `Cash_Save` comes with `Cash_View` and both remain. The other three lack a right that they
  // need and are expected to go.
  const permissions = [Bank_Save, Reports_51, Cash_View, Cash_Save, Project_Documents_Limit];
  const clerk = server.member(...permissions);
  const held = async () =>
    (await owner.get('business/users')).find((one: { emailOrPhone: string }) => one.emailOrPhone === addressOf(clerk))
      .permissions;
  // Run directly on a membership that holds the unmet rights, as one stored earlier could.
  dropUnmetRights(server.services.accounts);
  expect(await held()).toEqual([Cash_View, Cash_Save]);
  // The usual update is given the full list again and must keep the same two, so saving and
  // cleaning up agree.
  await owner.post('business/updateUser', member(addressOf(clerk), { permissions }));
  expect(await held()).toEqual([Cash_View, Cash_Save]);
});

it('takes no limit on the times of signing in that would never let the member in', async () => {
  // Switching on hours or weekdays without filling them in would shut the member out altogether.
  // The third case sets an end hour and one weekday, which leaves a time to come in.
  for (const [more, answer] of [
    [{ enableHour: true }, 'Login-Time-Missing'],
    [{ enableWeekday: true }, 'Login-Time-Missing'],
    [{ enableHour: true, toHour: 8, enableWeekday: true, weekdays: ['Sunday'] }, 'done'],
  ] as const) {
    const loginTime = { ...anyTime, ...more };
    expect(await said(owner, 'business/inviteUser', member('early@example.com', { loginTime }))).toBe(answer);
  }
});

it('holds a limit on the times of signing in by its own switch', () => {
  // The switch decides: once weekdays are enabled, a member with none chosen cannot enter at any
  // time.
  expect(mayEnter({ ...anyTime, enableWeekday: true }, new Date())).toBe(false);
  // The span runs over midnight, so its end is a smaller hour than its start.
  const night = { fromHour: 22, fromMinute: 0, toHour: 6, toMinute: 0 };
  const saturdays = { ...anyTime, enableWeekday: true, weekdays: ['Saturday'], enableHour: true, ...night };
  // From Friday to Sunday.
  const may = ['01T23:00', '02T05:00', '02T23:00', '03T05:00', '03T23:00'];
  // A night belongs to the day on which it begins. Saturday 05:00 is still Friday's night and is
  // refused, while Sunday 05:00 is the end of Saturday's and is let in. Times without an offset
  // are read as local time.
  expect(may.map((time) => mayEnter(saturdays, new Date(`2027-01-${time}`)))).toEqual([
    false,
    false,
    true,
    true,
    false,
  ]);
});

it('follows a renamed project and a renamed category in what members are limited to', async () => {
  const project = await owner.post('project/save', { id: 0, title: 'Tower' });
  const [root] = await owner.get(`category/list/${CategoryType.Contact}`);
  // The last category code is built from the root's first path and not from `path`, so it is
  // expected to stay the same after the renaming: it merely begins with the same text. 'Other'
  // likewise shows that other project titles are left alone.
  const limitations = (title: string, path: string) => [
    { type: Limit.Project, codes: [title, 'Other'] },
    { type: Limit.DefaultProject, codes: [title] },
    { type: Limit.Category, codes: [path, `${path} : North`, `${root.path} too`] },
  ];
  await owner.post(
    'business/inviteUser',
    member('limited@example.com', { limitations: limitations('Tower', root.path) }),
  );
  await owner.post('project/save', { ...project, title: 'Bridge' });
  await owner.post(`category/save/${CategoryType.Contact}`, { ...root, name: 'People' });
  // The list ends with the member added last, which is the one invited above.
  const limited = (await owner.get('business/users')).at(-1);
  expect(limited.limitations).toEqual(limitations('Bridge', 'People'));
  // A page that was opened before would bring the former name back, whoever gets it next.
  const older = { limitations: limitations('Tower', 'People'), stateMark: limited.stateMark };
  // The state mark and the category are the current ones, so the former project title alone is
  // what gets this refused.
  expect(await said(owner, 'business/updateUser', member('limited@example.com', older))).toContain('Tower');
});

it('follows the changed codes of holders, warehouses and salesmen, too', async () => {
  // Each area is followed by the limit types that hold its codes: four areas with two types and
  // salesmen with one, nine in all.
  const places = [
    ['bank', Limit.Bank, Limit.DefaultBank],
    ['cash', Limit.Cash, Limit.DefaultCash],
    ['pettyCash', Limit.PettyCash, Limit.DefaultPettyCash],
    ['warehouse', Limit.Warehouse, Limit.DefaultWarehouse],
    ['salesman', Limit.DefaultSalesman],
  ] as const;
  // The code '1' goes along in every entry as one that no change here should touch.
  const named = (code: string) => places.flatMap(([, ...types]) => types.map((type) => ({ type, codes: [code, '1'] })));
  const rows = [];
  for (const [area] of places)
    rows.push(await owner.post(`${area}/save`, { code: '7000', name: 'A', currency: 'IRR' }));
  await owner.post(
    'business/inviteUser',
    member('c@example.com', { limitations: named('7000'), salesmanCode: '7000' }),
  );
  // `rows` was filled in the order of `places`, so the index finds the saved record whose code is
  // to change.
  for (const [place, [area]] of places.entries()) await owner.post(`${area}/save`, { ...rows[place], code: '7001' });
  const { limitations, salesman, stateMark } = (await owner.get('business/users')).at(-1);
  expect([limitations, salesman.code]).toEqual([named('7001'), '7001']);
  const older = member('c@example.com', { limitations, salesmanCode: '7000', stateMark });
  // The limits sent are up to date and the salesman's code alone is the old one, so the answer
  // names it, in Persian digits.
  expect(await said(owner, 'business/updateUser', older)).toContain('۷۰۰۰');

  // Another one that gets the code of a deleted record is nobody's by that.
  for (const [place, [area]] of places.entries()) {
    // Deleting comes first, so that the new record can take the code 7001 while the member's
    // limits might still mention it.
    await owner.delete(`${area}/delete/${rows[place].id}`);
    await owner.post(`${area}/save`, { code: '7001', name: 'B', currency: 'IRR' });
  }
  const left = (await owner.get('business/users')).at(-1);
  // Nine types each keep '1' and have lost 7001. Had the code stayed, the new record would have
  // fallen to this member.
  expect(left.limitations.flatMap(({ codes }: any) => codes)).toEqual(Array(9).fill('1'));
  expect(left.salesman).toBeNull();
});

/**
 * A complete settings body, from which the tests vary a field or two. Sending it unchanged also
 * brings the tax rate back to 10.
 */
const basis = {
  calendar: 'Persian',
  tax: 10,
  useInventorySystem: true,
  supportMultiCurrency: true,
  otherCurrencies: '',
  inventoryMethod: 0,
  accountingMethod: 0,
};

it('gives products a new tax rate when asked to, but none that have another than the old one', async () => {
  await owner.post('business/updateSetting', basis);
  const [category] = await owner.get('category/list/1');
  const add = (name: string, salesTax: number) =>
    owner.post('product/save', { name, category, salesTax, purchaseTax: 10 });
  // Tea is at the business's rate of 10 and Bread at a sales rate of its own, 0; both have a
  // purchase rate of 10.
  const ids = [(await add('Tea', 10)).id, (await add('Bread', 0)).id];
  const taxes = async () => {
    const rows = await Promise.all(ids.map((id) => owner.get(`product/get/${id}`)));
    return rows.map(({ salesTax, purchaseTax }) => [salesTax, purchaseTax]);
  };
  // Without `taxProducts` the rate goes to 12 and back while the products keep theirs.
  await owner.post('business/updateSetting', { ...basis, tax: 12 });
  await owner.post('business/updateSetting', basis);
  expect(await taxes()).toEqual([
    [10, 10],
    [0, 10],
  ]);
  // Sales and purchase rates are judged apart: Bread keeps its 0 for sales, but its purchase rate
  // equalled the old 10 and becomes 12.
  await owner.post('business/updateSetting', { ...basis, tax: 12, taxProducts: true });
  expect(await taxes()).toEqual([
    [12, 12],
    [0, 12],
  ]);
  // A colleague may have changed the rate since the user's page was opened.
  await owner.post('business/updateSetting', { ...basis, tax: 9 });
  // The business is at 9 already, so its own rate no longer matches the products at 12.
  // `formerTax` tells which rate the page had seen, and these are moved from there.
  await owner.post('business/updateSetting', { ...basis, tax: 9, taxProducts: true, formerTax: 12 });
  expect(await taxes()).toEqual([
    [9, 9],
    [0, 9],
  ]);
});

it('takes the products along from a rate of which the page has heard nothing', async () => {
  const rated = (tax: number, formerTax: number) =>
    owner.post('business/updateSetting', { ...basis, tax, taxProducts: true, formerTax });
  const [category] = await owner.get('category/list/1');
  // Starts from the rate of 9 that the test before has left.
  await rated(12, 9);
  const { id } = await owner.post('product/save', { name: 'Rice', category, salesTax: 12, purchaseTax: 12 });
  // The answer to the first one is lost, and the user takes it back.
  for (const tax of [5, 12]) await rated(tax, 12);
  expect(await owner.get(`product/get/${id}`)).toMatchObject({ salesTax: 12, purchaseTax: 12 });
});

it('taxes the products of a business that begins to charge tax, when asked to', async () => {
  await owner.post('business/updateSetting', { ...basis, tax: 0 });
  const [category] = await owner.get('category/list/1');
  const untaxed = { salesTax: 0, salesTaxable: false, purchaseTax: 0, purchaseTaxable: false };
  // Saved while the business charges no tax, with both kinds marked as not taxable. Going from 0
  // to 10 on request must raise the rate and turn these marks on.
  const { id } = await owner.post('product/save', { name: 'Salt', category, ...untaxed });
  await owner.post('business/updateSetting', { ...basis, tax: 10, taxProducts: true, formerTax: 0 });
  expect(await owner.get(`product/get/${id}`)).toMatchObject({
    salesTax: 10,
    salesTaxable: true,
    purchaseTaxable: true,
  });
});

it('taxes only the products again that were taxed before a business charged none for a while', async () => {
  const rated = (tax: number) => owner.post('business/updateSetting', { ...basis, tax, taxProducts: true });
  await owner.post('business/updateSetting', basis);
  const [category] = await owner.get('category/list/1');
  // The first product follows the business's rate, the second has the rate but is marked as
  // untaxed, the third is at 0 and the fourth has a rate of its own.
  const kinds = [{ salesTax: 10 }, { salesTax: 10, salesTaxable: false }, { salesTax: 0 }, { salesTax: 4 }];
  const made = kinds.map((kind, place) => owner.post('product/save', { name: `Tea ${place}`, category, ...kind }));
  // `Promise.all` keeps the order of its input, so the ids line up with `kinds` although the
  // products are saved at the same time.
  const ids = (await Promise.all(made)).map(({ id }) => id);
  const taxes = async () => {
    const rows = await Promise.all(ids.map((id) => owner.get(`product/get/${id}`)));
    // Gives false for an untaxed product and its rate otherwise, which tells "taxed at 0" from
    // "not taxed".
    return rows.map(({ salesTax, salesTaxable }) => salesTaxable && salesTax);
  };
  await rated(0);
  // The first product falls to 0 but stays taxable. That mark is what lets it rise to 9 next,
  // while the two untaxed ones stay out and the one at 4 is never matched.
  expect(await taxes()).toEqual([0, false, false, 4]);
  await rated(9);
  expect(await taxes()).toEqual([9, false, false, 4]);
});

it('keeps a currency in which an account is held or a draft written, and takes only currencies', async () => {
  await owner.post('business/updateSetting', { ...basis, otherCurrencies: 'USD,EUR' });
  await owner.post('bank/save', { id: 0, name: 'Abroad', currency: 'USD' });
  // USD is held by the bank account alone and EUR, below, by the draft alone, so each refusal has
  // a single cause.
  expect(await said(owner, 'business/updateSetting', { ...basis, otherCurrencies: 'EUR' })).toBe('Currency-In-Use');
  const [category] = await owner.get(`category/list/${CategoryType.Contact}`);
  const contact = await owner.post('contact/save', { displayName: 'Abroad', category });
  const [goods] = await owner.get(`category/list/${CategoryType.Product}`);
  const line = invoiceLine(await owner.post('product/save', { name: 'Drill', category: goods }), 1, 500);
  const draft = await owner.post('sales/saveDraft', invoiceBody(contact, [line], { currency: 'EUR', currencyRate: 5 }));
  expect(await said(owner, 'business/updateSetting', { ...basis, otherCurrencies: 'USD' })).toBe('Currency-In-Use');
  await owner.post('sales/delete', [draft.id]);
  // The draft is deleted, so dropping EUR is no longer an obstacle and XTS, the ISO code reserved
  // for testing, is what makes this invalid.
  expect(await said(owner, 'business/updateSetting', { ...basis, otherCurrencies: 'USD,XTS' })).toBe('Invalid-Data');
  // Accepted, but tidied: the repeated USD is kept once and IRR is left out, as the stored value
  // shows.
  expect(await said(owner, 'business/updateSetting', { ...basis, otherCurrencies: 'USD,USD,IRR' })).toBe('done');
  const { business } = await owner.get('business/loadBusinessAndYears');
  expect(business.otherCurrencies).toBe('USD');
});

it('connects the gateway through its page, once, and returns only to our own address', async () => {
  expect(await said(owner, 'payPing/getAttachUrl', { returnUrl: 'https://elsewhere.example/' })).toBe('Invalid-Data');
  // Takes a fresh link, answers it with the given ending and reads the settings afterwards. The
  // query of the link is cut off first, so that the ending goes on the path.
  const answer = async (ending: string) => {
    const { url } = await owner.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/back' });
    const send = () => server.app.inject({ method: 'POST', url: `${url.split('?')[0]}/${ending}` });
    const { location } = (await send()).headers;
    // The same request sent again finds nothing, as a link is used up by its first answer, whether
    // that was a denial or a consent.
    expect((await send()).statusCode).toBe(404);
    const { payPingAttached, onlineInvoiceCredit } = await owner.get('setting/getInvoiceSetting');
    return [new URL(location!).search, payPingAttached, onlineInvoiceCredit];
  };
  expect(await answer('deny')).toEqual(['?error=PayPing-Attach-Canceled', false, 0]);
  expect(await answer('allow')).toEqual(['?success=1', true, 200]);
  await owner.post('payPing/detach', {});
  expect((await owner.get('setting/getInvoiceSetting')).payPingAttached).toBe(false);
});

it('connects the gateway only for who may still change the settings, for a short time, and logs it', async () => {
  const admin = server.member();
  const emailOrPhone = addressOf(admin);
  const become = (userType: UserType) => owner.post('business/updateUser', member(emailOrPhone, { userType }));
  // Makes the user an admin anew each time, since the case before may have taken that away, then
  // fetches a link, lets `meanwhile` happen and comes back with consent. The result tells whether
  // the gateway is attached in the end.
  const connects = async (meanwhile: () => unknown) => {
    await become(UserType.Admin);
    const { url } = await admin.post('payPing/getAttachUrl', { returnUrl: 'http://localhost:80/back' });
    await meanwhile();
    // Puts the ending before the query, which stays in the link here.
    await server.app.inject({ method: 'POST', url: url.replace('?', '/allow?') });
    return (await owner.get('setting/getInvoiceSetting')).payPingAttached;
  };
  const { now } = clock;
  const later = new Date(Date.now() + 16 * 60_000);
  // Sixteen minutes are too long for the link. The clock is shared, so `finally` puts it back even
  // if the request fails; otherwise the later cases would run with the time standing still.
  expect(await connects(() => (clock.now = () => later)).finally(() => (clock.now = now))).toBe(false);
  // The link is in time, but the user has lost the right to settings before coming back.
  expect(await connects(() => become(UserType.ReadOnly))).toBe(false);
  expect(await connects(() => {})).toBe(true);
  // Detached so that the next false is due to the removed member and not to a state left from
  // before.
  await owner.post('payPing/detach', {});
  expect(await connects(() => owner.post('business/removeUser', { emailOrPhone }))).toBe(false);
  // Takes the two newest entries and turns them round into the order in which they happened. The
  // attempt by the removed member came last, so an entry for it would show up here.
  const sql = 'SELECT userId, description FROM actionLog WHERE action = ? AND recordId = 0 ORDER BY id DESC LIMIT 2';
  expect(server.db.all(sql, ActionType.FinancialSetting).reverse()).toEqual([
    { userId: admin.userId, description: textOf('fa', 'PayPing-Is-Attached') },
    { userId: owner.userId, description: textOf('fa', 'PayPing-Is-Detached') },
  ]);
});

it('answers a signed certificate request and keeps its key enciphered', async () => {
  // The name holds Persian letters and quotation marks, which must come through the request's
  // encoding unharmed.
  const body = { name: 'ابزار "آوند"', englishName: 'Avand', nationalCode: '10100048215', email: 'a@example.com' };
  const pem = await owner.post('taxCollect/generateCsr', body);
  const request = forge.pki.certificationRequestFromPem(pem);
  expect(forge.util.decodeUtf8(request.subject.getField('OU').value)).toBe(body.name);
  // The request is signed with its own private key, so verifying it shows that the signature fits
  // the public key inside.
  expect(request.verify()).toBe(true);
  expect(pem).not.toContain('PRIVATE');
  const { privateKey: key } = services.accounts.get<{ privateKey: string }>('SELECT privateKey FROM taxKey')!;
  expect(key).toContain('ENCRYPTED');
  // The passphrase is derived for this business, and the stored key opens with it.
  const kept = createPrivateKey({ key, passphrase: services.api.secretFor(`tax key ${owner.business}`) });
  // The public half is derived from the stored private key and compared with the one in the
  // request, which proves that the two belong together.
  expect(createPublicKey(forge.pki.publicKeyToPem(request.publicKey!)).equals(createPublicKey(kept))).toBe(true);
});
