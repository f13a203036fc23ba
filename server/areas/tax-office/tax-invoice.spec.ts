/*
 * Drives a test server through its calls, as a client would, and follows tax records from
 * hand-over to the tax office's answer. A test usually sells, hands the sale over, sends the
 * record and inquires, then reads the last record of the invoice. Along that way a record goes
 * from NotSend to Sent and on to Completed or Error. Later tests change, return or cancel sales in
 * between, restore a backup or delete a year, and check which corrections wait and which serial
 * numbers are given. The server and its traders are made anew before each test and shared through
 * two variables.
 */
import { afterEach, beforeEach, expect, it } from 'vitest';
import { BackupType, InvoiceType, TaxInvoiceStatus } from '../../../common/enums';
import { Permission } from '../../../common/permission';
import { defaultTableSetting } from '../../../common/print/table-columns';
import { printed } from '../../print/testing';
import { updateBusiness } from '../../store/business';
import { type TestServer, testServer } from '../../testing';
import { addTraders, invoiceBody, invoiceLine } from '../invoices/testing';
import { refusal } from '../treasury/testing';
import { closingBody } from '../year-end/testing';
import { keepDeclared } from './serials';

/**
 * `Error` is the status here and hides the built-in class of that name in the whole module.
 */
const { NotSend, Sent, Error, Completed } = TaxInvoiceStatus;
let server: TestServer;
let cast: Awaited<ReturnType<typeof addTraders>>;
// The traders must exist before a test can sell to them. The memory id set here comes back at the
// start of the tax ids that the tests expect.
beforeEach(async () => {
  server = await testServer();
  cast = await addTraders(server.owner);
  updateBusiness(server.db, { economicCode: '411111111111' });
  await server.owner.post('setting/updateTaxCollectSetting', { memoryId: 'A1B2C3' });
});
afterEach(() => server.close());

const post = (call: string, body: unknown) => server.owner.post(`taxCollect/${call}`, body);
const refused = (call: string, body: unknown, client = server.owner) => refusal(client, `taxCollect/${call}`, body);
/**
 * By default an approved sale of one service at 500, which is why 500 is the total in so many
 * checks. Another call makes a draft or a bill of the same body.
 */
const sell = (call = 'sales/saveApproved') =>
  server.owner.post(call, invoiceBody(cast.customer, [invoiceLine(cast.service, 1, 500)]));
const recordsOf = (invoice: { id: number }) => server.owner.get(`taxCollect/getByInvoiceId/${invoice.id}`);
/**
 * Relies on the records coming oldest first. An invoice without records gives undefined.
 */
const latest = async (invoice: { id: number }) => (await recordsOf(invoice)).at(-1);

/**
 * The id is read back from the invoice's last record. If the hand-over adds nothing because a
 * record is waiting already, that one's id is returned.
 */
async function handOver(invoice: { id: number }): Promise<number> {
  await post('createTaxInvoices', [invoice.id]);
  return (await latest(invoice)).id;
}

it('numbers invoices in the order in which they were made', async () => {
  const [first, second] = [await sell(), await sell()];
  // The later sale is named first, so serials that followed the order of the list would fail the
  // check below.
  await post('createTaxInvoices', [second.id, first.id]);
  const serials = [await latest(first), await latest(second)].map(({ serial }) => serial);
  expect(serials[1]).toBe(serials[0] + 1);

  const gone = await sell();
  await server.owner.post('sales/delete', [gone.id]);
  // One of the two sales is deleted by now. With asksFirst the call answers with a question that
  // names it by number and buyer.
  const asked = await refused('createTaxInvoices?asksFirst=true', [gone.id, (await sell()).id]);
  expect(asked).toBe(`400 Asks-First-Deleted meanwhile: ${gone.number} - Customer.`);
});

it('knows after a restore what was sent since the backup, and gives no serial number of it again', async () => {
  const { businesses } = server.services;
  const key = server.owner.business;
  const [kept, waiting, unknown, renewed] = [await sell(), await sell(), await sell(), await sell()];
  // Both records are in the backup as waiting ones, with serials 1 and 2.
  const [id, former] = [await handOver(waiting), await handOver(renewed)];
  await businesses.backUp(key, BackupType.Manual);
  await post('delete', [former]);
  // Record 2 was deleted, so its number is free again. What is sent carries 1 for `waiting`, 2 for
  // `renewed`, 3 for `unknown` and 4 for a fifth sale, which the backup doesn't have.
  await post('send', [id, await handOver(renewed), await handOver(unknown), await handOver(await sell())]);
  await businesses.restore(key, businesses.backups(key)[0], undefined, '', keepDeclared);
  await handOver(kept);
  // Serial 4 belongs to an invoice that is missing after the restore, so keepDeclared can only
  // note it in usedTaxSerial. Counting that table too, the next number is 5; without it, 4 would
  // be given twice.
  expect((await latest(kept)).serial).toBe(5);
  for (const invoice of [waiting, unknown, renewed]) {
    // Exactly one record each: the old waiting one of `renewed` has to go when the sent one is
    // written, or the sale could be sent a second time.
    expect(await recordsOf(invoice)).toMatchObject([{ status: Sent }]);
    // The id is given twice to make a list of two. A single id can ask for a new record where
    // several ticked together are passed over, as the test of cancelled invoices shows.
    expect(await refused('createTaxInvoices', [invoice.id, invoice.id])).toMatch(/Tax-Nothing-Is-New/);
  }
});

