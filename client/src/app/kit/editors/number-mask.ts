import type { MaskitoOptions, MaskitoPostprocessor, MaskitoPreprocessor } from '@maskito/core';
import { namesMultiple, namesOtherMoney } from '@common/localization/currency-name';
import { isolated, persianLetter } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';
import { firstPasted } from './first-pasted';
import { type NumberShape, settled, typedComma, withPoint } from './number-format';

/** The masks are made once each: a grid builds a new box for every cell that is entered. */
const masks = new Map<string, MaskitoOptions>();

/** The mask for a number box, which says what can be typed into it. */
export function numberMask(shape: NumberShape, negative: boolean): MaskitoOptions {
  const key = `${shape.grouping} ${shape.maxDecimals} ${shape.currency} ${negative}`;
  if (!masks.has(key)) masks.set(key, makeMask(shape, negative));
  return masks.get(key)!;
}

/**
 * Groups the digits anew after each key. Once a comma or a second point has been typed, the text stands as it is typed,
 * without the mask's own commas: what the signs mean is told by the digits that follow, when typing has ended.
 */
const group =
  (grouping: boolean): MaskitoPostprocessor =>
  ({ value, selection: [from, to] }) => {
    const plain = value.replaceAll(',', '');
    const isPlain = !plain.includes(typedComma) && !/\..*\./.test(plain);
    const text =
      grouping && isPlain ? plain.replace(/^-?\d+/, (whole) => whole.replace(/\B(?=(\d{3})+$)/g, ',')) : plain;
    /** The caret stays behind the digit or sign after which it stood. */
    const place = (caret: number) => {
      const { length } = value.slice(0, caret).replaceAll(',', '');
      return new RegExp(`^(,?[^,]){${length}}`).exec(text)![0].length;
    };
    return { value: text, selection: [place(from), place(to)] };
  };

const isMultiple = /^\s*(k|mn|mln|mio|bn)\b/i;
/** Beside money these are millions and billions, elsewhere metres and the like. */
const isMultipleOfMoney = /^\s*[mb]\b/i;
/** Beside money it stands for tomans, elsewhere for tons. */
const letterOfTomans = /^\s*t(?![\p{L}-])/iu;
/** A figure with one sign, or with signs between its groups. */
const isFigure = /^(\d*[.,]?\d*|[\d,]*\.\d*|[\d,]*|\d{1,3}(\.\d{3})+(,\d*)?)$/;

/**
 * What a pasted text means: of several cells the first, without the words around its figure. The answer is null for what is
 * no single figure, such as "1.25E+06", "2 1/2" or a date, for one that its words make another, such as "125 thousand", and
 * for one that can't be typed.
 */
function readPasted(text: string, { maxDecimals, currency }: NumberShape, negative: boolean): string | null {
  // Blanks part thousands, "1 250 000", but also two figures, "1250000 300" or "1,250,000 300".
  const thousands = /(?<![\d.,])\d{1,3}(\s\d{3})+(?!\d|[.,]\d{3})/g;
  const joined = firstPasted(text.replaceAll(typedComma, ',')).replace(thousands, (figure) =>
    figure.replace(/\s/g, ''),
  );
  const [, before, figure, after] = /^(\D*?)([.,]?\d(?:[\d.,]*\d)?)[.,]?(\D*)$/.exec(joined) ?? [];
  // Accountants write what is below zero in brackets, too.
  const isNegative = /[-(]\s*\p{Sc}?\s*$/u.test(before) || after === '-';
  if (!figure || !isFigure.test(figure) || (isNegative && !negative)) return null;
  if (namesMultiple(after) || isMultiple.test(after) || (currency && isMultipleOfMoney.test(after))) return null;
  const words = `${before} ${currency ? after.replace(letterOfTomans, ' IRT') : after}`;
  if (namesOtherMoney(words, currency || translator().currency)) return null;
  const plain = `${isNegative ? '-' : ''}${withPoint(figure, maxDecimals)}`;
  if (maxDecimals) return plain;
  return /\.\d*[1-9]/.test(plain) ? null : plain.replace(/\..*/, '');
}

function makeMask(shape: NumberShape, negative: boolean): MaskitoOptions {
  const { grouping, maxDecimals } = shape;

  /** What is put between two texts by a key or a paste: nothing for a sign that says nothing there, null if it can't be. */
  const readNew = (data: string, before: string, behind: string): string | null => {
    if (data.length > 1) {
      const figure = readPasted(data, shape, negative);
      return figure?.includes('.') && /[.‚]/.test(before + behind) ? null : figure;
    }
    if (/[-(]/.test(data)) return negative ? '-' : null;
    if (!/[.,]/.test(data)) return /[\d\s]/.test(data) ? data.trim() : null;
    // The digits behind it are whole already, so the sign can only part thousands, as the mask does.
    if (behind.includes('.') || (data === ',' && behind.includes(','))) return '';
    // A sign before it must have parted thousands.
    if (/[.‚](?!\d{3}$)\d*$/.test(before)) return null;
    return data === '.' && maxDecimals ? '.' : typedComma;
  };

  const read: MaskitoPreprocessor = ({ elementState: { value, selection }, data }, action) => {
    const [from, to] = selection;
    const taken = value.slice(from, to);
    // The mask's own comma can't be taken out, so the digit beyond it is meant.
    if (!data && taken === ',') {
      const beyond = action === 'deleteForward' ? to : from - 1;
      return { elementState: { value, selection: [beyond, beyond + 1] } };
    }
    const meant = data && readNew(data, value.slice(0, from), value.slice(to));
    if (meant === null)
      notifyWarning(
        /^[-(]$/.test(data)
          ? 'Minus-Is-Left-Out'
          : // The message of a key that is typed on and on takes the place of the one before.
            data.length === 1
            ? 'Typed-Is-No-Number'
            : translator().translate(
                'Pasted-Is-No-Number',
                isolated(data.trim().slice(0, 40), persianLetter.test(data)),
              ),
      );
    return {
      elementState: {
        // With fewer digits behind them the typed signs could mean something else.
        value: taken ? settled(value, maxDecimals) : value,
        // Nothing can stand before a minus.
        selection: !to && value.startsWith('-') ? [1, 1] : selection,
      },
      data: meant ?? '',
    };
  };
  return {
    mask: negative ? /^-?[\d.,‚]*$/ : /^[\d.,‚]*$/,
    preprocessors: [read],
    postprocessors: [group(grouping)],
  };
}
