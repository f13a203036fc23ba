import { dialedInIran } from '@common/phone';
import type { MaskitoMaskExpression, MaskitoOptions } from '@maskito/core';

/** Says whether a digit may follow what stands before it: an hour may go on with "3" after a "2", not after a "9". */
export type MaskRule = RegExp | ((digit: string, before: string) => boolean);

const allDigits = [...'0123456789'];

/**
 * The mask for a pattern such as "0000-0000": "0" takes a digit, letters named in `rules` what their rule allows, all
 * else stands as it is.
 */
export function textMask(pattern: string, rules: Record<string, MaskRule> = {}): MaskitoOptions {
  const place = (sign: string, before: string) => {
    const rule = sign === '0' ? /\d/ : rules[sign];
    if (typeof rule !== 'function') return rule ?? sign;
    const allowed = allDigits.filter((digit) => rule(digit, before));
    return allowed.length ? new RegExp(`[${allowed.join('')}]`) : /$^/;
  };
  return {
    mask: ({ value }) => [...pattern].map((sign, index) => place(sign, value.slice(0, index))) as MaskitoMaskExpression,
  };
}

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
