import { Translator } from './translator';

/** The currency's name as people say it behind an amount: "rials", "tomans", "US dollars"; behind 1 "US dollar". */
export function currencyName(t: Translator, currency: string, amount = 2): string {
  const unit = currencyUnit(t, currency);
  const known = t.formats.currencies.find(({ symbol }) => symbol === unit);
  return known ? (t.language === 'en' ? englishName(unit, amount) : known.displayName) : unit;
}

const englishNames = new Map<string, string>();

function englishName(currency: string, amount = 2): string {
  const count = amount === 1 ? 1 : 2;
  const key = `${count} ${currency}`;
  if (!englishNames.has(key)) {
    const about = { style: 'currency', currency, currencyDisplay: 'name', maximumFractionDigits: 0 } as const;
    const parts = new Intl.NumberFormat('en', about).formatToParts(count);
    englishNames.set(key, parts.find(({ type }) => type === 'currency')!.value);
  }
  return englishNames.get(key)!;
}

/**
 * The title of a column whose bare figures are money, as "Price (rials)". Whoever reads the sheet in again, perhaps in a
 * business with another currency, must know what they are.
 */
export const moneyTitle = (t: Translator, title: string, currency: string): string =>
  `${title} (${currencyName(t, currency)})`;

/** What people write beside a figure that is money, a pattern for each kind. The currencies' own names fit theirs. */
export const moneys = [
  /توما?ن|(?<!\p{L})(ت(?!\p{L})|IRT)|toman/iu,
  /(?<!\p{L})(ر[یي]ال|ri[ay]+l|IRR)|﷼/iu,
  /(?:(?<!\p{L})US *)?(?:\$|dollar|USD)|دلار( [آا]مریکا)?/iu,
  /€|یورو|(?<!\p{L})eur(?!op)/iu,
  /£|GBP/i,
  /درهم|dirham|AED/i,
  /₺|(?<!\p{L})(ل[یي]ر(?!\p{L})|lira|TRY(?!\p{L}))/iu,
  /¥|元|یو[آا]ن|yuan|CNY|JPY|(?<!\p{L})(RMB|CNH)(?!\p{L})/iu,
  /(?<!\p{L})(دینار|dinars?|IQD|KWD|BHD)(?!\p{L})/iu,
  /₽|(?<!\p{L})(روبل|rou?bles?|RUB)(?!\p{L})/iu,
  /₹|(?<!\p{L})(روپیه|rupees?|INR|PKR)(?!\p{L})/iu,
  /(?<!\p{L})(منات|manats?|AZN|TMT)(?!\p{L})/iu,
  // Many people are called so, too.
  /(?<=^|\()افغانی(?=\)|$)|(?<!\p{L})(afghanis?|AFN)(?!\p{L})/iu,
];

/** The last brackets of a title and the words in them, as "US dollars" or "Chinese yuan (offshore)". */
const lastBrackets = /\(((?:[^()]|\([^()]*\))*)\)\s*$/;

let codesByName: Map<string, string> | null = null;

/** The code of the currency whose full name a text is, or has in brackets at its end, in either language. */
function currencyIn(text: string): string | undefined {
  codesByName ??= new Map(
    new Translator('fa').formats.currencies.flatMap(({ symbol, displayName }) =>
      [displayName, englishName(symbol).toLowerCase()].map((name): [string, string] => [name, symbol]),
    ),
  );
  return codesByName.get((lastBrackets.exec(text)?.[1] ?? text).trim().toLowerCase());
}

/** What a title names, without the money in brackets behind it: "Price" for "Price (US dollars)". */
export const withoutMoney = (title: string, isMoney = namesMoney): string =>
  title.replace(lastBrackets, (brackets, words) => (isMoney(words) ? '' : brackets));

/** Whether a text names money of another kind than the currency. Rials and tomans differ by a mere zero. */
export function namesOtherMoney(text: string, currency: string): boolean {
  const named = currencyIn(text);
  if (named) return named !== currency;
  const own = `${currency} ${englishName(currency)}`;
  return moneys.some((money) => money.test(text) && !money.test(own));
}

/** Whether a text names money of any kind. */
export const namesMoney = (text: string): boolean => !!currencyIn(text) || moneys.some((money) => money.test(text));

/** Whether a text names money and nothing else, as below "Currency". */
export const isMoney = (text: string): boolean =>
  /^\D{1,40}$/.test(text) &&
  (!!currencyIn(text) || moneys.some((money) => money.test(text) && !/\p{L}{3}/u.test(text.replace(money, ''))));

/**
 * The figure in a text that has nothing but the currency beside it: "2,000" in "2,000 rials". Any other text stays, for
 * its words may make another figure of it.
 */
export function withoutCurrency(text: string, currency: string): string {
  const [figure = ''] = /\d(?:.*\d)?/s.exec(text) ?? [];
  const words = text.replace(figure, '').replace(/[\s\p{Cf}]/gu, '');
  const own = moneys.find((money) => money.test(`${currency} ${englishName(currency)}`)) ?? currency;
  return figure && words && /^s?$/i.test(words.replace(own, '')) ? figure : text;
}

/** Whether a text says that figures are thousands, millions or the like. */
export const namesMultiple = (text: string): boolean => /هزار|م[یي]?ل[یي](ون|ارد)|thousand|[mb]illion/i.test(text);

/** The currency's short name for narrow places. All but rials and tomans have their code. */
export function currencyUnit(t: Translator, currency: string): string {
  if (currency === 'IRR') return t.translate('Rials');
  return currency === 'IRT' ? t.translate('Toman') : currency;
}
