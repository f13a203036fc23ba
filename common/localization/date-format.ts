import { calendars } from './calendar';
import { toLatinDigits, toLocalDigits } from './digits';
import data from './locale-data.json';
import type { Language } from './texts';
import type { CalendarName } from './translator';

const shortDate = { fa: 'yyyy/MM/dd', en: 'yyyy-MM-dd' };

/** Stands before the time: without it, the year and the hour beside it would read as one number. */
const beforeTime = { fa: "'، ساعت '", en: "', '" };

/** Named formats; a date with a time is put together from both. */
const patterns: Record<string, string | ((language: Language) => string)> = {
  shortdate: (language) => shortDate[language],
  mediumdate: 'd MMM yyyy',
  longdate: 'd MMMM yyyy',
  fulldate: 'EEEE d MMMM yyyy',
  monthandday: 'd MMMM',
  monthandyear: 'MMMM yyyy',
  shorttime: 'HH:mm',
  longtime: 'HH:mm:ss',
  shortdateshorttime: (language) => `${shortDate[language]} HH:mm`,
  longdateshorttime: (language) => `d MMMM yyyy${beforeTime[language]}HH:mm`,
  longdatelongtime: (language) => `d MMMM yyyy${beforeTime[language]}HH:mm:ss`,
  'datetime-local': "yyyy-MM-ddTHH':'mm':'ss",
};

/** The pattern of a named format, in any case; undefined for a text that is a pattern itself. */
export function getPatternByFormatter(format: string, language: Language): string | undefined {
  const pattern = patterns[format.toLowerCase()];
  return typeof pattern === 'function' ? pattern(language) : pattern;
}

interface Parts {
  year: number;
  month: number;
  day: number;
  date: Date;
  names: (typeof data)[Language][CalendarName];
}

const pad = (value: number, width: number) => String(value).padStart(width, '0');
const quarter = ({ month }: Parts) => Math.floor(month / 3);

/** What each run of letters stands for. Other letters are written as they are. */
const fields: Record<string, (parts: Parts) => string> = {
  y: ({ year }) => String(year),
  yy: ({ year }) => pad(year % 100, 2),
  yyyy: ({ year }) => pad(year, 4),
  M: ({ month }) => String(month + 1),
  MM: ({ month }) => pad(month + 1, 2),
  MMM: ({ month, names }) => names.months.abbreviated[month],
  MMMM: ({ month, names }) => names.months.wide[month],
  d: ({ day }) => String(day),
  dd: ({ day }) => pad(day, 2),
  EEE: ({ date, names }) => names.days.abbreviated[date.getDay()],
  EEEE: ({ date, names }) => names.days.wide[date.getDay()],
  Q: (parts) => String(quarter(parts) + 1),
  QQQ: (parts) => parts.names.quarters.abbreviated[quarter(parts)],
  QQQQ: (parts) => parts.names.quarters.wide[quarter(parts)],
  H: ({ date }) => String(date.getHours()),
  HH: ({ date }) => pad(date.getHours(), 2),
  m: ({ date }) => String(date.getMinutes()),
  mm: ({ date }) => pad(date.getMinutes(), 2),
  s: ({ date }) => String(date.getSeconds()),
  ss: ({ date }) => pad(date.getSeconds(), 2),
};

type Token = { field: string } | { text: string };

const tokensOf = (pattern: string): Token[] =>
  [...pattern.matchAll(/'([^']*)'|([a-zA-Z])\2*|[^a-zA-Z']+/g)].map(([run, quoted]) =>
    run in fields ? { field: run } : { text: quoted ?? run },
  );

/** Writes and reads dates by one pattern, in a language and calendar. */
export class DateFormat {
  private readonly tokens: Token[];
  private readonly names;

  constructor(
    format: string,
    private readonly language: Language,
    private readonly calendar: CalendarName,
  ) {
    this.tokens = tokensOf(getPatternByFormatter(format, language) ?? format);
    this.names = data[language][calendar];
  }

  format(date: Date): string {
    if (isNaN(date.getTime())) return '';
    const parts = { ...calendars[this.calendar].read(date), date, names: this.names };
    const text = this.tokens.map((token) => ('field' in token ? fields[token.field](parts) : token.text)).join('');
    return toLocalDigits(text, this.language);
  }

  /** Reads a date; null for a text of another form and for a day that does not exist. */
  parse(text: string): Date | null {
    const found = this.reader().exec(toLatinDigits(text).trim().toLowerCase())?.groups;
    if (!found) return null;
    const monthName = [...this.names.months.wide, ...this.names.months.abbreviated].findIndex(
      (name) => name.toLowerCase() === found.monthName,
    );
    const month = found.monthName ? monthName % 12 : Number(found.month ?? 1) - 1;
    const [day, hour, minute, second] = [found.day ?? 1, found.hour ?? 0, found.minute ?? 0, found.second ?? 0].map(
      Number,
    );
    const calendar = calendars[this.calendar];
    const date = calendar.date(Number(found.year), month, day);
    const read = calendar.read(date);
    if (read.month !== month || read.day !== day || hour > 23 || minute > 59 || second > 59) return null;
    date.setHours(hour, minute, second);
    return date;
  }

  /** Separators may differ from the pattern's: people type 1404-8-12 as well as 1404/08/12. */
  private reader(): RegExp {
    const months = [...this.names.months.wide, ...this.names.months.abbreviated].join('|').toLowerCase();
    const kinds: Record<string, string> = {
      y: '(?<year>\\d{4})',
      M: '(?<month>\\d\\d?)',
      d: '(?<day>\\d\\d?)',
      H: '(?<hour>\\d\\d?)',
      m: '(?<minute>\\d\\d?)',
      s: '(?<second>\\d\\d?)',
    };
    const source = this.tokens.map((token) => {
      if ('text' in token) return '\\D+';
      // A name begins a word: "دی" is no month in "فروردین".
      return /^MMM/.test(token.field) ? `(?<!\\p{L})(?<monthName>${months})` : (kinds[token.field[0]] ?? '\\D+');
    });
    return RegExp(`^${source.join('')}$`, 'u');
  }
}