it('sends nothing twice after a restore, and nothing with a serial number that was used since', async () => {
  const { businesses } = server.services;
  const key = server.owner.business;
  const items = [invoiceLine(cast.service, 3, 500)];
  // The sales are saved at the same time, so nothing below may depend on the order of their
  // numbers.
  const [returned, canceled, late, early] = await Promise.all(
    [1, 2, 3, 4].map(() => server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items))),
  );
  await post('send', [await handOver(returned), await handOver(canceled)]);
  await post('inquiry', [(await latest(returned)).id, (await latest(canceled)).id]);
  const takeBack = ({ id }: { id: number }) => {
    const back = invoiceBody(cast.customer, [invoiceLine(cast.service, 1, 500)], { returnOf: id });
    return server.owner.post('salesReturn/saveApproved', back);
  };
  // Both returns are made, but only the first is needed later. Each leaves a correction waiting
  // for its accepted sale.
  const [back] = [await takeBack(returned), await takeBack(canceled)];
  const waiting = [await latest(returned), await latest(canceled)];
  expect(waiting).toMatchObject([{ status: NotSend }, { status: NotSend }]);
  const lateId = await handOver(late);
  await businesses.backUp(key, BackupType.Manual);

  // The backup still has these three as waiting. Once they are deleted here, nextSerial no longer
  // counts their numbers, so the records sent below take numbers that the backup's waiting ones
  // hold as well.
  await post('delete', [waiting[0].id, waiting[1].id, lateId]);
  // `returned` is declared by the record of its return this time, not by one of its own. After the
  // restore, its old waiting correction must be found through the `sale` of that record.
  await post('send', [await handOver(back), await handOver(early)]);
  const cancellation = await handOver(canceled);
  await post('changeInvoiceSubject', { idList: [cancellation], subject: 3 });
  await post('send', [cancellation]);
  await businesses.restore(key, businesses.backups(key)[0], undefined, '', keepDeclared);

  const all = (await Promise.all([returned, canceled, back, late, early].map(recordsOf))).flat();
  // Of the three that waited in the backup, only the one for `late` may remain. For the other two
  // sales something was sent since, so sending the old corrections would tell the same change
  // twice.
  expect(all.filter(({ status }) => status === NotSend)).toMatchObject([{ invoice: { id: late.id } }]);
  // Keyed by id, so a record counts once however often it is listed. As many different serials as
  // records means that the waiting one was given a new number if its own had been used.
  const own = new Map(all.map(({ id, serial }) => [id, serial]));
  expect(new Set(own.values()).size).toBe(own.size);
});

it('gives no serial number again that the tax office has accepted, though the record was set back and deleted', async () => {
  const invoice = await sell();
  const id = await handOver(invoice);
  await post('send', [id]);
  await post('inquiry', [id]);
  const { serial } = await latest(invoice);
  await post('changeInvoiceStatus', { idList: [id], status: NotSend });
  // After this no record holds the serial any more, so only usedTaxSerial can keep nextSerial from
  // giving it again.
  await post('delete', [id]);
  await handOver(invoice);
  expect((await latest(invoice)).serial).toBeGreaterThan(serial);
});

it('takes approved sales, each once, and holds them while they have a record', async () => {
  const invoice = await sell();
  const id = await handOver(invoice);
  // A second hand-over finds the waiting record and adds no other, so the id stays the same.
  expect(await handOver(invoice)).toBe(id);
  expect(await refusal(server.owner, 'sales/delete', [invoice.id])).toBe('400 Invoice-In-Tax-Collect');
  // The record is what holds the sale. Once it is deleted, the deletion that was refused above can
  // be asked for again.
  await post('delete', [id]);
  await server.owner.post('sales/delete', [invoice.id]);
  for (const call of ['sales/saveDraft', 'bill/saveApproved']) {
    expect(await refused('createTaxInvoices', [(await sell(call)).id])).toMatch(/not an approved sale/);
  }
});

