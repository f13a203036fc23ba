import type { Body } from '../../../common/calls/described';
import { payable } from '../../../common/online-payment';
import { Permission } from '../../../common/permission';
import { mayLinkStatements } from '../../../common/rights';
import { yearAction, type YearContext } from '../../http/calls';
import { ownAddress } from '../../http/own-address';
import { notAllowed, refuse } from '../../http/refusal';
import { contact, mergedContacts } from '../../kinds/contact';
import { project } from '../../kinds/project';
import { takesPayments } from '../../kinds/settings';
import { owedBy } from '../../ledger/owed';
import { inClosedYear } from '../../records/define-record';
import { fieldFault } from '../../records/faults';
import { closedWages } from '../payroll/salary';
import { addLinkFrom, addPublicLink, findPublicLink, forEver, type PublicLink } from '../../store/public-links';

/** Links by which a contact sees his or her statement, or pays, without an account. */

function makeLink(
  context: YearContext,
  days: number,
  link: Pick<PublicLink, 'kind' | 'contactId'> & Partial<PublicLink>,
) {
  const { accounts, business, year, language, member } = context;
  if (link.kind === 'contactCard' && !mayLinkStatements(member)) throw notAllowed();
  contact.get(context, link.contactId);
  // Whom wages are closed to opens none by a link either.
  const showOtherAccounts = link.showOtherAccounts && !closedWages(context, link.contactId).length;
  // Without an address: the client builds it, for it knows where its pages are.
  return {
    key: addPublicLink(
      accounts,
      {
        businessKey: business.key,
        yearNumber: year.number,
        language,
        userId: member.userId,
        ...link,
        showOtherAccounts,
      },
      days,
    ),
    url: '',
  };
}

yearAction(
  'contact/getContactCardKey',
  Permission.Contact_Card_Link,
  (context, { days, ...link }) => makeLink(context, days, { kind: 'contactCard', ...link }),
  inClosedYear,
);

yearAction('receipt/getOnlinePaymentKey', Permission.Contact_Card_Link, (context, { days, ...link }) => {
  const { business, language } = context;
  refuse(!takesPayments(context, business.currency) && 'Online-Payment-Not-Offered');
  // Without an amount the payer chooses one.
  if (link.amount && link.amount < payable.min)
    throw fieldFault(language, 'Validation-Range-Min', 'Amount', payable.min);
  if (link.projectId > 0) project.get(context, link.projectId);
  // What is asked for in advance isn't owed yet, so nothing can have settled it another way.
  const owed = owedBy(context, link.contactId) >= link.amount ? link.amount : 0;
  return makeLink(context, days, { kind: 'payment', ...link, owed });
});

for (const [path, kind] of [
  ['contact/sendContactCardLinkViaEmail', 'contactCard'],
  ['receipt/sendPaymentLinkViaEmail', 'payment'],
] as const) {
  yearAction(path, Permission.Contact_Card_Link, (context, mail) => mailLink(context, kind, mail), inClosedYear);
}

/**
 * Whether the key that is kept for a record leads the contact there who has the record today. A copied business holds
 * the keys of the original, but they still open the original's records.
 */
export function isKeyOf(
  { accounts, business, db }: Pick<YearContext, 'accounts' | 'business' | 'db'>,
  key: string,
  contactId: number,
): boolean {
  const link = findPublicLink(accounts, key);
  return link?.businessKey === business.key && mergedContacts.remaining(db, link.contactId) === contactId;
}

/**
 * The key of a record's lasting link: from the one that is kept for the record, or else a new one, which is handed to
 * `keep`. Each language has its own, so that a link speaks as it did when somebody was sent it.
 */
export function lastingKey(
  context: Pick<YearContext, 'accounts' | 'business' | 'db' | 'language'>,
  kept: string | undefined,
  named: Omit<PublicLink, 'businessKey' | 'language'>,
  keep: (key: string) => void,
): string {
  const { accounts, business, language } = context;
  const link = { ...named, businessKey: business.key, language };
  if (kept && isKeyOf(context, kept, link.contactId)) {
    const known = findPublicLink(accounts, kept)!;
    return known.language === language ? kept : addLinkFrom(accounts, kept, { ...link, ...known, language });
  }
  const key = addPublicLink(accounts, link, forEver);
  keep(key);
  return key;
}

/** Only a link to our own pages is sent, with a key that this business made. */
export function mailLink(
  context: YearContext,
  kind: PublicLink['kind'],
  mail: Body<'contact/sendContactCardLinkViaEmail'>,
): void {
  const { accounts, attempts, business, outbox, user } = context;
  const key = ownAddress(context, mail.link).split('/').at(-1)!;
  const known = findPublicLink(accounts, key);
  refuse((known?.businessKey !== business.key || known.kind !== kind) && 'Invalid-Key');
  attempts.count(`links mailed by ${user.id}`, 300);
  // Plain text: nothing that was typed becomes markup, and a subject has one line.
  const subject = mail.subject.replace(/\s+/g, ' ');
  const text = `${mail.contact}\n\n${subject}\n${mail.link}\n\n${business.name}`;
  outbox.send({ kind: 'email', to: mail.email, subject, text });
}
