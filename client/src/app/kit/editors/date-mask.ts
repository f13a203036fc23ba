import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import type { MaskitoOptions } from '@maskito/core';

/** "1404/08/12" or "2025-11-03", typed without its signs and without leading zeros: 1404 8 12 will do. */
export function dateMask(): MaskitoOptions {
  const sign = toLatinDigits(translator().formatDate(new Date())).replace(/\d/g, '')[0];
  const digit = /\d/;
  return {
    mask: [digit, digit, digit, digit, sign, /[01]/, digit, sign, /[0-3]/, digit],
    overwriteMode: 'replace',
    preprocessors: [
      ({ elementState, data }) => {
        const { value, selection } = elementState;
        const [from, to] = selection;
        if (from !== to || to !== value.length || data.length !== 1) return { elementState, data };
        const part = value.split(sign).length - 1;
        const begun = value.length - value.lastIndexOf(sign) - 1;
        // "8" can only be August, and a sign after "1" says that January is meant.
        if (part && !begun && Number(data) > (part === 1 ? 1 : 3)) return { elementState, data: `0${data}` };
        if (part === 0 && value.length === 4 && Number(data) > 1) return { elementState, data: `0${data}` };
        if (part && begun === 1 && /[^\d]/.test(data)) {
          const padded = `${value.slice(0, -1)}0${value.slice(-1)}`;
          return {
            elementState: { value: padded, selection: [padded.length, padded.length] },
            data: part === 1 ? sign : '',
          };
        }
        return { elementState, data };
      },
    ],
  };
}