it('tells all that is missing, and accepts the record once it is mended', async () => {
  const invoice = await sell();
  const id = await handOver(invoice);
  // The code is sent as text here and as a number in the next call; setCode turns both into
  // numbers.
  await post('changeInvoiceType', { idList: [id], type: '3' });
  await post('changeInvoicePattern', { idList: [id], pattern: 4 });
  await post('send', [id]);
  const { status, errors } = await latest(invoice);
  // Two lines of errors, so the user learns of both faults at once and doesn't have to send again
  // to find the second.
  expect([status, errors.split('\n').length]).toEqual([Error, 2]);
  // The count that is shown before a year is closed. A record with errors is still unsent and
  // belongs to it, which is why it falls by one only after the next sending.
  const unsent = async () => (await server.owner.get('closeFinancialYear/getResult')).unsentTaxInvoices;
  const before = await unsent();

  await post('setAdditionalData', { id, data: { crn: '77' } });
  // Leaves out crn, which has to remain '77'. The serial in the data is no additional field and
  // mustn't change the record's number.
  await post('setAdditionalData', { id, data: { terminalNumber: '1', trackingNumber: '2', serial: 5 } });
  // In hexadecimal this number is 174876E7FF, which is how it appears in the tax id below.
  await post('changeSerial', { id, serial: 99_999_999_999 });
  await post('changeSettlementMethod', { idList: [id], method: 2 });
  await post('send', [id]);
  expect(await latest(invoice)).toMatchObject({
    status: Sent,
    errors: '',
    settlementMethod: 2,
    additionalData: { crn: '77' },
  });
  expect(await unsent()).toBe(before - 1);
  await post('inquiry', [id]);
  const accepted = await latest(invoice);
  // The memory id, five characters, the serial as ten hexadecimal digits, and one more digit at
  // the end.
  expect(accepted).toMatchObject({ status: Completed, taxId: expect.stringMatching(/^A1B2C3.{5}174876E7FF\d$/) });
  expect(await server.owner.get(`sales/get/${invoice.id}`)).toMatchObject({
    taxId: accepted.taxId,
    taxDate: accepted.sendDateTime,
  });

  // Once more, it passes as a correction only.
  const second = await handOver(invoice);
  // The commas keep the order: first send, then inquire, and the record is read only after both.
  const outcome = async () => (await post('send', [second]), await post('inquiry', [second]), latest(invoice));
  await post('changeInvoiceSubject', { idList: [second], subject: 1 });
  // The first record was moved to the highest serial, so counting on from it isn't possible.
  // nextSerial then looks for the lowest free number, and 1 is free because that record gave it
  // up.
  expect(await outcome()).toMatchObject({ status: Error, serial: 1 });
  await post('changeInvoiceSubject', { idList: [second], subject: 2 });
  expect(await outcome()).toMatchObject({ status: Completed, referenceInvoiceTaxId: accepted.taxId });

  // Ticked among others, it needs no correction: nothing of it has changed.
  const other = await sell();
  await post('createTaxInvoices', [invoice.id, other.id]);
  // The accepted sale keeps its two records, and only the new one gets a first record.
  expect([await recordsOf(invoice), await recordsOf(other)].map(({ length }) => length)).toEqual([2, 1]);
  await post('send', [(await latest(other)).id]);
  expect(await refused('createTaxInvoices', [invoice.id, other.id])).toBe('400 Tax-Nothing-Is-New');
});

it('names a buyer whose code came after the hand-over, unless somebody has chosen otherwise', async () => {
  const [invoice, other] = [await sell(), await sell()];
  const idList = [await handOver(invoice), await handOver(other)];
  // A record for this buyer without a code has type 2 already. Setting the same value by hand
  // still counts as a choice, so sending leaves it at 2 while the other one becomes 1.
  await post('changeInvoiceType', { idList: idList.slice(1), type: 2 });
  await server.owner.post('contact/save', { ...cast.customer, nationalCode: '0499370899' });
  await post('send', idList);
  expect([await latest(invoice), await latest(other)]).toMatchObject([{ type: 1 }, { type: 2 }]);
});

it('tells the answer to what was sent, whatever has changed since', async () => {
  const buyer = { ...cast.customer, nationalCode: '0499370899' };
  await server.owner.post('contact/save', buyer);
  const invoice = await sell();
  const id = await handOver(invoice);
  await post('send', [id]);
  await server.owner.post('contact/save', { ...buyer, nationalCode: '', stateMark: undefined });
  // Together with the calls around it, this changes the buyer's code, the date and the memory id
  // after sending. Had the inquiry worked from present data, the tax id and the buyer below would
  // both be different.
  await server.owner.post('sales/saveApproved', { ...invoice, dateTime: '2026-04-02T00:00:00', stateMark: undefined });
  await server.owner.post('setting/updateTaxCollectSetting', { memoryId: 'FFFFFF' });
  await post('inquiry', [id]);
  // The tax id holds the day as days since 1970 in hexadecimal, so day 20545 becomes 5041. The 0
  // before it in the check fills it up to five characters.
  const day = (Date.parse(invoice.dateTime.slice(0, 10)) / 86_400_000).toString(16).toUpperCase();
  // The contact has lost this code by now, so the filter finds the record only if it searches what
  // was declared.
  const filter = ['invoice.contact.nationalCode', '=', buyer.nationalCode];
  expect((await post('list', { filter })).data).toMatchObject([
    {
      status: Completed,
      taxId: expect.stringContaining(`A1B2C30${day}`),
      invoice: { contact: { nationalCode: buyer.nationalCode } },
    },
  ]);
});

