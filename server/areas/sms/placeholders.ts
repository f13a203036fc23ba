import { fold } from '../../../common/fold';
import { currencyName } from '../../../common/localization/currency-name';
import type { Translator } from '../../../common/localization/translator';
import { Permission } from '../../../common/permission';
import { mayLinkStatements } from '../../../common/rights';
import { sms } from '../../../common/texts/sms';
import type { YearContext } from '../../http/calls';
import { type Origin, publicAddress } from '../../http/own-address';
import type { contact } from '../../kinds/contact';
import { toldBalance } from '../../ledger/owed';
import { translatorOf } from '../../print/printing';
import type { ReadScope, Row } from '../../records/fields';
import type { BusinessInfo } from '../../store/book';
import { addPublicLink } from '../../store/public-links';
import { translators } from '../../texts';

/** In whose name a message is written: a member's, in a call, or the business's own, at a set time. */
export type Sender = Pick<YearContext, 'db' | 'accounts' | 'business' | 'year' | 'language' | 'can'> &
  Pick<ReadScope, 'member'> & { request: Origin };

type Field = Extract<keyof typeof sms, `SMST_${string}`>;

/**
 * Functions that give the values for the placeholders of a text. Only those in the text are called, for a link is made
 * by the call. They are told what the text says behind the field, and answer null where the sender may not tell the value.
 */
export type Placeholders = Partial<Record<Field, (behind: string) => string | null>>;

const fields = new Map(
  Object.entries(sms).flatMap(([key, texts]) =>
    key.startsWith('SMST_') ? texts.map((text) => [text, key as Field] as const) : [],
  ),
);

const named = /\[[^[\]]+\]/g;

/**
 * The text with its fields filled in, in whichever language they are named; one without a value is left out. One that is
 * closed to the sender stays as it is written, for a gap would be a wrong message.
 */
export function fillPlaceholders(template: string, values: Placeholders, closed = (field: string) => field): string {
  return template.replace(named, (text, place: number) => {
    const field = fields.get(text);
    if (!field) return text;
    const valueOf = values[field] ?? (() => '');
    return valueOf(template.slice(place + text.length)) ?? closed(text);
  });
}

/** The fields that a text names. */
export const fieldsIn = (template: string): Field[] =>
  (template.match(named) ?? []).flatMap((text) => fields.get(text) ?? []);

/**
 * An amount with its currency, for people who are asked for rials often think of tomans. Many businesses have written
 * the currency behind the field themselves; it isn't said twice.
 */
export const money =
  (words: Translator, amount: number, currency = words.currency) =>
  (behind: string): string => {
    const figure = words.formatCurrency(amount, { currency });
    const names = [currency, ...Object.values(translators).map((t) => currencyName(t, currency).replace(/s$/, ''))];
    const said = fold(behind.normalize('NFKC')).trimStart();
    return names.some((name) => said.startsWith(fold(name))) ? figure : `${figure} ${currencyName(words, currency)}`;
  };

export const businessPlaceholders = (business: BusinessInfo): Placeholders => ({
  SMST_BusinessName: () => business.name,
  SMST_BusinessLegalName: () => business.legalName,
  SMST_BusinessPhone: () => business.phone,
  SMST_BusinessFax: () => business.fax,
  SMST_BusinessAddress: () => business.address,
  SMST_BusinessWebsite: () => business.website,
  SMST_BusinessEmail: () => business.email,
});

/** How long the links in a message work. */
const linkDays = 30;

export function contactPlaceholders(context: Sender, row: Row<typeof contact.fields>): Placeholders {
  const { accounts, business, year, language, request, member } = context;
  const contactId = row.id;
  const link = (kind: 'contactCard' | 'payment', page: string, owed?: number) => {
    const isAllowed =
      kind === 'contactCard' && member ? mayLinkStatements(member) : context.can(Permission.Contact_Card_Link);
    if (!isAllowed) return null;
    const key = addPublicLink(
      accounts,
      { kind, businessKey: business.key, yearNumber: year.number, contactId, userId: member?.userId, language, owed },
      linkDays,
    );
    return publicAddress(request, `${page}/${key}`);
  };
  const payingLink = () => {
    const owed = Math.max(toldBalance(context, contactId) ?? 0, 0);
    const address = link('payment', 'public/payment', owed);
    return address && owed ? `${address}?a=${owed}` : address;
  };
  const words = translatorOf(context);
  return {
    SMST_DisplayName: () => row.displayName,
    SMST_FirstName: () => row.firstName,
    SMST_LastName: () => row.lastName,
    SMST_Balance: (behind) => {
      const balance = toldBalance(context, contactId);
      if (balance === null) return null;
      const side = balance === 0 ? '' : words.translate(balance > 0 ? 'Debit' : 'Credit');
      return `${money(words, Math.abs(balance))(behind)} ${side}`.trim();
    },
    SMST_ContactCardLink: () => link('contactCard', 'public/contact-card'),
    SMST_ContactLink: payingLink,
  };
}
