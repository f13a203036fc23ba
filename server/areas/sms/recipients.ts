import { openChecks } from '../../../common/checks';
import { InvoiceStatus, InvoiceType, SmsFilterType } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { groupBy } from '../../../common/group-by';
import { calendars } from '../../../common/localization/calendar';
import { Permission } from '../../../common/permission';
import { mayTellDebts } from '../../../common/rights';
import { mobileOf } from '../../../common/sms';
import { fromWireDate, readDay, toDay } from '../../../common/wire-date';
import { notAllowed, Refusal } from '../../http/refusal';
import { contact } from '../../kinds/contact';
import { smsSetting } from '../../kinds/settings';
import { foreignTraders, inNewestYear, owedByTraders } from '../../ledger/owed';
import type { Row } from '../../records/fields';
import { allOf, type Sql } from '../../records/query';
import { type Agreement, agreement, installment, isAskedFor, isGivenBack } from '../installments/agreement';
import { type Invoice, invoice } from '../invoices/invoice';
import { invoicePlaceholders } from '../invoices/sending';
import { wholeYear } from '../reports/cards/card';
import { owingSums } from '../reports/cards/contact-balances';
import { check } from '../treasury/check';
import { businessPlaceholders, contactPlaceholders, type Placeholders, type Sender } from './placeholders';
import { checkPlaceholders, installmentPlaceholders } from './record-placeholders';

type Contact = Row<typeof contact.fields>;

/** A number, and the values for the placeholders in its message. A contact with two due invoices is two recipients. */
export interface Recipient {
  mobile: string;
  values: () => Placeholders;
}

/** The choice of recipients. Its days matter only to filters that go by a date. */
export interface Audience {
  filterType: SmsFilterType;
  dateTime1?: string | null;
  dateTime2?: string | null;
  /** "<>" stands for between the two days, both included. */
  operator?: string | null;
}

/** The filters that go by what somebody is to the business. Those further below go by what is owed. */
const roles: Partial<Record<SmsFilterType, Filter | null>> = {
  [SmsFilterType.All]: null,
  [SmsFilterType.Vendors]: ['isVendor', '=', true],
  [SmsFilterType.Customers]: ['isCustomer', '=', true],
  [SmsFilterType.Shareholders]: ['isShareHolder', '=', true],
};
const owingTypes: Partial<Record<SmsFilterType, number>> = { [SmsFilterType.Debtors]: 1, [SmsFilterType.Creditors]: 2 };

const reachable: Filter = [['active', '=', true], 'and', ['mobile', '<>', '']];

/** The condition on `t` for the contacts whom a filter finds by themselves; null for the other filters. */
function contactsBy(sender: Sender, filterType: SmsFilterType): Sql | null {
  const owingType = owingTypes[filterType];
  if (owingType) {
    if (!mayTellDebts(sender.member)) throw notAllowed();
    const now = inNewestYear({ ...sender, member: null });
    const { text, values } = owingSums(now, wholeYear(now), owingType);
    const traders = foreignTraders(sender.db);
    const owing = [...owedByTraders(now, traders)].filter(([, owed]) => (owingType === 1 ? owed > 0 : owed < 0));
    const found = {
      text: `(t.id IN (SELECT id FROM (${text})) AND t.id NOT IN (SELECT value FROM json_each(?))
        OR t.id IN (SELECT value FROM json_each(?)))`,
      values: [...values, JSON.stringify(traders), JSON.stringify(owing.map(([id]) => id))],
    };
    return allOf([contact.where(sender, reachable), found]);
  }
  return filterType in roles ? contact.where(sender, joinFilters(reachable, roles[filterType])) : null;
}

/** How many numbers a filter finds. */
export function countRecipients(sender: Sender, audience: Audience): number {
  const found = contactsBy(sender, audience.filterType);
  const mobiles = found
    ? sender.db
        .all<{ mobile: string }>(`SELECT DISTINCT mobile FROM contact t WHERE ${found.text}`, ...found.values)
        .flatMap(({ mobile }) => mobileOf(mobile) ?? [])
    : findRecipients(sender, audience).map(({ mobile }) => mobile);
  return new Set(mobiles).size;
}

/** The recipients that a filter finds among the contacts whom the sender may see and who have a mobile number. */
export function findRecipients(sender: Sender, audience: Audience): Recipient[] {
  const found = contactsBy(sender, audience.filterType);
  if (found) {
    const sql = `SELECT t.id FROM contact t WHERE ${found.text} ORDER BY t.codeFolded`;
    const ids = sender.db.all<{ id: number }>(sql, ...found.values).map(({ id }) => id);
    const rows = contact.rows(sender, ids);
    return toContacts(
      sender,
      ids.map((id) => rows.get(id)!),
    );
  }
  switch (audience.filterType) {
    case SmsFilterType.InvoiceDate:
      return buyers(sender, onDays('dateTime', audience));
    case SmsFilterType.InvoiceDueDate:
      return owingBuyers(sender, ['paid', '=', false], onDays('dueDate', audience));
    case SmsFilterType.CheckDate:
      return payers(sender, audience);
    case SmsFilterType.PaidCheckDate:
      return keeperOfChecks(sender, audience);
    case SmsFilterType.InstallmentDate:
      return borrowers(sender, audience);
    case SmsFilterType.BirthDate:
      return celebrating(sender, 'birthDate', audience);
    case SmsFilterType.WeddingDate:
      return celebrating(sender, 'weddingDate', audience);
    case SmsFilterType.MembershipDate:
      return celebrating(sender, 'membershipDate', audience);
    // With the other filters, the request itself names the recipients.
    default:
      return [];
  }
}

