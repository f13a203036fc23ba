import { toLatinDigits } from './localization/digits';
import type { Language } from './localization/texts';
import { Translator } from './localization/translator';

/* The descriptions that records get when nobody writes one. They follow the record; a person's own words stay. */

export type Words<R> = (t: Translator, record: R) => string;
export type Described = { description: string };
type Named = { name: string } | null;

const languages: Language[] = ['fa', 'en'];

/** Like all data, the descriptions hold Latin digits. */
export const say = <R>(language: Language, record: R, words: Words<R>) =>
  toLatinDigits(words(new Translator(language), record));

/** The language of a description that the system wrote; undefined if a person wrote it. */
export const ownWordsOf = <R extends Described>(record: R, words: Words<R>): Language | undefined =>
  languages.find((language) => say(language, record, words) === record.description);

interface Money extends Described {
  invoice: { number: string } | null;
  items: { contact: { displayName: string } | null; account: Named }[] | null;
}

/** The contacts or accounts that the money is from or for. */
export const partiesOf = ({ items }: Money): string[] => [
  ...new Set((items ?? []).map(({ contact, account }) => contact?.displayName ?? account?.name ?? '')),
];

/** The words of a receipt or a payment. */
export const moneyWords =
  (isPayment: boolean): Words<Money> =>
  (t, record) => {
    const [party, ...others] = partiesOf(record);
    const isPerson = !!record.items?.[0]?.contact;
    const key = isPerson ? (isPayment ? 'Paid-To' : 'Received-From') : isPayment ? 'Paid-For' : 'Received-For';
    const text = t.translate(key, others.length ? `${party} …` : party);
    return record.invoice ? `${text} - ${t.translate('Invoice')} ${record.invoice.number}` : text;
  };

type Sides = Record<`${'from' | 'to'}${'Bank' | 'Cash' | 'PettyCash'}`, Named>;

export const transferWords: Words<Sides & Described> = (t, record) => {
  const [from, to] = (['from', 'to'] as const).map(
    (side) => (record[`${side}Bank`] ?? record[`${side}Cash`] ?? record[`${side}PettyCash`])?.name,
  );
  return t.translate('Transfer-From-To', from, to);
};
