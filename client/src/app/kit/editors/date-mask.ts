import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import type { MaskitoMaskExpression, MaskitoOptions } from '@maskito/core';
import { firstPasted } from './first-pasted';

/**
 * Finds a sign after fewer than four digits: then the year does not stand first. Nor does it after a letter, with which
 * "Mar 14, 2027" begins; nobody writes Persian dates so.
 */
const isYearElsewhere = (text: string) =>
  (translator().calendar === 'Persian' ? /^\d{1,3}\D/ : /^(\p{L}|\d{1,3}\D)/u).test(text);
const anyOrder = /^[\d/.,\-\p{L}\u200c ]{0,20}$/u;

/**
 * The mask for "1404/08/12" or "2025-11-03", typed with any signs or none and without leading zeros: 1404 8 12 will do.
 * A date that begins with its day or month, such as "10 Mar 2026", stays as it is typed, for `readDate`.
 */
export function dateMask(): MaskitoOptions {
  const sign = toLatinDigits(translator().formatDate(new Date())).replace(/\d/g, '')[0];
  const digit = /\d/;
  const ordered: MaskitoMaskExpression = [digit, digit, digit, digit, sign, /[01]/, digit, sign, /[0-3]/, digit];
  return {
    mask: ({ value }) => (isYearElsewhere(value) ? anyOrder : ordered),
    overwriteMode: 'replace',
    preprocessors: [
      ({ elementState, data: given }) => {
        const data = given.length > 1 ? firstPasted(given) : given;
        const whole = /^\s*(\d{4})\D(\d{1,2})\D(\d{1,2})\s*$/.exec(data);
        if (whole)
          return {
            elementState,
            data: whole
              .slice(1)
              .map((part) => part.padStart(2, '0'))
              .join(sign),
          };
        const { value, selection } = elementState;
        const [from, to] = selection;
        const atEnd = from === to && to === value.length;
        if (!atEnd || data.length !== 1 || isYearElsewhere(value)) return { elementState, data };
        const parts = value.split(sign);
        const begun = parts.at(-1)!;
        const full = begun.length === (parts.length === 1 ? 4 : 2);
        if (/\D/.test(data)) {
          if (parts.length < 3 && full) return { elementState, data: sign };
          if (parts.length === 1 || begun.length !== 1) return { elementState, data };
          // A sign after "1" says that January is meant.
          const padded = `${value.slice(0, -1)}0${begun}`;
          return {
            elementState: { value: padded, selection: [padded.length, padded.length] },
            data: parts.length === 2 ? sign : '',
          };
        }
        // A month that begins with "8" can only be August.
        const next = parts.length + (full ? 1 : 0);
        const opens = full || (parts.length > 1 && !begun);
        return { elementState, data: opens && Number(data) > (next === 2 ? 1 : 3) ? `0${data}` : data };
      },
    ],
  };
}

/**
 * Reads the day that was typed. 2026 in the Persian calendar, or 1405 in another, is centuries away: it was meant in
 * the other calendar, and is no day in this one.
 */
export function readDate(text: string): Date | null {
  const day = readDay(text);
  const year = day?.getFullYear() ?? 0;
  return year >= 1800 && year < 2200 ? day : null;
}

/** Whether a typed date that can't be read only has a day too many: its month is shorter. */
export const isBeyondMonth = (text: string) =>
  /^\d{4}\D\d\d\D\d\d$/.test(text) && readDate(text.slice(0, -2) + '01') !== null;

/** Reads also a date that ends with its year, where day and month can't be taken for each other. */
function readDay(text: string): Date | null {
  const [, first, second, year] = /^(\d{1,2})\D(\d{1,2})\D(\d{4})$/.exec(text) ?? [];
  if (!year) {
    const dayFirst = text.replace(/^(\p{L}+)\P{L}*?(\d{1,2})\b/u, '$2 $1');
    return translator().parseDate(dayFirst, isYearElsewhere(text) ? 'mediumDate' : null);
  }
  const monthFirst = Number(second) > 12;
  // With Persian dates nobody writes the month first; with others both orders are in use.
  const sure = monthFirst || Number(first) > 12 || first === second || translator().calendar === 'Persian';
  const [month, day] = monthFirst ? [first, second] : [second, first];
  return sure ? translator().parseDate([year, month.padStart(2, '0'), day.padStart(2, '0')].join('/')) : null;
}