it('prepares a correction when what the tax office was told is changed', async () => {
  const change = async (invoice: object, more: object) =>
    server.owner.post('sales/saveApproved', { ...invoice, ...more });
  const items = [invoiceLine(cast.service, 1, 900)];
  const correction = { subject: 2, status: NotSend };
  const [invoice, turnedDown] = [await sell(), await sell()];
  const idList = [await handOver(invoice), await handOver(turnedDown)];
  await post('send', idList);
  // A note isn't among the things the tax office was told, so no correction is prepared.
  expect(await change(invoice, { note: 'Thanks' })).toMatchObject({ waitingCorrections: 0 });
  for (const one of [invoice, turnedDown]) {
    // `invoice` is still the answer to the first save, though the note has changed the sale since,
    // so its stateMark is left out here.
    expect(await change(one, { items, stateMark: undefined })).toMatchObject({ waitingCorrections: 1 });
  }
  // The first record hasn't been accepted yet, so there is no tax id that the correction could
  // name.
  expect(await latest(invoice)).toMatchObject({ ...correction, referenceInvoiceTaxId: '' });
  // Each record shows what the tax office was told by it.
  const totals = (await recordsOf(invoice)).map((one: any) => one.invoice.totalAmount);
  expect(totals).toEqual([500, 900]);
  const found = async (totalAmount: number) =>
    (await post('list', { filter: ['invoice.totalAmount', '=', totalAmount] })).data.length;
  // Two sales with two records each: the sent ones are found under 500 and the waiting ones under
  // 900. The filter thus goes by what each record declares, not by the present sale.
  expect([await found(500), await found(900)]).toEqual([2, 2]);
  const sort = [{ selector: 'invoice.totalAmount' }, { selector: 'invoice.dateTime' }];
  const sorted = (await post('list', { filter: ['invoice.contactTitle', 'startswith', 'cust'], sort })).data;
  expect(sorted.map((one: any) => one.invoice.totalAmount)).toEqual([500, 500, 900, 900]);

  // The verdict may come after the change, which is no reason to be asked. An invoice that was turned down is sent anew, with
  // its present figures.
  server.db.run('UPDATE taxInvoice SET type = 1 WHERE id = ?', idList[1]);
  await post('inquiry?lastEntry=1', idList);
  const [first, second] = await recordsOf(invoice);
  // Accepting the first record fills in the reference of the correction that was already waiting.
  expect([first.status, second]).toMatchObject([Completed, { ...correction, referenceInvoiceTaxId: first.taxId }]);
  // The correction of the refused sale is gone, since there is nothing accepted for it to correct.
  // The record with the error remains and takes the new figures when it is sent again.
  expect(await recordsOf(turnedDown)).toMatchObject([{ status: Error }]);
  await post('send', [second.id]);
  await post('inquiry', [second.id]);
  expect(await latest(invoice)).toMatchObject({ status: Completed });
});

it('takes a correction back once nothing is left to correct, but none that somebody wants', async () => {
  const sale = await sell();
  const first = await handOver(sale);
  await post('send', [first]);
  await post('inquiry', [first]);
  const change = (unitPrice: number, more = {}) => {
    const items = [invoiceLine(cast.service, 1, unitPrice)];
    return server.owner.post('sales/saveApproved', { ...sale, items, ...more, stateMark: undefined });
  };
  // The accepted record isn't counted, so this is the number of corrections.
  const waiting = async () => (await recordsOf(sale)).length - 1;
  const items = [invoiceLine(cast.service, 1, 100)];
  const takeBack = () =>
    server.owner.post('salesReturn/saveApproved', invoiceBody(cast.customer, items, { returnOf: sale.id }));
  expect([await change(400), await waiting()]).toMatchObject([{ waitingCorrections: 1 }, 1]);
  // The tax office has 500 and the sale says 400. Deleting the correction would leave that
  // difference untold, so the call asks first and names the sale.
  const asked = await refused('delete?asksFirst=true', [(await latest(sale)).id]);
  expect(asked).toMatch(new RegExp(`^400 Asks-First-.*${sale.number}`));
  // Back at 500, the sale agrees with what was declared, and the correction goes by itself.
  expect([await change(500), await waiting()]).toMatchObject([{ waitingCorrections: 0 }, 0]);
  const back = await takeBack();
  expect(await waiting()).toBe(1);
  expect(await server.owner.post('salesReturn/delete', [back.id])).toEqual({ waitingCorrections: 0 });
  // The amounts are the declared ones; the new date alone is enough for a correction.
  await change(500, { dateTime: '2026-05-02T00:00:00' });
  expect(await waiting()).toBe(1);
  // Spreading `sale` brings back its first date along with the price, so nothing differs any more.
  await change(500);
  // This correction was asked for by hand. It must outlast the change to 400 and back to 500,
  // which took away the earlier one that had come by itself.
  await handOver(sale);
  await change(400);
  await change(500);
  expect(await waiting()).toBe(1);
});

it('passes over what stands at the tax office as it is, in another currency and with returned goods too', async () => {
  const { customer, goods } = cast;
  updateBusiness(server.db, { supportMultiCurrency: true, otherCurrencies: 'USD' });
  const save = (call: string, quantity: number, more: object) =>
    server.owner.post(`${call}/saveApproved`, invoiceBody(customer, [invoiceLine(goods, quantity, 5)], more));
  const dollars = { currency: 'USD', currencyRate: 500_000 };
  const [whole, part] = [await save('sales', 2, dollars), await save('sales', 2, dollars)];
  // Sends first and inquires afterwards; the value of the expression is the promise of the second
  // call.
  const accept = async (idList: number[]) => (await post('send', idList), post('inquiry', idList));
  await accept([await handOver(whole), await handOver(part)]);
  const back = await save('salesReturn', 1, { ...dollars, returnOf: part.id });
  await accept([(await latest(part)).id]);
  expect(await latest(part)).toMatchObject({ subject: 2, status: Completed });
  // `part` was sold as 2 and has 1 left, which its accepted correction has told. Comparing it with
  // the sale as it was made would wrongly find something new.
  expect(await refused('createTaxInvoices', [whole.id, part.id])).toBe('400 Tax-Nothing-Is-New');
  // Naming the return instead of its sale leads to the same result.
  expect(await refused('createTaxInvoices', [back.id, whole.id])).toBe('400 Tax-Nothing-Is-New');
  const items = [invoiceLine(goods, 2, 5)];
  // The sale is still 10 dollars. The rate alone has changed, and that calls for a correction.
  await server.owner.post('sales/saveApproved', { ...whole, items, currencyRate: 600_000, stateMark: undefined });
  expect(await latest(whole)).toMatchObject({ subject: 2, status: NotSend });
});

