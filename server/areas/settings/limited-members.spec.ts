/*
 * Checks, through requests to a test server, what members with narrowed rights can see, sell and
 * pass on by links. Before each test the owner fills a new server with two contacts in different
 * categories, two projects and a service, which the tests share through the variables below. The
 * owner then books something outside a member's limits, and the member's own client, or a stranger
 * holding a link, asks about it. What comes back shows whether the hidden documents are counted,
 * named or kept back.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import { AccessLimitationType as Limit, CategoryType } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { type TestClient, type TestServer, testServer } from '../../testing';
import { invoiceBody, invoiceLine } from '../invoices/testing';
import { byCheck, day, receiptBody, refusal } from '../treasury/testing';

let server: TestServer;
let owner: TestClient;
/** Ali belongs to the category Retail, Sara to Wholesale. */
let ali: any, sara: any;
/**
 * Members made by inTehran are limited to the first; what is booked in the second is hidden from
 * them.
 */
let tehran: any, shiraz: any;
let service: any;

// Contacts and service need the listed categories first. The answers to the saves are kept whole,
// since later requests send them back as they are and one test reads the path of a contact's
// category.
beforeEach(async () => {
  server = await testServer();
  owner = server.owner;
  const [people] = await owner.get(`category/list/${CategoryType.Contact}`);
  const [services] = await owner.get(`category/list/${CategoryType.Service}`);
  const contactIn = async (name: string, displayName: string) => {
    const category = await owner.post(`category/save/${CategoryType.Contact}`, { name, parentId: people.id });
    return owner.post('contact/save', { displayName, category, mobile: '09120000000' });
  };
  ali = await contactIn('Retail', 'Ali');
  sara = await contactIn('Wholesale', 'Sara');
  tehran = await owner.post('project/save', { title: 'Tehran' });
  shiraz = await owner.post('project/save', { title: 'Shiraz' });
  service = await owner.post('product/save', { name: 'Repair', category: services, productType: 2 });
});
afterEach(() => server.close());

/**
 * Joins both project rights to those asked for, and names the one open project by its title, not
 * its id.
 */
function inTehran(...rights: Permission[]): TestClient {
  const member = server.member(...rights, Permission.Project_Limit, Permission.Project_Documents_Limit);
  server.limit(member, { [Limit.Project]: ['Tehran'] });
  return member;
}

/**
 * The single line has a quantity of 1, so the price is the whole sum of the invoice, and the
 * amounts in the tests can be added up directly.
 */
const sale = (contact: any, price: number, project: any, more = {}) =>
  invoiceBody(contact, [invoiceLine(service, 1, price)], { project, ...more });
/**
 * Sells as the owner, so that no member's limit stands in the way.
 */
const sell = (contact: any, price: number, project: any = null) =>
  owner.post('sales/saveApproved', sale(contact, price, project));

