import { dialedInIran } from '@common/phone';
import type { MaskitoOptions } from '@maskito/core';

/** The mask for a pattern such as "0000-0000": "0" takes a digit, all else stands as it is. */
export const textMask = (pattern: string): MaskitoOptions => ({
  mask: [...pattern].map((sign) => (sign === '0' ? /\d/ : sign)),
});

/** Whether a text is a time from 00:00 to 23:59. An empty one passes, for it is not begun. */
export const isTime = (text: string): boolean => /^(([01]\d|2[0-3]):[0-5]\d)?$/.test(text);

/** An hour that stands alone as a time: "17" is "17:00". */
export const wholeTime = (text: string): string => text.replace(/^\d\d?$/, (hour) => `${hour.padStart(2, '0')}:00`);

/** The mask for a time such as "08:30", whose hour may be typed with one digit. */
export const timeMask: MaskitoOptions = {
  mask: [/[0-2]/, /\d/, ':', /[0-5]/, /\d/],
  preprocessors: [
    ({ elementState, data }, action) => {
      const { value, selection } = elementState;
      const [from, to] = selection;
      const isShort = /^([3-9]|\d\D)/.test(value.slice(0, from) + data);
      return isShort && (action === 'insert' || action === 'validation')
        ? { elementState: { value: `0${value}`, selection: [from + 1, to + 1] }, data }
        : { elementState, data };
    },
  ],
};

export const mobileLength = 11;

/** The digits that a number has at most in any country: one that is too long for us is refused, not cut to another one. */
export const longestNumber = 15;

/** Takes a mobile number, without the country's number where that is Iran's. */
export const mobileMask: MaskitoOptions = {
  mask: /^\d*$/,
  postprocessors: [
    ({ value, selection: [from, to] }) => {
      const number = dialedInIran(value);
      const left = value.length - number.length;
      const selection = [Math.max(0, from - left), Math.max(0, to - left)] as const;
      return { value: number.slice(0, longestNumber), selection };
    },
  ],
};

/** Whether a text fills the whole pattern. An empty text passes, for it is not begun. */
export function fillsMask(text: string, pattern: string): boolean {
  return !text || text.length === pattern.length;
}
