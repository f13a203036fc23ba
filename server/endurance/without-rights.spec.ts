/*
 * Fills a business with random work, then lets a member without rights send the calls of a
 * business or a year that ask for no right. The paths in `openToMembers` may answer with content,
 * but without the amounts that `figures` finds; the others may only refuse or answer something
 * empty. What breaks this is gathered in `told`, so that one failing run names all such answers
 * instead of stopping at the first.
 */
import { expect, it, vi } from 'vitest';
import { calls } from '../http/calls';
import { testServer } from '../testing';
import { bodyFor } from './body-for';
import { RandomWork } from './random-work';
import { sample } from './sample';
import { found, tasks } from './tasks';

/** What members without any right may ask for, and why. A new call that answers them is added here, or asks for a right. */
const openToMembers = {
  'every screen picks from the master data': [
    /^(account|category|contact|product)\/(?!getCogsResult|findBySerialNumber|getAvailable)/,
    /^(bank|cash|pettyCash|project|salesman|warehouse)\/(activeList|findByCode|get2)\b/,
    /^shareHolder\/list$/,
  ],
  'screens follow the settings, and show the business and its years': [
    /^setting\/get(?!Settings)/,
    /^financialYear\/(list|getCurrent|getDocumentsDateRange)$/,
    /^business\/(loadBusinessAndYears|loginToBusiness)$/,
    /^dashboard\/wizardData$/,
  ],
  'belongs to the member alone': [/^dashboard\/(get|save)$/, /^report\/[gs]etFavorite$/, /^setting\/[gs]etSettings$/],
  'counts, finds and prints only what the member may see': [
    /^report\/getContactBalance$/,
    /^notification\//,
    /^search\/search$/,
    /^archive\/(info|list|listAll)$/,
    /^export\/smsMessages$/,
    /^(print|export)\/invoiceProductQuantity$/,
  ],
  'holds nothing of the business': [
    /^sms\/(lines|status|updateStatus)$/,
    /^inquiry\/info$/,
    /^faraboom\/getConnectionList$/,
    /^export\/(create|read)ExcelFile$/,
  ],
  'whoever writes invoices keeps the notes that repeat': [/^setting\/setInvoiceRepeatedNoteList$/],
};
/** What such calls may not tell all the same: balances, costs, and the prices of sales. */
const figures = /"(own|others|inBooks|debit|\w*(balance|cost|amount)|last\w+price)":(?!0\b(?!\.))[-\d.]+/gi;
/**
 * The whole body has to match. `{"data":[],"totalCount":0}` passes, but
 * `{"data":[],"totalCount":3}` does not, as the count alone already tells something.
 */
const nothing = /^(null|\[\]|\{\}|false|0|""|\{"data":\[\](,"totalCount":0)?\})$/;

it('tells a member without rights nothing but what is meant for all', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const server = await testServer();
  const work = new RandomWork(server, tasks, 1);
  await found(work);
  for (let step = 0; step < 200; step++) await work.step();
  const member = server.member().inYear(work.years[0].key);
  // Every path is tried with an id out of each of these tables, since it does not say here which
  // one its parameter means. A table without rows gives 1.
  const ids = ['invoice', 'receipt', 'check', 'contact', 'warehouse', 'salary'].map(
    (table) => work.some(table)?.id ?? 1,
  );

  const open = Object.values(openToMembers).flat();
  const asked = calls.filter(({ scope, right }) => (scope === 'business' || scope === 'year') && right === null);
  const told: string[] = [];
  for (const { method, path, body, changes } of asked) {
    const isOpen = open.some((one) => one.test(path));
    // An open call that changes something is not sent, so it cannot alter the data that later
    // answers are read from.
    if (isOpen && changes) continue;
    for (const id of ids) {
      // `:business` has to go first, or the pattern after it would put the record's id in its
      // place.
      const address = path.replace(':business', member.business).replace(/:\w+/g, String(id));
      for (const sent of body ? [bodyFor(body, id), sample(work, body)] : [undefined]) {
        const answer = await member.send(method, address, sent as object);
        if (answer.statusCode !== 200) continue;
        // In an open call `"balance":0` passes while `"balance":0.5` is reported, because the zero
        // is let through only where no decimal point follows.
        const wrong = isOpen ? answer.body.match(figures)?.join() : !nothing.test(answer.body) && answer.body;
        if (wrong) told.push(`${path}: ${wrong.slice(0, 200)}`);
      }
    }
  }
  expect(told).toEqual([]);
  await server.close();
});