export const toContacts = (sender: Sender, rows: Contact[]) => addressed(sender, rows, (row) => row);

export const toBuyers = (sender: Sender, rows: Invoice[]) =>
  addressed(sender, rows, (row) => row.contact!, invoicePlaceholders);

/** The contacts of some records as recipients, each with the placeholders' values from its record. */
function addressed<R>(
  sender: Sender,
  rows: R[],
  contactOf: (row: R) => Contact,
  fieldsOf?: (sender: Sender, row: R) => Placeholders,
): Recipient[] {
  const seen = contact.seen(
    sender,
    rows.map((row) => contactOf(row).id),
  );
  return rows.flatMap((row) => {
    const person = contactOf(row);
    const mobile = seen.has(person.id) && mobileOf(person.mobile);
    const values = () => ({
      ...businessPlaceholders(sender.business),
      ...contactPlaceholders(sender, person),
      ...fieldsOf?.(sender, row),
    });
    return mobile ? { mobile, values } : [];
  });
}

/** Refuses a sender without the right to see what the message tells. */
function need({ can }: Sender, right: Permission): void {
  if (!can(right)) throw notAllowed();
}

const salesWith = (...filters: Filter[]) =>
  joinFilters(['invoiceType', '=', InvoiceType.Sales], ['status', '=', InvoiceStatus.Approved], ...filters);

function buyers(sender: Sender, ...filters: Filter[]): Recipient[] {
  need(sender, Permission.SaleInvoice_View);
  return toBuyers(sender, invoice.all(sender, salesWith(...filters)));
}

/** Nobody is asked for what the money on his account pays. */
const isOwed: Filter = ['owedPart', '>', 0];

/** The buyers who owe something of their invoices, those of earlier years too, goods that came back apart. */
function owingBuyers(sender: Sender, ...filters: Filter[]): Recipient[] {
  need(sender, Permission.SaleInvoice_View);
  const untilNow: Filter = ['year', '<=', sender.year.number];
  const open = salesWith(untilNow, ...filters, ['toPay', '>', 0], isOwed);
  return toBuyers(sender, invoice.all({ ...sender, year: null }, open));
}

function dueChecks(sender: Sender, paid: boolean, audience: Audience) {
  need(sender, paid ? Permission.PaidCheck_View : Permission.ReceivedCheck_View);
  return check.all(sender, joinFilters(['paidCheck', '=', paid], openChecks, onDays('date', audience)));
}

const payers = (sender: Sender, audience: Audience) =>
  addressed(sender, dueChecks(sender, false, audience), (row) => row.payer!, checkPlaceholders);

/** The business itself as the recipient of reminders of its own cheques, at the number in its settings. */
function keeperOfChecks(sender: Sender, audience: Audience): Recipient[] {
  const mobile = mobileOf(smsSetting.read(sender).paidCheckMobile);
  return dueChecks(sender, true, audience).flatMap((row) => {
    const values = () => ({ ...businessPlaceholders(sender.business), ...checkPlaceholders(sender, row) });
    return mobile ? { mobile, values } : [];
  });
}

function borrowers(sender: Sender, audience: Audience): Recipient[] {
  need(sender, Permission.Installment_View);
  const due = installment.all(sender, joinFilters(onDays('date', audience), isAskedFor, isOwed));
  const ids = due.map((row) => row.agreement!.id);
  const lines = agreement.linesOf(sender, 'invoices', ids) as (Agreement['invoices'][number] & { ownerId: number })[];
  const invoices = groupBy(lines, ({ ownerId }) => ownerId);
  const rows = due.filter((row) => !isGivenBack({ invoices: invoices.get(row.agreement!.id) ?? [] }));
  return addressed(sender, rows, (row) => row.agreement!.contact!, installmentPlaceholders);
}

/**
 * The contacts whose day it is, counted in the business's calendar. After a leap day, the last day of the month counts
 * in other years.
 */
function celebrating(sender: Sender, field: 'birthDate' | 'weddingDate' | 'membershipDate', audience: Audience) {
  const calendar = calendars[sender.business.calendar];
  const { operator, first, last } = daysOf(audience);
  const years = [first, last].map((day) => calendar.read(fromWireDate(day)!).year);
  const fits = (day: string) =>
    operator === '<' ? day < first : operator === '>' ? day > first : day >= first && day <= last;
  const rows = contact
    .all(sender, joinFilters(reachable, [field, '<=', last]), [{ selector: 'code' }])
    .filter((row) => {
      if (!row[field]) return false;
      const { month, day } = calendar.read(fromWireDate(row[field])!);
      return years.some((year) => {
        const [anniversary, monthEnd] = [calendar.date(year, month, day), calendar.date(year, month + 1, 0)];
        return fits(toDay(anniversary < monthEnd ? anniversary : monthEnd));
      });
    });
  return toContacts(sender, rows);
}

function daysOf({ dateTime1, dateTime2, operator }: Audience) {
  const first = readDay(dateTime1 ?? '');
  const second = operator === '<>' ? readDay(dateTime2 ?? '') : first;
  const known = (['=', '<', '>', '<>'] as const).find((one) => one === operator);
  if (!first || !second || !known) throw new Refusal('Invalid-Data');
  return { operator: known, first: first < second ? first : second, last: first < second ? second : first };
}

function onDays(field: string, audience: Audience): Filter {
  const { operator, first, last } = daysOf(audience);
  return operator === '<>' ? [[field, '>=', first], 'and', [field, '<=', last]] : [field, operator, first];
}
