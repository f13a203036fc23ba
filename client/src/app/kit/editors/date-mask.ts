import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import type { MaskitoMaskExpression, MaskitoOptions, MaskitoPreprocessor } from '@maskito/core';
import { firstPasted } from './first-pasted';

type ElementState = Parameters<MaskitoPreprocessor>[0]['elementState'];

/**
 * Finds a sign after fewer than four digits: then the year does not stand first. Nor does it after a letter, with which
 * "Mar 14, 2027" begins; nobody writes Persian dates so.
 */
const isYearElsewhere = (text: string) =>
  (translator().calendar === 'Persian' ? /^\d{1,3}\D/ : /^(\p{L}|\d{1,3}\D)/u).test(text);
const anyOrder = /^[\d/.,\-\p{L}\u200c ]{0,20}$/u;
/** Parts of a date between signs, of which some may be short. */
const isParted = (text: string) => /^\d{0,4}\D\d{0,2}(\D\d{0,2})?$/.test(text);
/** Finds digits missing before the last part, as long as one corrects them. */
const hasGap = (text: string) => /^(\d{4}\D\d?)?\D+\d/.test(text);

/**
 * Takes out what a key deletes or replaces in the midst of a date, and nothing else: the signs stay. In a part that is whole
 * a typed digit takes the place of the next one.
 */
function correct({ value, selection: [from, to] }: ElementState, data: string, forward: boolean) {
  const [before, behind] = [value.slice(0, from), value.slice(to)];
  if (/^\D$/.test(data)) {
    // The sign stands there already, so that the caret passes it.
    const passes = hasGap(value) && /^\D/.test(behind);
    return { elementState: { value, selection: [from, to + Number(passes)] as const }, data: passes ? behind[0] : '' };
  }
  const part = /\d*$/.exec(before)![0] + /^\d*/.exec(behind)![0];
  const replaces = data && from === to && part.length === (/\D/.test(before) ? 2 : 4);
  const taken = replaces ? /^\D?\d?/.exec(behind)![0] : value.slice(from, to);
  const signs = taken.replace(/\d/g, '');
  const caret = replaces || (forward && taken === signs) ? from + signs.length : from;
  const left = before + signs + value.slice(from + taken.length);
  return { elementState: { value: left, selection: [caret, caret] as const }, data };
}

/**
 * The mask for "1404/08/12" or "2025-11-03", typed with any signs or none and without leading zeros: 1404 8 12 will do.
 * A date that begins with its day or month, such as "10 Mar 2026", stays as it is typed, for `readDate`. Where a part of a
 * date is corrected, the others stay as they are.
 */
export function dateMask(): MaskitoOptions {
  const sign = toLatinDigits(translator().formatDate(new Date())).replace(/\d/g, '')[0];
  const digit = /\d/;
  const ordered: MaskitoMaskExpression = [digit, digit, digit, digit, sign, digit, digit, sign, digit, digit];
  return {
    mask: ({ value }) => (isYearElsewhere(value) || hasGap(value) ? anyOrder : ordered),
    preprocessors: [
      ({ elementState, data: given }, action) => {
        const data = given.length > 1 ? firstPasted(given) : given;
        const whole = /^\s*(\d{4})\D(\d{1,2})\D(\d{1,2})\s*$/.exec(data);
        if (whole)
          return {
            elementState: { value: '', selection: [0, 0] },
            data: whole
              .slice(1)
              .map((part) => part.padStart(2, '0'))
              .join(sign),
          };
        const { value, selection } = elementState;
        const [from, to] = selection;
        const atEnd = to === value.length;
        if (!atEnd && isParted(value)) return correct(elementState, data, action === 'deleteForward');
        if (!atEnd || from < to || data.length !== 1 || isYearElsewhere(value)) return { elementState, data };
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
        const opensMonth = parts.length === 1 ? full : parts.length === 2 && !begun;
        return { elementState, data: opensMonth && Number(data) > 1 ? `0${data}` : data };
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
