/*
 * Tests text messages through the server's own calls, from choosing recipients to what ends up in
 * the carrier's outbox. `open` builds one business with known contacts, sales, checks and
 * installments, and the expected numbers below all follow from that data. `sentBy` empties the
 * outbox, runs some work and returns what was sent, which is how most cases observe a result. The
 * first two groups share one database among their cases, so order matters there, while the
 * automatic messages get a new one for each case.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest';
import { SmsFilterType as To, SmsStatus, UserType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { sms } from '../../../common/texts/sms';
import { partPrice, startingCredit } from '../../outside/sms-carrier';
import { exported } from '../../print/testing';
import { closeServices, openServices } from '../../services';
import { updateBusiness } from '../../store/business';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { byBank, byCheck, receiptBody, refusal } from '../treasury/testing';
import { closingBody } from '../year-end/testing';
import { sendDueNotices } from './automatic';

/**
 * Filled by `open` and read by the helpers below, so no helper that uses the server may run before
 * it.
 */
let server: TestServer;
let owner: TestClient;
let ali: { id: number };
let silent: { id: number };
let sell: (buyer: { id: number }, more?: object, how?: string) => Promise<{ id: number }>;

/**
 * The numbers as they are expected in the outbox, whatever way they were typed into the contact.
 */
const mobiles = { ali: '09120000001', sara: '09120000002', vendor: '09120000003', keeper: '09120000004' };
const on = (day: string) => `2026-${day}T00:00:00`;

/**
 * Sets up the data on which the recipient table, the field snapshot and the reminder dates depend.
 * Adding a sale, check or installment here changes counts in several tests.
 */
async function open() {
  server = await testServer();
  owner = server.owner;
  const about = { legalName: 'First Ltd', phone: '021', fax: '022', address: 'Main St', website: 'w', email: 'e' };
  updateBusiness(server.db, about);
  const { service } = await addTraders(owner);
  const [category] = await owner.get('category/list/3');
  const add = (displayName: string, more: object) => owner.post('contact/save', { displayName, category, ...more });
  // Born on 1 Farvardin 1370 and married on 30 Esfand 1399, a leap day.
  const days = { birthDate: '1991-03-21T00:00:00', weddingDate: '2021-03-20T00:00:00' };
  ali = await add('Ali', { mobile: mobiles.ali, isCustomer: true, firstName: 'A', lastName: 'Li', ...days });
  // She joined on 1 Farvardin 1403, which was 20 March.
  const joined = { isShareHolder: true, membershipDate: '2024-03-20T00:00:00' };
  // Typed with Persian digits, spaces and a dash, while the tests expect 09120000002, so the
  // number has to be normalised on its way.
  const sara = await add('Sara', { mobile: '۰۹۱۲ ۰۰۰-۰۰۰۲', isCustomer: true, ...joined });
  const vendor = await add('Vendor', { mobile: mobiles.vendor, isVendor: true });
  // Owes 5,000 due on 06-10 like Ali, but has no number, so this contact must never add to a count
  // or a sending.
  silent = await add('No mobile', { isCustomer: true });
  // Shares Ali's birthday and wedding day but is inactive. The filters on those days must still
  // find Ali alone.
  await add('Gone', { mobile: '09120000009', isCustomer: true, active: false, ...days });

  const line = [invoiceLine(service, 1, 5000)];
  // Sells one line of 5,000. `more` overrides the invoice fields, including the id when an
  // existing draft is saved again, and `how` picks between draft and approved.
  sell = (buyer, more = {}, how = 'saveApproved') => owner.post(`sales/${how}`, invoiceBody(buyer, line, more));
  const first = await sell(ali, { dueDate: on('06-10'), reference: 'R1' });
  // Written straight to the table, so that the tax id field has a value to show in the snapshot.
  server.db.run("UPDATE invoice SET taxId = 'T1' WHERE id = ?", first.id);
  await sell(ali, { dateTime: on('05-02'), dueDate: on('06-20') });
  await sell(silent, { dueDate: on('06-10') });
  // A draft with the same due date as Ali's first sale. It must not bring Sara into the due date
  // filter.
  await sell(sara, { dueDate: on('06-10') }, 'saveDraft');
  // Approved and then paid in full by the check below, so Sara is found by invoice date but
  // neither by due date nor as a debtor.
  const settled = await sell(sara, { dateTime: on('05-03'), dueDate: on('06-10') });
  const cheque = byCheck(5000, { payer: sara, payerBank: 'Melli', payerBankBranch: 'Vanak' });
  await owner.post('receipt/save', receiptBody('receipt', sara, 5000, [cheque], { invoice: settled }));
  await owner.post('bill/saveApproved', invoiceBody(vendor, line, { dueDate: on('06-10') }));
  const payBank = await owner.post('bank/save', { name: 'Mellat', currency: 'IRR' });
  // Pays 1,000 of the 5,000 bill, which leaves the vendor a creditor. The check also gives the
  // filter for the business's own checks something to find.
  await owner.post('payment/save', receiptBody('payment', vendor, 1000, [byCheck(1000, { number: '7', payBank })]));
  // Reminders of the business's own checks go to this number and not to the vendor who was paid.
  await owner.post('setting/updateSmsSetting2', { paidCheckMobile: mobiles.keeper });

  const loan = { date: on('05-01'), loan: 3000, installmentCount: 3, installmentAmount: 1000 };
  const items = ['07-01', '08-01', '09-01'].map((day) => ({ date: on(day) }));
  // Saved but never set in progress, so Sara must not turn up among those with an installment due.
  await owner.post('installment/save', { ...loan, items, contact: sara });
  const running = await owner.post('installment/save', { ...loan, items, contact: ali });
  await owner.post('installment/setInProgress', running);
  // The first of Ali's three installments is paid. That is why 07-01 reaches nobody, while 08-01
  // still does.
  const paid = { agreementId: running.id, installmentId: running.items[0].id, receiptId: 0, paid: true };
  await owner.post('installment/changeInstallmentStatus', { ...paid, payDate: on('07-01') });
}
const close = () => server.close();

