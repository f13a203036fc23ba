import { currencyPrecision } from './currency-precision';
import { DateFormat } from './date-format';
import data from './locale-data.json';
import type { Language } from './texts';
import { plugFormats, type CalendarName, type Currency, type LocaleFormats } from './translator';

/* Numbers, amounts and dates of the translator. Importing this file plugs them in. */

const numberSymbols = {
  fa: { decimal: '٫', group: '٬', minus: '\u200e−' },
  en: { decimal: '.', group: ',', minus: '-' },
};

/** Making a formatter takes a thousand times longer than using it, so each is made once. */
function remember<T>(make: (key: string) => T): (key: string) => T {
  const made = new Map<string, T>();
  return (key) => {
    let value = made.get(key);
    if (!value) made.set(key, (value = make(key)));
    return value;
  };
}

function numberFormat(language: Language, pattern: string): Intl.NumberFormat {
  const decimals = pattern.split('.')[1] ?? '';
  return new Intl.NumberFormat(language, {
    useGrouping: pattern.includes(','),
    minimumFractionDigits: decimals.replaceAll('#', '').length,
    maximumFractionDigits: decimals.length,
    signDisplay: 'negative', // an amount that rounds to zero has no sign
  });
}

function formats(language: Language, calendar: CalendarName): LocaleFormats {
  const numbers = remember((pattern) => numberFormat(language, pattern));
  const dates = remember((format) => new DateFormat(format, language, calendar));
  const currencies = Object.entries(data[language].currencies).map(([symbol, displayName]): Currency => ({
    symbol,
    displayName,
    precision: currencyPrecision(symbol),
  }));
  return {
    currencies,
    symbols: numberSymbols[language],
    number: (value, pattern) => numbers(pattern).format(value),
    date: (value, format) => dates(format).format(value),
    parseDate: (text, format) => dates(format).parse(text),
  };
}

const made = remember((key) => formats(...(key.split(' ') as [Language, CalendarName])));
plugFormats((language, calendar) => made(`${language} ${calendar}`));