it('tells nothing more of a sale before the result of what was told last', async () => {
  const [cancelled, corrected] = [await sell(), await sell()];
  for (const sale of [cancelled, corrected]) await post('send', [await handOver(sale)]);
  await post('inquiry', [(await latest(cancelled)).id, (await latest(corrected)).id]);
  const change = (sale: object, unitPrice: number) => {
    const items = [invoiceLine(cast.service, 1, unitPrice)];
    return server.owner.post('sales/saveApproved', { ...sale, items, stateMark: undefined });
  };
  const send = async (sale: { id: number }) => (await post('send', [(await latest(sale)).id]), latest(sale));

  // A sale that is being cancelled has nothing to correct. Handed over meanwhile, it waits.
  const id = await handOver(cancelled);
  await post('changeInvoiceSubject', { idList: [id], subject: 3 });
  await send(cancelled);
  // The cancellation is sent but not answered. A changed price mustn't prepare a correction of
  // something that may be gone soon.
  expect(await change(cancelled, 400)).toMatchObject({ waitingCorrections: 0 });
  const anew = await handOver(cancelled);
  expect(await send(cancelled)).toMatchObject({ status: Error, errors: expect.stringContaining('هنوز') });
  await post('inquiry', [id]);
  // The waiting record keeps its id. With the cancellation accepted, the tax office has nothing of
  // the sale any more, so the record is a first declaration with subject 1 and can be sent.
  expect(await latest(cancelled)).toMatchObject({ id: anew, subject: 1 });
  expect(await send(cancelled)).toMatchObject({ status: Sent });

  // A second correction names the first, so that has to be accepted.
  await change(corrected, 400);
  const first = await send(corrected);
  await change(corrected, 300);
  // The first correction has been sent without an answer yet, so the second has no accepted tax id
  // to name and is held back with an error.
  expect(await send(corrected)).toMatchObject({ status: Error });
  await post('inquiry', [first.id]);
  // Looked up by id, because the last record of the sale is the second correction by now.
  const { taxId: referenceInvoiceTaxId } = (await recordsOf(corrected)).find((one: any) => one.id === first.id);
  expect(await send(corrected)).toMatchObject({ status: Sent, referenceInvoiceTaxId });
});

it('has nothing to declare of a cancelled sale of which all came back', async () => {
  const items = [invoiceLine(cast.goods, 5, 1200)];
  const sale = await server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items));
  const accept = async () => {
    const idList = [(await latest(sale)).id];
    await post('send', idList);
    await post('inquiry', idList);
  };
  await handOver(sale);
  await accept();
  await server.owner.post('salesReturn/saveApproved', invoiceBody(cast.customer, items, { returnOf: sale.id }));
  await accept();
  // All 5 came back, so the record that the return prepared is a cancellation, not a correction
  // down to zero.
  expect(await latest(sale)).toMatchObject({ subject: 3, status: Completed });
  // Among others the sale is passed over and keeps its two records; alone, as below, it is refused
  // with the reason.
  await post('createTaxInvoices', [sale.id, (await sell()).id]);
  expect(await recordsOf(sale)).toHaveLength(2);
  expect(await refused('createTaxInvoices', [sale.id])).toMatch(/^400 Nothing is left of sale/);
});

it('declares what is left of a sale when goods come back', async () => {
  const { customer, goods } = cast;
  const boxes = (quantity: number) => [invoiceLine(goods, quantity, 1200, { tax: quantity * 120 })];
  const sale = await server.owner.post('sales/saveApproved', invoiceBody(customer, boxes(5)));
  const takeBack = (items: object[]) =>
    server.owner.post('salesReturn/saveApproved', invoiceBody(customer, items, { returnOf: sale.id }));
  const outcome = async (id: number) => (await post('send', [id]), post('inquiry', [id]));
  const told = async (invoice: { id: number }) => {
    const { subject, status, invoice: declared } = await latest(invoice);
    return [subject, status, declared.totalAmount, declared.tax];
  };

  // The return waits for its sale, which is declared as it was made.
  const inPieces = await takeBack([invoiceLine(goods, 24, 100, { unit: 'piece', tax: 240 })]);
  const returnId = await handOver(inPieces);
  await post('send', [returnId]);
  // The record of a return declares what is left of the sale, 6600 less 2640, which is 3960 with
  // 360 of tax. It can't be sent yet, for the tax office doesn't know the sale it would correct.
  expect(await told(inPieces)).toEqual([2, Error, 3960, 360]);
  const saleId = await handOver(sale);
  // The first declaration has the full 5 boxes, although 2 are back already. The return's own
  // record tells the rest.
  expect(await told(sale)).toEqual([1, NotSend, 6600, 600]);
  await outcome(saleId);
  expect(await refusal(server.owner, 'sales/delete', [sale.id])).toBe('400 Invoice-Was-Sent-To-Tax-Office');
  const { taxId: referenceInvoiceTaxId } = await latest(sale);
  // The answer for the sale also reaches the waiting record of its return, which can now name the
  // tax id.
  expect(await latest(inPieces)).toMatchObject({ referenceInvoiceTaxId });
  expect((await post('list', { filter: ['invoice.totalAmount', '=', 3960] })).data).toHaveLength(1);

  // One that waits is enough for the sale and all its returns.
  const rest = await takeBack(boxes(3));
  await post('createTaxInvoices', [sale.id, rest.id]);
  // The return's waiting record speaks for the sale as a whole, so neither the sale nor the second
  // return gets another.
  expect([await recordsOf(sale), await recordsOf(rest)]).toEqual([[expect.anything()], []]);
  // 2 and 3 boxes make all 5, so the waiting record has turned into a cancellation with nothing to
  // pay. With 1 box in the second return, 2 are left and it becomes a correction again.
  expect(await told(inPieces)).toEqual([3, Error, 0, 0]);
  await server.owner.post('salesReturn/saveApproved', { ...rest, items: boxes(1), stateMark: undefined });
  await outcome(returnId);

  // What was sent stays as it was. Without the other return, more is left than the tax office was told.
  expect(await server.owner.post('salesReturn/delete', [rest.id])).toEqual({ waitingCorrections: 1 });
  // The accepted record stays at the 2 boxes it declared, 2640. The sale has 3 boxes left now, so
  // its own new record declares 3960.
  expect(await told(inPieces)).toEqual([2, Completed, 2640, 240]);
  expect(await told(sale)).toEqual([2, NotSend, 3960, 360]);

  // Once nothing was left, the sale is new to the tax office. Older records of returns don't name it.
  server.db.run('UPDATE taxInvoice SET sale = NULL WHERE id = ?', returnId);
  const whole = await takeBack(boxes(3));
  // The tax id to name is that of the last accepted record, although that belongs to a return and
  // no longer carries the sale's id.
  expect((await latest(sale)).referenceInvoiceTaxId).toBe((await latest(inPieces)).taxId);
  await outcome((await latest(sale)).id);
  expect(await told(sale)).toEqual([3, Completed, 0, 0]);
  expect(await server.owner.get(`sales/get/${sale.id}`)).toMatchObject({ taxId: '' });
  await server.owner.post('salesReturn/saveApproved', { ...whole, items: boxes(2) });
  // Two returns of 2 leave 1 of the 5 boxes, so 1320 with tax. After the accepted cancellation
  // this is a first declaration, not a correction.
  expect(await told(sale)).toEqual([1, NotSend, 1320, 120]);
});

