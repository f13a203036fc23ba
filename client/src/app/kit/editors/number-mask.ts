import type { MaskitoOptions, MaskitoPostprocessor, MaskitoPreprocessor } from '@maskito/core';
import { maskitoNumber } from '@maskito/kit';
import { namesMultiple, namesOtherMoney } from '@common/localization/currency-name';
import { isolated } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';
import { firstPasted } from './first-pasted';
import { type NumberShape, typedComma, withPoint } from './number-format';

/** The masks are made once each: a grid builds a new box for every cell that is entered. */
const masks = new Map<string, MaskitoOptions>();

/** The mask for a number box, which says what can be typed into it. */
export function numberMask(shape: NumberShape, negative: boolean): MaskitoOptions {
  const key = `${shape.grouping} ${shape.maxDecimals} ${shape.currency} ${negative}`;
  if (!masks.has(key)) masks.set(key, makeMask(shape, negative));
  return masks.get(key)!;
}

/**
 * Where there are no decimals the sign is taken too: before three digits it groups them, as in "3.000.000". What else
 * stands after it isn't read: without the sign "12.5" would become 125.
 */
const grouped =
  (separator: string): MaskitoPostprocessor =>
  ({ value, selection }) => {
    const kept = value.replace(/^(-?[1-9][\d,]*)\.(\d{3})$/, `$1${separator}$2`);
    return { value: kept, selection: [Math.min(selection[0], kept.length), Math.min(selection[1], kept.length)] };
  };

/** Takes typed commas for the mask's own as soon as three digits stand behind each: from then on the figure is grouped anew. */
const settled: MaskitoPostprocessor = ({ value, selection }) => ({
  value: /^-?[1-9]\d{0,2}([,‚]\d{3})+(\.\d*)?$/.test(value) ? value.replaceAll(typedComma, ',') : value,
  selection,
});

const isMultiple = /^\s*(k|mn|mln|mio|bn)\b/i;
/** Beside money these are millions and billions, elsewhere metres and the like. */
const isMultipleOfMoney = /^\s*[mb]\b/i;
/** Beside money it stands for tomans, elsewhere for tons. */
const letterOfTomans = /^\s*t(?![\p{L}-])/iu;

/**
 * What a pasted text means: of several cells the first, without the words around its figure, which is read as a typed
 * one is. The answer is empty for what is no single figure, such as "1.25E+06", "2 1/2" or a date, for one that its words make
 * another, such as "125 thousand", and for one that can't be typed.
 */
function readPasted(text: string, { maxDecimals, currency }: NumberShape, negative: boolean): string {
  const joined = firstPasted(text.replaceAll(typedComma, ',')).replace(/(?<=\d)\s(?=\d{3}(\D|$))/g, '');
  const [, before, figure, after] = /^(\D*?)([.,]?\d(?:[\d.,]*\d)?[.,]?)(\D*)$/.exec(joined) ?? [];
  // Accountants write what is below zero in brackets, too.
  const isNegative = /[-(]\s*\p{Sc}?\s*$/u.test(before) || after === '-';
  if (!figure || (isNegative && !negative) || namesMultiple(after) || isMultiple.test(after)) return '';
  if (currency && isMultipleOfMoney.test(after)) return '';
  const words = `${before} ${currency ? after.replace(letterOfTomans, ' IRT') : after}`;
  if (namesOtherMoney(words, currency || translator().currency)) return '';
  const plain = withPoint(figure, maxDecimals);
  if (!maxDecimals && /\.\d*[1-9]/.test(plain)) return '';
  return /^\d*\.?\d*$/.test(plain) ? `${isNegative ? '-' : ''}${plain}` : '';
}

/** Signs that are typed for others. */
const signs: Record<string, string> = { '(': '-', ',': typedComma };

/** Says what may stand beside a typed comma: other commas, and decimals after whole groups. */
const withComma = (negative: boolean) => new RegExp(`^${negative ? '-?' : ''}([\\d,‚]*|\\d{1,3}([,‚]\\d{3})+\\.\\d*)$`);

function makeMask(shape: NumberShape, negative: boolean): MaskitoOptions {
  const { grouping, maxDecimals } = shape;
  const thousandSeparator = grouping ? ',' : '';
  const options = maskitoNumber({
    thousandSeparator,
    decimalSeparator: '.',
    decimalPseudoSeparators: ['.'],
    maximumFractionDigits: maxDecimals || 3,
    minusSign: '-',
    min: negative ? undefined : 0,
  });
  const read: MaskitoPreprocessor = ({ elementState, data }) => {
    const [from, to] = elementState.selection;
    const hasPoint = (elementState.value.slice(0, from) + elementState.value.slice(to)).includes('.');
    const isKnown = /[\d.,\s]/.test(data) || (negative && /[-(]/.test(data));
    const sign = isKnown && !(data === ',' && hasPoint) ? (signs[data] ?? data) : '';
    const meant = data.length > 1 ? readPasted(data, shape, negative) : sign;
    if (data && !meant)
      notifyWarning(translator().translate('Pasted-Is-No-Number', isolated(data.trim().slice(0, 40))));
    return { elementState, data: meant };
  };
  const hasComma = (text: string) => text.includes(typedComma);
  return {
    ...options,
    // The library would take a typed comma away, so it is left out as long as there is one.
    mask: ({ value }) => (hasComma(value) ? withComma(negative) : (options.mask as RegExp)),
    preprocessors: [
      read,
      ...options.preprocessors.map(
        (process): MaskitoPreprocessor =>
          (typed, action) =>
            hasComma(typed.elementState.value + typed.data) ? typed : process(typed, action),
      ),
    ],
    postprocessors: [
      ...(grouping ? [settled] : []),
      ...[...options.postprocessors, ...(maxDecimals ? [] : [grouped(thousandSeparator)])].map(
        (process): MaskitoPostprocessor =>
          (state, before) =>
            hasComma(state.value) ? state : process(state, before),
      ),
    ],
    // The library's plug-ins would read the local digits on the screen; bounds and zeros are seen to when typing has
    // ended.
    plugins: [],
  };
}