/** What left the house meanwhile, each as "number text". */
async function sentBy(work: () => unknown): Promise<string[]> {
  const { accounts } = server.services;
  // Clears what earlier work has sent, so the result belongs to `work` alone.
  accounts.run('DELETE FROM outbox');
  await work();
  const sent = accounts.all<{ recipient: string; text: string }>('SELECT * FROM outbox');
  // Sorted because the order of sending is not what the tests check. Expected lists must therefore
  // be in text order as well.
  return sent.map(({ recipient, text }) => `${recipient} ${text}`).sort();
}

/** As the panel sends it: with what is left over from other choices. */
const body = (filterType: To, more = {}) => ({
  filterType,
  dateTime1: on('01-01'),
  dateTime2: on('01-01'),
  operator: '=',
  template: 'Hello',
  line: '30001000',
  contactIds: [ali.id, silent.id],
  phoneNumbers: ['09350000000'],
  invoiceIds: [],
  ...more,
});
/**
 * Fixes the language to English, since amounts and field values are compared as text, and fails at
 * once if the call is refused.
 */
const send = async (request: object, client = owner) =>
  expect(await client.send('POST', 'sms/send', request, { language: 'en' })).toMatchObject({ statusCode: 200 });
const credit = async (client = owner) => (await client.get('sms/status')).credit;
/**
 * Replaces the account row of the owner's business, so the credit is exactly this amount and not
 * an addition to it.
 */
const setCredit = (rials: number) =>
  server.services.accounts.run('INSERT OR REPLACE INTO smsAccount VALUES (?, ?)', owner.business, rials);
/**
 * Newest first, so `rows[0]` is the message sent last.
 */
const list = async (client = owner, filter: unknown = null) =>
  (await client.post('sms/messageList', { filter, sort: [{ selector: 'dateTime', desc: true }] })).data;

/**
 * A member with just the given rights, whose user type is set in the accounts database after he
 * has been made.
 */
function standard(...rights: Permission[]): TestClient {
  const member = server.member(...rights);
  server.services.accounts.run('UPDATE membership SET userType = ? WHERE userId = ?', UserType.Standard, member.userId);
  return member;
}