describe('a member limited to a project', () => {
  const { SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price } = Permission;

  // Of a credit of 1000, the 900 sold in Shiraz leave 100. If only Tehran counted for her, the
  // sale of 500 would pass.
  it('sells no further than the credit that all projects leave', async () => {
    await owner.post('contact/save', { id: ali.id, contactCredit: 1000 });
    await owner.post('setting/updateInvoiceSetting', { allowSaveWhenNoCredit: false });
    await sell(ali, 900, shiraz);
    const seller = inTehran(SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price);
    const sold = (price: number) => refusal(seller, 'sales/saveApproved', sale(ali, price, tehran));
    expect(await sold(500)).toBe('400 Contact-Credit-Is-Not-Enough');
    // This brings the debt to exactly 1000: the limit itself may be reached.
    expect(await sold(100)).toMatch(/^200/);
    await owner.post('setting/updateInvoiceSetting', { allowSaveWhenNoCredit: true });
    // She can't work it out herself.
    const told = async (client: TestClient) =>
      (await client.post('sales/saveApproved', sale(ali, 1, tehran))).aboveCredit;
    // The seller asks first and brings the debt to 1001, so her answer carries the mark. The
    // owner's sale goes above the credit too, but his answer has no such field.
    expect([await told(seller), await told(owner)]).toEqual([true, undefined]);
  });

  // The member's screen and the customer's message differ on purpose: she sees the 5000 of her own
  // project, while the customer is told the debt of all projects.
  it('leaves it to the business to tell customers what they owe', async () => {
    await sell(ali, 50_000, shiraz);
    const template = 'You owe [balance]';
    // Switched on only after the first sale, so the second is the one that sends a message, and
    // the list below holds exactly one.
    await owner.post('setting/updateSmsSetting2', { invoiceTemplate: template, autoSendInvoice: true });
    const seller = inTehran(SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price, Permission.Reports_21);
    const { id } = await seller.post('sales/saveApproved', sale(ali, 5000, tehran));
    expect((await seller.get(`sales/get/${id}`)).contact.balance).toBe(5000);
    // Without Reports_21 the balance is shown as 0, though this member has no project limit.
    const blind = server.member(SaleInvoice_View, SaleInvoice_Save);
    expect((await blind.get(`sales/get/${id}`)).contact.balance).toBe(0);
    for (const client of [seller, blind]) {
      // Both get the template with its placeholder unfilled, for the filled text would give away
      // the full balance.
      expect(await client.get(`sms/getInvoiceSmsText/${id}`)).toEqual({ text: template });
    }
    const messages = async (client: TestClient) => (await client.post('sms/messageList', {})).data;
    // 50,000 from Shiraz and 5,000 from Tehran. The seller, who caused the message, doesn't find
    // it in her list.
    expect(await messages(owner)).toMatchObject([{ text: 'You owe 55,000 rials Debit' }]);
    expect(await messages(seller)).toEqual([]);
  });

  // The list hides the Shiraz cheque, yet the check for a repeated number looks at all projects
  // and gives away no more than true.
  it('is warned of a cheque that came in elsewhere', async () => {
    const cheque = byCheck(100, { number: '555', payer: ali });
    await owner.post('receipt/save', receiptBody('receipt', ali, 100, [cheque], { project: shiraz }));
    const clerk = inTehran(Permission.ReceivedCheck_View);
    expect(await clerk.get('receivedCheck/list2')).toEqual([]);
    expect(await clerk.post('receivedCheck/duplicateNumber', { number: '555' })).toBe(true);
  });

  it('opens no statements to outsiders, nor does who has left', async () => {
    const { Contact_Card_Link, Reports_22, Project_Documents_Limit } = Permission;
    const clerk = server.member(Contact_Card_Link, Reports_22);
    const linkOf = async (maker: TestClient): Promise<string> =>
      (await maker.post('contact/getContactCardKey', { contactId: sara.id, days: 3650, showOtherAccounts: false })).key;
    // Reads as somebody who isn't signed in and returns the bare status, so that a refusal can be
    // compared instead of thrown.
    const read = async (key: string) => (await server.stranger.send('GET', `public/contact/${key}`)).statusCode;
    const [own, his] = [await linkOf(owner), await linkOf(clerk)];
    expect([await read(own), await read(his)]).toEqual([200, 200]);

    // Writes the clerk's rights straight into the membership. The link he made earlier stays the
    // same, so a changed answer comes from his rights at the time of reading.
    const hold = (...rights: Permission[]) =>
      server.services.accounts.run(
        'UPDATE membership SET permissions = ? WHERE userId = ?',
        JSON.stringify(rights),
        clerk.userId,
      );
    // Nobody reads by a link what is closed to him otherwise.
    for (const rights of [[Contact_Card_Link], [Contact_Card_Link, Reports_22, Project_Documents_Limit]]) {
      // The first set lacks Reports_22; the second has it, but adds a project limit. Either is
      // enough to close his old link and to stop him from making a new one.
      hold(...rights);
      expect(await read(his)).toBe(404);
      await expect(linkOf(clerk)).rejects.toThrow('401');
    }
    await owner.post('setting/updateSmsSetting2', { invoiceTemplate: '[statement link]' });
    const { id } = await sell(sara, 100, tehran);
    const seller = inTehran(SaleInvoice_View, Contact_Card_Link);
    // The seller may make links but is limited to a project, so the placeholder stays in place of
    // an address.
    expect(await seller.get(`sms/getInvoiceSmsText/${id}`)).toEqual({ text: '[statement link]' });

    hold(Contact_Card_Link, Reports_22);
    // The same link opens again once the rights are back: the refusals above didn't use it up.
    expect(await read(his)).toBe(200);
    server.services.accounts.run('DELETE FROM membership WHERE userId = ?', clerk.userId);
    // A link lives no longer than its maker's membership, while the owner's link to the same
    // contact still opens.
    expect([await read(own), await read(his)]).toEqual([200, 404]);
  });
});

