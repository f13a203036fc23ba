import { UserType } from '../../../common/enums';
import { mayLinkStatements } from '../../../common/rights';
import type { Member, OpenContext, YearContext } from '../../http/calls';
import { findMember } from '../../http/context';
import { Refusal } from '../../http/refusal';
import { contact, mergedContacts } from '../../kinds/contact';
import { writeLog } from '../../store/action-log';
import type { BusinessInfo } from '../../store/book';
import { readBusiness, readYears } from '../../store/business';
import type { Database } from '../../store/database';
import { type PublicLink, findPublicLink } from '../../store/public-links';
import { translators } from '../../texts';

// What outsiders are told is built with `shown` from a list of what may be shown: a field that a record gets later
// stays inside.

export const invalidKey = () => new Refusal('Invalid-Key', 404);

export function shown<T extends object, K extends keyof T>(row: T, ...fields: K[]): Pick<T, K>;
export function shown<T extends object, K extends keyof T>(row: T | null, ...fields: K[]): Pick<T, K> | null;
export function shown(row: Record<string, unknown> | null, ...fields: string[]) {
  return row && Object.fromEntries(fields.map((field) => [field, row[field]]));
}

export const letterhead = (business: BusinessInfo) => ({
  ...shown(business, 'key', 'country', 'state', 'city', 'address', 'phone', 'fax', 'email', 'website'),
  ...shown(business, 'calendar', 'currency', 'supportMultiCurrency', 'otherCurrencies'),
  legalName: business.legalName || business.name,
});

/**
 * The books of a business for a call that nobody is signed in to, in one of its years or else the newest. No member's
 * limits narrow them: the key says what may be read.
 */
export function booksOf(context: OpenContext, businessKey: string, yearNumber?: number): YearContext {
  const db = context.businesses.open(businessKey);
  if (!db) throw invalidKey();
  return booksIn(context, db, businessKey, yearNumber);
}

/** The same in the given file, such as a backup that is about to take the business's place. */
export function booksIn(context: OpenContext, db: Database, businessKey: string, yearNumber?: number): YearContext {
  const years = readYears(db, businessKey);
  const year = years.find(({ number }) => number === (yearNumber ?? Math.max(...years.map((one) => one.number))));
  if (!year) throw invalidKey();
  const user = { id: 0, name: translators[context.language].translate('Online-Payment') };
  return {
    ...context,
    db,
    business: readBusiness(db, businessKey),
    year,
    user,
    session: { id: 0 },
    member: {
      userId: 0,
      owner: true,
      userType: UserType.Admin,
      permissions: new Set(),
      limitations: [],
      salesmanCode: '',
      loginTime: {},
    },
    can: () => true,
    log: (action, recordId, description) => writeLog(db, user, action, recordId, description),
  };
}

/**
 * What a key of this kind opens: its record and its business, in the language of the link. The link of a contact who was
 * merged is that of the remaining one.
 */
export function openLink(context: OpenContext, key: string, kind: PublicLink['kind']) {
  const stored = findPublicLink(context.accounts, key);
  if (stored?.kind !== kind) throw invalidKey();
  const books = booksOf({ ...context, language: stored.language ?? 'fa' }, stored.businessKey);
  const link = { ...stored, contactId: mergedContacts.remaining(books.db, stored.contactId) };
  if (kind === 'contactCard' && link.userId) books.member = makerOf(books, link.userId, link.contactId);
  return { link, books };
}

/**
 * The member who made a link to a statement: it shows what he or she may see today, and opens only while he or she may
 * make one. Nobody takes access along out of a business.
 */
function makerOf(books: YearContext, userId: number, contactId: number): Member {
  const member = findMember(books.accounts, userId, books.business.key);
  const mayShow = member && mayLinkStatements(member) && contact.seen({ ...books, member }, [contactId]).has(contactId);
  if (!mayShow) throw invalidKey();
  return member;
}

/** The record that a link names; refused when it was deleted. */
export function stillThere<T>(rows: Map<number, T>): T {
  const [row] = rows.values();
  if (!row) throw invalidKey();
  return row;
}

/** Refuses a link whose record got another contact after the link was sent: what it shows is now that one's. */
export function refuseOthers({ contactId }: PublicLink, row: { contact: { id: number } | null }): void {
  if (row.contact?.id !== contactId) throw invalidKey();
}