describe('sending', () => {
  // One database serves all cases of this group. A case that changes the credit has to leave
  // enough of it for the ones that follow.
  beforeAll(open);
  afterAll(close);

  // The condition reads as operator, first day and an optional second day. The operator "<>" means
  // between, with both ends included: 05-01 to 05-03 finds Ali's sales of 05-01 and 05-02 and
  // Sara's of 05-03, and Ali still gets one message. The operator "<" leaves its day out, so "<
  // 06-10" finds nothing. Anniversaries follow the Persian calendar: Sara joined on 20 March 2024,
  // yet in 2026 her day is 21 March.
  it.each<[keyof typeof To, string, (keyof typeof mobiles)[]]>([
    ['All', '= 01-01', ['ali', 'sara', 'vendor']],
    ['Customers', '= 01-01', ['ali', 'sara']],
    ['Vendors', '= 01-01', ['vendor']],
    ['Shareholders', '= 01-01', ['sara']],
    ['Debtors', '= 01-01', ['ali']],
    ['Creditors', '= 01-01', ['vendor']],
    ['InvoiceDate', '= 05-01', ['ali']],
    ['InvoiceDate', '> 05-02', ['sara']],
    ['InvoiceDate', '<> 05-01 05-03', ['ali', 'sara']],
    ['InvoiceDueDate', '< 06-21', ['ali']],
    ['InvoiceDueDate', '< 06-10', []],
    ['CheckDate', '= 06-01', ['sara']],
    ['PaidCheckDate', '= 06-01', ['keeper']],
    ['InstallmentDate', '= 08-01', ['ali']],
    ['InstallmentDate', '= 07-01', []],
    ['BirthDate', '= 03-21', ['ali']],
    ['WeddingDate', '= 03-20', ['ali']],
    ['MembershipDate', '= 03-21', ['sara']],
    ['MembershipDate', '= 03-20', []],
  ])('%s %s counts and reaches %j, each once', async (filter, condition, names) => {
    // Conditions with one day get 01-01 as the second, as the panel would still send some leftover
    // date.
    const [operator, first, second = '01-01'] = condition.split(' ');
    const request = body(To[filter], { operator, dateTime1: on(first), dateTime2: on(second) });
    expect(await owner.post('sms/recipientsCount', request)).toBe(names.length);
    // Count and sending are given the same request, so a difference between the two shows up here.
    expect(await sentBy(() => owner.send('POST', 'sms/send', request))).toEqual(
      names.map((name) => `${mobiles[name]} Hello`),
    );
  });

  // The count depends on the text and not only on the people. Ali has two unpaid sales due before
  // 06-21, so the invoice number makes two different texts, while his display name makes the same
  // one twice.
  it.each(['[invoice number]', '[display name]', '[invoice link]'])(
    'counts the messages that "%s" makes',
    async (template) => {
      const request = body(To.InvoiceDueDate, { operator: '<', dateTime1: on('06-21'), template });
      const messages = await sentBy(() => send(request));
      expect(await owner.post('sms/recipientsCount', request)).toBe(messages.length);
    },
  );

  // The request carries both contacts and typed numbers. For contacts the number "1" must be
  // ignored, since it would otherwise be refused. For typed numbers there is no contact, so the
  // display name is empty and the text starts with the bar.
  it('chosen contacts and typed numbers get their own part of the request', async () => {
    const template = '[display name]|[business name]';
    expect(await sentBy(() => send(body(To.Contacts, { template, phoneNumbers: ['1'] })))).toEqual([
      `${mobiles.ali} Ali|First`,
    ]);
    expect(await sentBy(() => send(body(To.Numbers, { template })))).toEqual(['09350000000 |First']);
  });

  it('tells no balance of which the sender sees a part: the text is refused, and a link names no amount', async () => {
    // May share links to a contact's card but sees only some of the documents, so a balance worked
    // out for him would be partial.
    const clerk = standard(Permission.Contact_Card_Link, Permission.Project_Documents_Limit);
    const [text] = await sentBy(() => send(body(To.Contacts, { template: '[payment link]' }), clerk));
    // The link must end right after its key. For a sender who sees everything, an amount follows
    // it, as the snapshot below shows for the contact link.
    expect(text).toMatch(/ http\S+\/payment\/[\w-]+$/);
    for (const field of ['[balance]', '[مانده حساب]', '[statement link]']) {
      const owing = body(To.Contacts, { template: `You owe ${field}` });
      // Checks two things at once: the refusal names the closed field, and nothing had left before
      // it came.
      expect(await sentBy(async () => expect(await refusal(clerk, 'sms/send', owing)).toContain(field))).toEqual([]);
    }
    // Counting debtors is refused just as sending to them would be, even though no text is
    // involved.
    const reader = standard(Permission.Reports_21, Permission.Project_Documents_Limit);
    expect(await refusal(reader, 'sms/recipientsCount', body(To.Debtors))).toContain('Object-Access-Denied');
  });

  it('fills every field, by its name in either language', async () => {
    const filled: Record<string, string> = {};
    // Takes the names from the shared texts, so a field added there is tested without touching
    // this case.
    const fields = Object.entries(sms).filter(([key]) => key.startsWith('SMST_'));
    // No single filter fills everything, so the fields are split in three. The first pattern takes
    // what belongs to neither checks nor installments, which covers the contact, the business and
    // the invoice.
    for (const [filter, day, kinds] of [
      [To.InvoiceDueDate, '06-10', /^SMST_(?!Check|Installment)/],
      [To.CheckDate, '06-01', /^SMST_Check/],
      [To.InstallmentDate, '08-01', /^SMST_Installment/],
    ] as const) {
      const own = fields.filter(([key]) => kinds.test(key));
      // Puts both names of a field side by side, as "|Persian~English" in square brackets, so that
      // one message shows every field of the group twice.
      const template = own.map(([, [fa, en]]) => `|${fa}~${en}`).join('');
      const [text] = await sentBy(() => send(body(filter, { dateTime1: on(day), template })));
      text
        .split('|')
        .slice(1)
        .forEach((pair, place) => {
          // A link holds a 32-character key that cannot be written into a snapshot. The whole
          // address up to the key is replaced by the page name, and anything after the key stays,
          // as in "payment?a=10000".
          const [fa, en] = pair.replace(/http:\S+?\/public\/([a-z-]+)\/[\w-]{32}/g, '$1').split('~');
          // Both names must lead to the same value.
          expect(fa).toBe(en);
          // The pieces keep the order of the template, so the position leads back to the field.
          // The template begins with a bar, hence the empty first piece that was cut off above.
          filled[own[place][0].slice('SMST_'.length)] = en;
        });
    }
    // The values follow from `open`. The balance of 10,000 is Ali's two sales of 5,000, and the
    // remaining 2,000 are two of three installments of 1,000. Dates appear in the Persian
    // calendar, so 2026-06-01 reads 1405-03-11.
    expect(filled).toMatchInlineSnapshot(`
      {
        "Balance": "10,000 rials Debit",
        "BusinessAddress": "Main St",
        "BusinessEmail": "e",
        "BusinessFax": "022",
        "BusinessLegalName": "First Ltd",
        "BusinessName": "First",
        "BusinessPhone": "021",
        "BusinessWebsite": "w",
        "CheckAmount": "5,000 rials",
        "CheckBank": "Melli",
        "CheckBankBranch": "Vanak",
        "CheckDate": "1405-03-11",
        "CheckNumber": "100",
        "ContactCardLink": "contact-card",
        "ContactLink": "payment?a=10000",
        "DisplayName": "Ali",
        "FirstName": "A",
        "InstallmentAgreementTitle": "Loan agreement 2",
        "InstallmentAmount": "1,000 rials",
        "InstallmentCount": "3",
        "InstallmentDate": "1405-05-10",
        "InstallmentLink": "installment-agreement",
        "InstallmentNumber": "2",
        "InstallmentReceivedAmount": "1,000 rials",
        "InstallmentReceivedCount": "1",
        "InstallmentRemainingAmount": "2,000 rials",
        "InstallmentRemainingCount": "2",
        "InstallmentTotalAmount": "3,000 rials",
        "InvoiceAmount": "5,000 rials",
        "InvoiceDate": "1405-02-11",
        "InvoiceDueDate": "1405-03-20",
        "InvoiceLink": "invoice",
        "InvoiceNumber": "1",
        "InvoicePaid": "0 rials",
        "InvoiceReference": "R1",
        "InvoiceRemaining": "5,000 rials",
        "LastName": "Li",
        "TaxId": "T1",
      }
    `);
  });

  it('charges each part, and sends to nobody when the credit does not reach for all', async () => {
    expect(await credit(server.stranger)).toBe(startingCredit);
    // One part holds 70 characters of Persian text, so 71 need two. Two customers have a number,
    // which makes four parts in all.
    const long = body(To.Customers, { template: 'س'.repeat(71) });
    // One rial short of four parts. Nobody may be sent to, not even the customer whose two parts
    // could be paid.
    setCredit(4 * partPrice - 1);
    expect(
      await sentBy(async () => expect(await refusal(owner, 'sms/send', long)).toBe('400 Not-Enough-Sms-Credit')),
    ).toEqual([]);
    setCredit(4 * partPrice);
    // Whose answer was lost, sends once more by the same mark.
    for (let tries = 0; tries < 2; tries++) await send({ ...long, requestMark: 'a-try' });
    // Two tries with the same mark have cost four parts and not eight.
    expect(await credit()).toBe(0);
    // Refilled so that the refusals below come from the question about repeating and not from
    // missing credit.
    setCredit(startingCredit);
    // Who has put the text right after a reload is told, and so is who sends the same again.
    const anew = (more: object) => refusal(owner, 'sms/send?asksFirst=true&lostMarks=a-try', { ...long, ...more });
    expect(await anew({ template: 'Open', requestMark: 'b' })).toMatch(/^400 Asks-First-.*answer was lost/);
    expect(await anew({ requestMark: 'c' })).toMatch(/^400 Asks-First-The same/);
  });

  it('refuses readers, records that the member may not see, and what cannot be sent', async () => {
    const denied = '401 Object-Access-Denied';
    // A real invoice, so that the refusal below is about the member's rights and not about an
    // unknown id.
    const { id } = (await owner.post('sales/list', {})).data[0];
    // A member without the right gets an answer here and no refusal, because the screens ask this
    // call whether to offer messages.
    expect(await server.member().get('sms/status')).toMatchObject({ active: false });
    // The refusals differ on purpose. Contacts hidden by a category limit count as not chosen, so
    // the answer is that no one is selected. One wrong number stops the whole request although the
    // number before it is good. A check field has no value for typed numbers, which leaves an
    // empty text.
    for (const [client, request, answer] of [
      [server.member(), body(To.Numbers), denied],
      [standard(), body(To.InvoiceDate), denied],
      [standard(), body(To.CheckDate), denied],
      [standard(), body(To.InstallmentDate), denied],
      [standard(), body(To.Numbers, { invoiceIds: [id] }), denied],
      [standard(Permission.Contact_Category_Limit), body(To.Contacts), '400 Sms-No-One-Selected'],
      [owner, body(To.Numbers, { phoneNumbers: [mobiles.ali, '12'] }), '400 The number 12 is not valid.'],
      [owner, body(To.Numbers, { template: '[check number]' }), '400 Message text is required.'],
      [owner, body(To.InvoiceDate, { dateTime1: null }), '400 Invalid-Data'],
    ] as const) {
      expect(await refusal(client, 'sms/send', request)).toBe(answer);
    }
  });
});