it('never declares a return as one more sale, and cancels what was declared so', async () => {
  const { customer, goods } = cast;
  const save = (call: string, quantity: number, more = {}) =>
    server.owner.post(call, invoiceBody(customer, [invoiceLine(goods, quantity, 1200)], more));
  const accept = async (id: number) => (await post('send', [id]), post('inquiry', [id]));
  const told = async (invoice: { id: number }) => {
    const { subject, status, invoice: declared } = await latest(invoice);
    return [subject, status, declared.totalAmount];
  };
  const sale = await save('sales/saveApproved', 5);
  await accept(await handOver(sale));
  const back = await save('salesReturn/saveApproved', 2);
  expect(back.waitingCorrections).toBe(0);
  // This return names no sale, so there is nothing that it could correct, and it is refused with a
  // hint on how to name one.
  expect(await refused('createTaxInvoices', [back.id])).toMatch(/Write the sale’s number under “Reference”/);

  // Once it names its sale, that is corrected, and a draft changes nothing.
  const { taxId } = await latest(sale);
  expect(await server.owner.post('salesReturn/saveApproved', { ...back, reference: sale.number })).toMatchObject({
    waitingCorrections: 1,
  });
  // 3 of 5 are left at 1200 each.
  expect(await told(sale)).toEqual([2, NotSend, 3600]);
  await accept((await latest(sale)).id);
  expect(await save('salesReturn/saveDraft', 1, { returnOf: sale.id })).toMatchObject({ waitingCorrections: 0 });

  const id = await handOver(back);
  await post('changeInvoiceSubject', { idList: [id], subject: 1 });
  await post('send', [id]);
  // Subject 1 would make the return one more sale, so sending stops with an error that names the
  // right subject.
  expect(await latest(back)).toMatchObject({ status: Error, errors: expect.stringContaining('«اصلاحی»') });
  // Older versions have sent such returns as sales.
  await post('changeInvoiceStatus', { idList: [id], status: Sent });
  await post('inquiry', [id]);
  // The answer shows that the return was accepted as a sale. That has to be undone, so a
  // cancellation is prepared at once, beside the accepted record.
  expect(await told(back)).toEqual([3, NotSend, 0]);
  const extra = (await recordsOf(back))[0];
  expect(extra).toMatchObject({ status: Completed, subject: 1 });
  expect((await latest(back)).referenceInvoiceTaxId).toBe(extra.taxId);
  await accept((await latest(back)).id);
  await handOver(back);
  // With the extra sale cancelled, the return's next record speaks of the real sale again, with
  // its 3600.
  expect(await told(back)).toEqual([2, NotSend, 3600]);
  // `taxId` is from the sale's first declaration. A correction was accepted since, so the next one
  // mustn't refer to that first one.
  expect((await latest(back)).referenceInvoiceTaxId).not.toBe(taxId);
});