// The owner approves what the salesman drafted, and the draft is set to be deleted then. The
// approved invoice must still count as the salesman's own, or it would vanish from his list.
it('a salesman who sees his own sales keeps the draft that somebody else approves', async () => {
  await owner.post('setting/updateInvoiceSetting', {
    separateDraftInvoices: true,
    deleteDraftInvoiceAfterApprove: true,
  });
  const { SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price, SaleInvoice_Limit } = Permission;
  const salesman = server.member(SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price, SaleInvoice_Limit);
  const draft = await salesman.post('sales/saveDraft', sale(ali, 100, null));
  const { id } = await owner.post('sales/saveApproved', draft);
  expect((await salesman.post('sales/list', {})).data).toMatchObject([{ id }]);
});

// The owner's sale of 1301 and the salesman's of 100 make 1401. The totals stay true, but the
// owner's sale appears as an amount without items or a description of its own.
it('a salesman who sees his own sales shows no others by the link to a statement', async () => {
  const { SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price, SaleInvoice_Limit } = Permission;
  const links = [Permission.Contact_Card_Link, Permission.Reports_22];
  const rights = [SaleInvoice_View, SaleInvoice_Save, SaleInvoice_Change_Price, ...links];
  const salesman = server.member(...rights, SaleInvoice_Limit);
  await sell(ali, 1301);
  await salesman.post('sales/saveApproved', sale(ali, 100, null));
  const ask = { contactId: ali.id, days: 1, showOtherAccounts: false };
  const { key } = await salesman.post('contact/getContactCardKey', ask);
  // The longer form of the address must hide just as much as the plain key.
  for (const address of [key, `${key}~1`]) {
    const { card } = await server.stranger.get(`public/contact/${address}`);
    expect(card).toMatchObject({ balance: -1401, salesInvoiceCount: 2, salesInvoiceSum: 1401 });
    const told = card.transactions.map((line: any) => [line.amount, line.items.length, line.document.description]);
    // The first description means "other documents" and stands in for the hidden sale; the second
    // names the salesman's own invoice and comes with its one item.
    expect(told).toEqual([
      [1301, 0, 'اسناد دیگر'],
      [100, 1, 'فاکتور فروش 2 - Ali'],
    ]);
  }
});

describe('a member limited to a category of contacts', () => {
  it('makes no public link to an agreement that is closed to him', async () => {
    const agreement = { id: 0, date: day, loan: 3000, installmentCount: 3, contact: sara };
    const items = ['06', '07', '08'].map((month) => ({ date: `2026-${month}-01T00:00:00` }));
    const { id: agreementId } = await owner.post('installment/save', { ...agreement, items });
    // The owner's request goes through first, so a public address has already been asked for when
    // the viewer tries.
    await owner.post('installment/getPublicUrl', { agreementId });
    const viewer = server.member(Permission.Installment_View, Permission.Contact_Category_Limit);
    // Only the path of Ali's category is open to the viewer, and the agreement is with Sara. The
    // refusal is the one for an agreement that isn't found, so it doesn't tell that there is one.
    server.limit(viewer, { [Limit.Category]: [ali.category.path] });
    expect(await refusal(viewer, 'installment/getPublicUrl', { agreementId })).toBe('404 Agreement-Not-Found');
  });
});