describe('messages', () => {
  beforeAll(open);
  afterAll(close);

  it('the list follows the status; members see and delete their own messages only', async () => {
    // Starts from an empty list, since the rows are compared by position and by number below.
    await owner.delete('sms/deleteAll');
    const clerk = standard();
    // Months count from 0 in this constructor, so 5 is June. The fixed clock makes the order and
    // the stored times predictable.
    server.services.clock.now = () => new Date(2026, 5, 1, 9, 30);
    // Three numbers that end differently once their status is asked for: delivered, blacklisted
    // and failed.
    await send(body(To.Numbers, { phoneNumbers: [mobiles.ali, '09350000000', '12345'] }));
    server.services.clock.now = () => new Date(2026, 5, 1, 11);
    await send(body(To.Contacts), clerk);
    // A filter on a bare day must find messages sent at any hour of it, here 09:30 and 11:00.
    const rows = await list(owner, ['dateTime', '=', on('06-01')]);
    const ids = rows.map(({ id }: { id: number }) => id);
    const onItsWay = { status: SmsStatus.SentToCommunicationCenter, text: 'Hello', cost: partPrice };
    expect(rows[0]).toMatchObject({ ...onItsWay, dateTime: '2026-06-01T11:00:00' });
    // The owner sees all four messages, the clerk just the one he sent.
    expect(await list(clerk)).toEqual([rows[0]]);

    // The clerk names all four ids, but his own message is the only one that goes. The owner's
    // three must survive for the next check.
    await clerk.post('sms/delete', ids);
    // The ids still include the deleted message, which has to be passed over without an error.
    await owner.post('sms/updateStatus', ids);
    // Keyed by number, which works because the clerk's message to Ali is gone and each number is
    // left with one row.
    expect(Object.fromEntries((await list()).map((row: any) => [row.mobile, SmsStatus[row.status]]))).toEqual({
      [mobiles.ali]: 'SentToMobile',
      '09350000000': 'BlackListMobileNumber',
      '12345': 'FailedToMobile',
    });
    // The export has to respect the filter of the list, so Ali's number must be absent from the
    // sheet.
    const sheet = JSON.stringify(
      await exported(owner, 'export/smsMessages', { loadOptions: { filter: ['mobile', '=', '12345'] } }),
    );
    expect(sheet).toContain('12345');
    expect(sheet).not.toContain(mobiles.ali);
  });

  it('an administrator reads and deletes all, but where some contacts are closed to him only his own', async () => {
    await owner.delete('sms/deleteAll');
    await send(body(To.Contacts));
    const sent = await list();
    // Makes a new administrator, notes what he sees, lets him delete everything he can and returns
    // that together with what the owner still sees.
    const admin = async (...rights: Permission[]) => {
      const member = server.member(...rights);
      const sql = 'UPDATE membership SET userType = ? WHERE userId = ?';
      server.services.accounts.run(sql, UserType.Admin, member.userId);
      const seen = await list(member);
      await member.delete('sms/deleteAll');
      return [seen, await list()];
    };
    // Must run before the unrestricted administrator, who empties the list. The restricted one
    // sees nothing and so deletes nothing.
    expect(await admin(Permission.Contact_Category_Limit)).toEqual([[], sent]);
    expect(await admin()).toEqual([sent, []]);
  });
});