it('corrects the sale to which a return was moved', async () => {
  const save = (call: string, quantity: number, more = {}) =>
    server.owner.post(call, invoiceBody(cast.customer, [invoiceLine(cast.service, quantity, 100)], more));
  const sales = [await save('sales/saveApproved', 9), await save('sales/saveApproved', 6)];
  for (const sale of sales) {
    await post('send', [await handOver(sale)]);
    await post('inquiry', [(await latest(sale)).id]);
  }
  const back = await save('salesReturn/saveApproved', 1, { returnOf: sales[0].id });
  // Takes away the correction that came by itself, so that the return can have a record of its
  // own.
  await post('delete', [(await latest(sales[0])).id]);
  const id = await handOver(back);
  await post('changeInvoiceSubject', { idList: [id], subject: 3 });
  await server.owner.post('salesReturn/saveApproved', { ...back, reference: sales[1].number, stateMark: undefined });
  const { taxId: referenceInvoiceTaxId } = (await recordsOf(sales[1]))[0];
  // The record follows the return to its new sale: 600 less 100 makes 500. The cancellation chosen
  // for the former sale doesn't fit this one and becomes a correction.
  expect(await latest(back)).toMatchObject({ subject: 2, referenceInvoiceTaxId, invoice: { totalAmount: 500 } });
});

it('takes off a sale what came back before it was declared', async () => {
  const sale = await server.owner.post(
    'sales/saveApproved',
    invoiceBody(cast.customer, [invoiceLine(cast.goods, 5, 1200)]),
  );
  const items = [invoiceLine(cast.goods, 2, 1200)];
  await server.owner.post('salesReturn/saveApproved', invoiceBody(cast.customer, items, { returnOf: sale.id }));
  await post('send', [await handOver(sale)]);
  // Two records, though only the sale was handed over: the full 6000, and a correction to the 3
  // that are left.
  const totals = (await recordsOf(sale)).map((one: any) => [one.subject, one.invoice.totalAmount]);
  expect(totals).toEqual([
    [1, 6000],
    [2, 3600],
  ]);
});

it('keeps what the tax office was told in a year that is deleted', async () => {
  const items = (quantity: number) => [invoiceLine(cast.service, quantity, 1200)];
  const sale = await server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items(5)));
  await post('send', [await handOver(sale)]);
  await post('inquiry', [(await latest(sale)).id]);
  const known = await server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items(5)));
  await post('send', [await handOver(known)]);
  await post('inquiry', [(await latest(known)).id]);
  const corrected = await server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items(5)));
  await post('send', [await handOver(corrected)]);
  // This sale was sent without an inquiry. Its correction, 4 at 1200, stays waiting in the former
  // year.
  await server.owner.post('salesReturn/saveApproved', invoiceBody(cast.customer, items(1), { returnOf: corrected.id }));
  const underway = await server.owner.post('sales/saveApproved', invoiceBody(cast.customer, items(5)));
  await post('send', [await handOver(underway)]);
  await post('inquiry', [(await latest(underway)).id]);
  // From here on `next` works in the new year, while `post` and `recordsOf` still speak from the
  // former one.
  const next = server.owner.inYear((await server.owner.post('closeFinancialYear/close', closingBody())).key);
  const dateTime = '2027-04-01T00:00:00';
  const waiting = async () => (await next.post('taxCollect/list', { filter: ['status', '=', NotSend] })).data;
  const waitingIds = async () => (await waiting()).map((one: any) => one.id);
  // Sends all that waits in the new year, not just what it was asked to declare, so nothing else
  // may be waiting there when it is called.
  const declare = async (id: number, change = async (_idList: number[]) => {}) => {
    await next.post('taxCollect/createTaxInvoices', [id]);
    const idList = await waitingIds();
    await change(idList);
    await next.post('taxCollect/send', idList);
    await next.post('taxCollect/inquiry', idList);
  };
  const save = (call: string, more = {}) =>
    next.post(call, invoiceBody(cast.customer, items(3), { dateTime, ...more }));
  const back = await save('salesReturn/saveApproved', { returnOf: sale.id });
  await next.post('taxCollect/delete', await waitingIds()); // So the return is declared by a record of its own.
  await declare(back.id);
  const ofYear = await save('sales/saveApproved');
  await declare(ofYear.id);
  // A sale of the year itself has to be cancelled there first, for afterwards nothing is left to cancel it with.
  expect(await refusal(next, 'financialYear/deleteYear', {})).toBe(
    `400 The tax office has sales ${ofYear.number} of this year. The year can be deleted once their cancellations are accepted.`,
  );
  // The same sale is declared once more, this time as a cancellation, which removes the reason for
  // the refusal above.
  await declare(ofYear.id, (idList) => next.post('taxCollect/changeInvoiceSubject', { idList, subject: 3 }));
  const { data } = await next.post('taxCollect/list', {});
  const serials = data.map((one: any) => one.serial);
  const { taxId } = data.find((one: any) => one.invoiceType === InvoiceType.SalesReturn);
  // A correction that was left waiting comes along once more of its sale comes back, and goes back with the year.
  await save('salesReturn/saveApproved', { returnOf: corrected.id });
  // Of 5 sold, 1 came back in the former year and 3 in this one, so 1 is left at 1200.
  expect(await waiting()).toMatchObject([{ invoice: { id: corrected.id, totalAmount: 1200 } }]);
  await save('salesReturn/saveApproved', { returnOf: known.id });
  expect(await waiting()).toHaveLength(2);

  await save('salesReturn/saveApproved', { returnOf: underway.id });
  const sent = (await waiting()).find((one: any) => one.invoice.id === underway.id);
  // Sent without an inquiry, so the year is deleted while the answer is still open.
  await next.post('taxCollect/send', [sent.id]);

  await next.post('financialYear/deleteYear');
  // The record must have outlived the year in which it was made, or its answer could no longer be
  // fetched.
  await post('inquiry', [sent.id]);
  expect(await recordsOf(underway)).toContainEqual(expect.objectContaining({ id: sent.id, status: Completed }));
  // The return is gone with its year, but the tax office was told of it. So the full 6000 has to
  // be declared again, as a correction of the return's record.
  expect(await latest(sale)).toMatchObject({
    status: NotSend,
    subject: 2,
    referenceInvoiceTaxId: taxId,
    invoice: { totalAmount: 6000 },
  });
  // The listener on yearDeleting writes the sent and accepted serials of the year into
  // usedTaxSerial, so counting goes on above them though their rows are gone.
  expect((await latest(sale)).serial).toBeGreaterThan(Math.max(...serials));
  // The return of 3 is gone, and the one of the former year still counts: 4 at 1200.
  expect(await latest(corrected)).toMatchObject({ status: NotSend, invoice: { totalAmount: 4800 } });
  // What came back in the year has never been told, so nothing of that sale is left to correct.
  expect(await recordsOf(known)).toHaveLength(1);
  const all = await Promise.all([sale, corrected, known, underway].map(recordsOf));
  // The list holds no more records than these four sales have, so none is left behind that belongs
  // to an invoice of the deleted year.
  expect((await post('list', {})).data).toHaveLength(all.flat().length);
});

