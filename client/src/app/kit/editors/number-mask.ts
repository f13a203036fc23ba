import type { MaskitoOptions, MaskitoPostprocessor, MaskitoPreprocessor } from '@maskito/core';
import { maskitoNumber } from '@maskito/kit';
import { namesMultiple, namesOtherMoney } from '@common/localization/currency-name';
import { isolated } from '@common/localization/grouped-figures';
import { translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';
import { firstPasted } from './first-pasted';
import { type NumberShape, typedComma, typedPoint, withPoint } from './number-format';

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

/**
 * A point before three digits parts thousands if another sign follows it, as in "1.250,40" and "1.250.000". So a third
 * digit stands there until typing has ended, however few decimals there are.
 */
const mayPartThousands = /^(-?[1-9]\d{0,2})\.(\d{3})$/;

const withDecimals =
  (most: number): MaskitoPostprocessor =>
  ({ value, selection }) => {
    const point = value.indexOf('.');
    const kept = point < 0 || mayPartThousands.test(value) ? value : value.slice(0, point + 1 + most);
    return { value: kept, selection: [Math.min(selection[0], kept.length), Math.min(selection[1], kept.length)] };
  };

/** Reads the point of such a figure anew when the first digit is typed behind the sign that follows it. */
function partThousands(text: string): string {
  const [, whole, group] = mayPartThousands.exec(text.slice(0, -1)) ?? [];
  if (!whole) return text;
  if (text.endsWith(typedComma)) return `${whole}${group}.`;
  return text.endsWith(typedPoint) ? `${whole}${typedComma}${group}${typedComma}` : text;
}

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
const secondSigns: Record<string, string> = { '.': typedPoint, ',': typedComma };

/** Says what may stand beside a typed comma or a second point: other commas, and decimals after whole groups. */
const withTyped = (negative: boolean) =>
  new RegExp(`^${negative ? '-?' : ''}([\\d,‚]*|\\d{1,3}([,‚]\\d{3})+\\.\\d*|\\d{1,3}\\.\\d{3}[‚․])$`);

function makeMask(shape: NumberShape, negative: boolean): MaskitoOptions {
  const { grouping, maxDecimals } = shape;
  const thousandSeparator = grouping ? ',' : '';
  const options = maskitoNumber({
    thousandSeparator,
    decimalSeparator: '.',
    decimalPseudoSeparators: ['.'],
    maximumFractionDigits: Math.max(maxDecimals, 3),
    minusSign: '-',
    min: negative ? undefined : 0,
  });
  const read: MaskitoPreprocessor = ({ elementState, data }) => {
    const { value, selection } = elementState;
    const kept = value.slice(0, selection[0]) + value.slice(selection[1]);
    const isBehind = selection[0] === kept.length;
    const second = isBehind && mayPartThousands.test(kept) ? secondSigns[data] : '';
    const isKnown = /[\d.,\s]/.test(data) || (negative && /[-(]/.test(data));
    const sign = isKnown && !(data === ',' && kept.includes('.')) ? (signs[data] ?? data) : '';
    const meant = data.length > 1 ? readPasted(data, shape, negative) : second || sign;
    if (data && !meant)
      notifyWarning(translator().translate('Pasted-Is-No-Number', isolated(data.trim().slice(0, 40))));
    const before = isBehind && /^\d/.test(meant) ? partThousands(kept) : kept;
    if (before === kept) return { elementState, data: meant };
    return { elementState: { value: before, selection: [before.length, before.length] }, data: meant };
  };
  const hasTyped = (text: string) => text.includes(typedComma) || text.includes(typedPoint);
  return {
    ...options,
    // The library would take these signs away, so it is left out as long as there is one.
    mask: ({ value }) => (hasTyped(value) ? withTyped(negative) : (options.mask as RegExp)),
    preprocessors: [
      read,
      ...options.preprocessors.map(
        (process): MaskitoPreprocessor =>
          (typed, action) =>
            hasTyped(typed.elementState.value + typed.data) ? typed : process(typed, action),
      ),
    ],
    postprocessors: [
      ...(grouping ? [settled] : []),
      ...[...options.postprocessors, maxDecimals ? withDecimals(maxDecimals) : grouped(thousandSeparator)].map(
        (process): MaskitoPostprocessor =>
          (state, before) =>
            hasTyped(state.value) ? state : process(state, before),
      ),
    ],
    // The library's plug-ins would read the local digits on the screen; bounds and zeros are seen to when typing has
    // ended.
    plugins: [],
  };
}