describe('automatic messages', () => {
  // These cases change settings, credit and even the financial year, so each starts from a new
  // server.
  beforeEach(open);
  afterEach(close);

  // With no public address set, links are built from the protocol and host, which the installment
  // reminder below confirms.
  const origin = { server: { publicUrl: '' }, protocol: 'http', host: 'books.example' };
  /** Each time by a server that has just been started. */
  const at = (time: string) =>
    sentBy(() => {
      // Opens a second set of services on the same settings. Nothing is kept in memory between two
      // calls, so what has already been sent must be known from storage.
      const services = openServices(server.services.settings);
      services.clock.now = () => new Date(time);
      sendDueNotices(services, origin);
      closeServices(services);
    });
  // Builds the three settings of one kind of reminder, for example birthDateActive,
  // birthDateTimeFormat and birthDateTemplate.
  const notice = (name: string, times: string, template: string, active = true) => ({
    [`${name}Active`]: active,
    [`${name}TimeFormat`]: times,
    [`${name}Template`]: template,
  });

  it('go out at their hours, once each', async () => {
    // A time reads as days before and the hour, with several separated by commas. For the check
    // dated 06-01, "3-10,0-8" means 05-29 at 10:00 and 06-01 at 08:00. The debtors' "0-12" has no
    // date to count from: it goes out on the Sunday and not on Friday 05-29, although that day is
    // asked at 15:00.
    await owner.post('setting/updateSmsSetting2', {
      ...notice('birthDate', '0-10', 'تولد [مانده حساب]'),
      ...notice('membershipDate', '0-10', 'Switched off', false),
      ...notice('check', '3-10,0-8', 'Check [check number]'),
      ...notice('paidCheck', '0-9', 'Own [check number] [check bank]'),
      ...notice('invoiceDueDate', '10-10,20-10', 'Due [invoice number]'),
      ...notice('debtors', '0-12', 'Debt'),
      ...notice('installment', '1-10', '[installment link]'),
    });
    // A number that cannot be sent to is refused when the setting is saved, and the answer names
    // it.
    const nowhere = { paidCheckMobile: '123' };
    expect(await refusal(owner, 'setting/updateSmsSetting2', nowhere)).toMatch(/123/);
    const { ali, sara, keeper } = mobiles;
    // The times are played in this order on one database. One minute before the hour nothing goes,
    // and a minute after it nothing goes again. On 05-31 both sales are due for a reminder, one 10
    // and the other 20 days ahead, and the hours missed earlier that day are made up for. The step
    // back to 08:30 must not repeat the message of 08:00.
    for (const [time, messages] of [
      ['03-21T10:00', [`${ali} تولد ۱۰٬۰۰۰ ریال بدهکار`]],
      ['05-29T09:59', []],
      ['05-29T10:00', [`${sara} Check 100`]],
      ['05-29T10:01', []],
      ['05-29T15:00', []],
      // A Sunday, on which the server is started late.
      ['05-31T16:00', [`${ali} Debt`, `${ali} Due 1`, `${ali} Due 2`]],
      ['06-01T08:00', [`${sara} Check 100`]],
      ['06-01T09:00', [`${keeper} Own 7 Mellat`]],
      ['06-01T08:30', []],
      ['07-31T10:00', [expect.stringContaining(`${ali} http://books.example/public/installment-agreement/`)]],
    ] as const) {
      expect(await at(`2026-${time}`), time).toEqual(messages);
    }
  });

  it('tell of a sale when it becomes approved; without credit it is saved all the same', async () => {
    // The setting is still off here, so an approved sale sends nothing.
    expect(await sentBy(() => sell(ali))).toEqual([]);
    await owner.post('setting/updateSmsSetting2', { autoSendInvoice: true, invoiceTemplate: 'Sold [invoice amount]' });
    let draft!: { id: number };
    expect(await sentBy(async () => (draft = await sell(ali, {}, 'saveDraft')))).toEqual([]);
    // The same invoice goes from draft to approved, which is the moment that counts. Saving it
    // once more as approved is no such change and stays silent.
    expect(await sentBy(() => sell(ali, { id: draft.id }))).toEqual([`${mobiles.ali} Sold 5,000 rials`]);
    expect(await sentBy(() => sell(ali, { id: draft.id }))).toEqual([]);

    setCredit(0);
    expect(await sentBy(() => sell(ali))).toEqual([]);
    // The message is kept in the list as failed and costs nothing, so the owner can see that it
    // did not go out.
    expect(await list(owner, ['status', '=', SmsStatus.FailedToCommunicationCenter])).toMatchObject([{ cost: 0 }]);
  });

  it('asks for no more than the money on the account leaves to pay', async () => {
    const [category] = await owner.get('category/list/3');
    const payer = await owner.post('contact/save', { displayName: 'Payer', category, mobile: '09120000005' });
    // All three sales are made in turn, but only the first is kept by name, for the agreement
    // below.
    const [agreed] = [
      await sell(payer),
      await sell(payer, { dueDate: on('06-12') }),
      await sell(payer, { dueDate: on('06-14') }),
    ];
    const terms = { date: on('05-01'), loan: 5000, installmentCount: 1, installmentAmount: 5000 };
    // The first sale is now owed through a single installment on 08-05, so the payer's debts fall
    // due on 06-12, 06-14 and 08-05, at 5,000 each.
    const lent = { ...terms, contact: payer, invoices: [agreed], items: [{ date: on('08-05') }] };
    await owner.post('installment/setInProgress', await owner.post('installment/save', lent));
    const bank = await owner.post('bank/save', { name: 'Till', currency: 'IRR' });
    const texts = async () => {
      const asks = (filterType: To, [first, last]: string[], template: string) =>
        send(body(filterType, { operator: '<>', dateTime1: on(first), dateTime2: on(last), template }));
      // Two separate sendings are collected together, so the same text may reach a number once
      // from each of them.
      return sentBy(async () => {
        await asks(To.InvoiceDueDate, ['06-10', '06-14'], '[invoice remaining]');
        await asks(To.InstallmentDate, ['08-01', '08-05'], '[installment amount]');
      });
    };
    // Ali's own sale and installment fall in the same ranges. They must stay the same while the
    // payer pays.
    const others = [`${mobiles.ali} 1,000 rials`, `${mobiles.ali} 5,000 rials`];
    // No number gets the same text twice.
    for (const [sum, left] of [
      [0, ['5,000', '5,000']],
      [7000, ['3,000', '5,000']],
      [5000, ['3,000']],
      [3000, []],
    ] as const) {
      if (sum) await owner.post('receipt/save', receiptBody('receipt', payer, sum, [byBank(bank, sum)]));
      expect(await texts()).toEqual([...others, ...left.map((rials) => `${payer.mobile} ${rials} rials`)]);
    }
  });

  it('reminds in the next year of what fell due, until it is paid on account or the goods are given back', async () => {
    await owner.post('shareHolder/save', [{ contact: silent, sharePercent: 100 }]);
    const sale = await sell(ali);
    const terms = { date: on('05-01'), loan: 5000, installmentCount: 1, installmentAmount: 5000 };
    // Ties the new sale to an installment on 11-01, so that giving back the goods can be seen to
    // end the reminder.
    const lent = { ...terms, contact: ali, invoices: [sale], items: [{ date: on('11-01') }] };
    await owner.post('installment/setInProgress', await owner.post('installment/save', lent));
    // Closes the year without a document for the contacts' balances, and returns the key under
    // which the next year is opened.
    const { key } = await owner.post('closeFinancialYear/close', closingBody({ createContactBalanceDocument: false }));
    const next = owner.inYear(key);
    const count = (due = '06-10') => next.post('sms/recipientsCount', body(To.InvoiceDueDate, { dateTime1: on(due) }));
    // Asked in the new year about a due date in the closed one. Ali's sale of 06-10 is still
    // unpaid there.
    expect(await count()).toBe(1);
    const borrowers = () => next.post('sms/recipientsCount', body(To.InstallmentDate, { dateTime1: on('11-01') }));
    expect(await borrowers()).toBe(1);
    // The return is recorded on the sale, yet the installment that was agreed for it must stop
    // counting too.
    await owner.post('sales/changeReturnStatus', { idList: [sale.id], returned: true });
    expect(await borrowers()).toBe(0);
    // Read after the return, so it is what Ali really still owes and the last payment can clear it
    // exactly.
    const { balance } = await next.get(`contact/get/${ali.id}`);
    const bank = await next.post('bank/save', { name: 'Till', currency: 'IRR' });
    const more = { dateTime: '2027-04-01T00:00:00' };
    const pay = (sum: number) => next.post('receipt/save', receiptBody('receipt', ali, sum, [byBank(bank, sum)], more));
    await pay(5000);
    // The closed year may still be open on the screen.
    const debtors = () => owner.post('sms/recipientsCount', body(To.Debtors));
    // The 5,000 cover the sale due on 06-10 but not the one of 06-20, so Ali remains a debtor. The
    // payment was booked in the new year, and the closed year must take it into account.
    expect([await count(), await count('06-20'), await debtors()]).toEqual([0, 1, 1]);
    await pay(balance - 5000);
    expect([await count('06-20'), await debtors()]).toEqual([0, 0]);
  });
});