it('accepts an invoice anew after its cancellation, which leaves it without a tax id', async () => {
  const invoice = await sell();
  // Takes one record all the way to its acceptance and returns its tax id beside the one that the
  // sale shows afterwards. Subject and reference are set by hand each time.
  const declare = async (subject: number, reference = '') => {
    const id = await handOver(invoice);
    await post('changeInvoiceSubject', { idList: [id], subject });
    await post('changeReference', { id, reference });
    await post('send', [id]);
    await post('inquiry', [id]);
    const { status, taxId } = await latest(invoice);
    expect(status).toBe(Completed);
    return [taxId, (await server.owner.get(`sales/get/${invoice.id}`)).taxId];
  };
  const [first, shown] = await declare(1);
  expect(shown).toBe(first);
  expect((await declare(3, first))[1]).toBe('');
  // Ticked among others, it stays cancelled.
  expect(await refused('createTaxInvoices', [invoice.id, invoice.id])).toBe('400 Tax-Nothing-Is-New');
  // Given alone, the cancelled invoice does get a new record, and the sale shows that record's tax
  // id.
  const [anew, shownAnew] = await declare(1);
  expect(shownAnew).toBe(anew);
});

it('leaves alone what the tax office has, and all that was chosen with it', async () => {
  const [waiting, there] = [await sell(), await sell()];
  const idList = [await handOver(waiting), await handOver(there)];
  // Sets the status by hand, so the record counts as being with the tax office although nothing
  // was sent.
  await post('changeInvoiceStatus', { idList: idList.slice(1), status: Sent });
  for (const [call, body] of [
    ['delete', idList],
    ['send', idList],
    ['changeInvoiceType', { idList, type: 1 }],
    ['setAdditionalData', { id: idList[1], data: {} }],
  ] as const) {
    expect(await refused(call, body)).toMatch(/is with the tax office/);
  }
  // In the lists, the waiting record comes before the one that is refused, so a command may have
  // worked on it already. The shared transaction has to undo that: it still exists, is unsent and
  // has type 2, not the 1 that was asked for.
  expect(await latest(waiting)).toMatchObject({ status: NotSend, type: 2 });
  expect(await refused('inquiry', idList.slice(0, 1))).toBe('400 Tax-Nothing-To-Inquire');
  expect(await refused('changeReference', { id: idList[0], reference: 'short' })).toMatch(/^400/);
});

it('lists and prints by the fields of the invoice, for those who write sales', async () => {
  const invoices = [await sell(), await sell()];
  await post(
    'createTaxInvoices',
    invoices.map(({ id }) => id),
  );
  const filter = [['invoice.contact.displayName', 'contains', 'cust'], 'and', ['invoice.id', '>=', invoices[0].id]];
  const loadOptions = { filter, sort: [{ selector: 'invoice.number', desc: true }], take: 1, requireTotalCount: true };
  // The page holds one record because of `take`, and the total still counts both.
  expect(await post('list', loadOptions)).toMatchObject({ totalCount: 2, data: [{ invoice: { id: invoices[1].id } }] });
  const { texts } = await printed(server.owner, 'print/taxCollect', {
    loadOptions,
    tableSetting: defaultTableSetting('taxCollect'),
  });
  // The same options with `take: 1` print both rows, so a printout isn't cut to the page on the
  // screen.
  expect(texts.flat().filter((text) => text === 'Customer')).toHaveLength(2);

  expect(await refused('list', {}, server.member(Permission.SaleInvoice_View))).toMatch(/^401/);
  const clerk = server.member(Permission.SaleInvoice_View, Permission.SaleInvoice_Save);
  // Seeing and saving sales is enough to list the records, but handing over needs a further right.
  expect(await refused('createTaxInvoices', [invoices[0].id], clerk)).toMatch(/^401/);
  // The records close with their invoices.
  for (const limit of [Permission.SaleInvoice_Limit, Permission.Contact_Category_Limit]) {
    // The right to save opens the list, yet each of the two limits hides the records along with
    // the invoices, so the answer is an empty list and not a refusal.
    const limited = server.member(Permission.SaleInvoice_Save, limit);
    expect((await limited.post('taxCollect/list', {})).data).toEqual([]);
  }
});
