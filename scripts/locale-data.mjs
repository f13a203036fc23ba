/**
 * Cuts common/localization/locale-data.json out of the Unicode locale data, which is too large to install for
 * everybody. Only for a change of its contents, in an empty folder:
 *
 *   npm install cldr-core@46.1.0 cldr-numbers-full@46.1.0 cldr-dates-full@46.1.0 cldr-cal-persian-full@46.1.0
 *   node …/scripts/locale-data.mjs .
 */
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

const folder = join(process.argv[2], 'node_modules');
const read = (path) => JSON.parse(readFileSync(join(folder, path), 'utf8'));

/** The twelve months, four quarters or seven days in every width; a missing width is the abbreviated one. */
const names = (part) => {
  const widths = part['stand-alone'];
  const list = (width) => Object.values(widths[width] ?? widths.abbreviated);
  return { wide: list('wide'), abbreviated: list('abbreviated'), short: list('short'), narrow: list('narrow') };
};

/** Without "Before Common Era" and other second names. */
const usual = (eras) => ['0', '1'].flatMap((key) => eras[key] ?? []);

const calendar = ({ months, days, quarters, eras }) => ({
  months: names(months),
  days: names(days),
  quarters: names(quarters),
  eraNames: usual(eras.eraNames),
  eraAbbr: usual(eras.eraAbbr),
});

const language = (code, toman) => {
  const calendars = (path, name) => read(`${path}/main/${code}/ca-${name}.json`).main[code].dates.calendars[name];
  const { currencies } = read(`cldr-numbers-full/main/${code}/currencies.json`).main[code].numbers;
  const titles = Object.entries(currencies)
    .filter(([symbol]) => !['XTS', 'XXX'].includes(symbol)) // "for tests" and "unknown" are no money
    .map(([symbol, { displayName }]) => [symbol, displayName]);
  const place = titles.findIndex(([symbol]) => symbol === 'IRR');
  return {
    currencies: Object.fromEntries(titles.toSpliced(place + 1, 0, ['IRT', toman])),
    Persian: calendar(calendars('cldr-cal-persian-full', 'persian')),
    Gregorian: calendar(calendars('cldr-dates-full', 'gregorian')),
  };
};

const data = { fa: language('fa', 'تومان ایران'), en: language('en', 'Iranian Toman') };
writeFileSync(new URL('../common/localization/locale-data.json', import.meta.url), JSON.stringify(data));
