import { addressLine } from '../../common/address-line';
import { currencyName } from '../../common/localization/currency-name';
import { madeText } from '../../common/localization/message';
import { amountInWords } from '../../common/localization/words';
import { provinceName } from '../../common/provinces';
import { type BoxMark, innerRules, type Line, shade } from './marks';
import {
  beside,
  boxed,
  caption,
  frame,
  given,
  lineHeight,
  logo,
  logoHeight,
  type Maybe,
  padded,
  type Piece,
  rule,
  stack,
  text,
  type TextStyle,
  type Width,
} from './pieces';
import { show } from './printing';
import type { Fact } from './table';
import type { Value } from './values';

/* What the forms of records are composed of. Titles and captions are message keys. */

/** A caption with a value, or with a piece of its own; `true` makes the value bold. */
export type Entry = [caption: Message, value: Value | Piece, bold?: boolean];

const bold: TextStyle = { font: 'bold' };

/** Captions in one column, with their values beside them. Entries without a value are left out. */
export const facts =
  (entries: Maybe<Entry>[], gap = 0.9, style: TextStyle = {}): Piece =>
  (print, width) => {
    const shown = given(entries).filter(([, value]) => typeof value === 'function' || show(print.t, value));
    const widest = Math.max(0, ...shown.map(([name]) => print.widthOf(print.t.translate(name), 'regular', 7)));
    const line = ([name, value, strong]: Entry) =>
      beside(
        [
          [Math.min(widest + 0.2, width * 0.55), caption(name)],
          ['1*', typeof value === 'function' ? value : text(value, { ...style, ...(strong && bold) })],
        ],
        2.5,
      );
    return stack(shown.map(line), gap)(print, width);
  };

/** The head of a form: logo and business at the start, the title in the middle, number and dates at the end. */
export const formHead =
  (title: Message, entries: Maybe<Fact>[]): Piece =>
  (print, width) => {
    const { name } = print.scope.business;
    const business = stack([
      text(name, { font: 'bold', size: 9 }),
      print.yearName && caption(madeText(print.yearName)),
    ]);
    const numbers = facts(
      given(entries).map(([name, value], place): Entry => [name, value, place === 0]),
      0.3,
      { align: 'end', wholeWords: true },
    );
    const size = width > 150 ? 14 : 11;
    // A long title takes what the sides can spare, for the numbers need no more than 38 mm, and gets a little smaller.
    const needed = print.widthOf(print.t.translate(title), 'black', size) + 1;
    const gap = 3;
    const side = Math.min(Math.max((width - needed) / 2 - gap, 39), width / 3);
    const scale = Math.min(Math.max((width - 2 * (side + gap)) / needed, 0.8), 1);
    // A name that was drawn as a logo is wide: the business's own name wraps beside it, and a long one stands below.
    const { ratio } = print.logo ?? { ratio: 0 };
    const logoWidth = Math.min(logoHeight * ratio, side / 2);
    const isBelow = logoWidth > 0 && print.wrap(name, 'bold', 9, side - logoWidth - 2).length > 4;
    const sender = isBelow
      ? stack([beside([[Math.min(8 * ratio, side), logo()]]), business], 1)
      : beside([logoWidth && [logoWidth, logo()], ['1*', business]], 2, true);
    return beside(
      [
        [side, sender],
        ['1*', text({ message: title }, { font: 'black', size: size * scale, align: 'center', wholeWords: true })],
        [
          side,
          beside([
            ['1*', text('')],
            [Math.min(side - 1, 38), numbers],
          ]),
        ],
      ],
      gap,
      true,
    )(print, width);
  };

/** A frame with a shaded title. */
export const panel = (title: Message, content: Piece): Piece =>
  boxed(
    stack([
      boxed(padded(text({ message: title }, { ...bold, size: 7.5 }), 2, 0.7), { fill: shade }),
      rule('solid', '#aaa', 0),
      padded(content, 2, 1.4),
    ]),
  );

/** Panels side by side, with their frames as high as the highest. */
export const abreast =
  (panels: Piece[], gap = 2.5): Piece =>
  (print, width) => {
    const blocks = panels.map((piece) => piece(print, (width - gap * (panels.length - 1)) / panels.length));
    const height = Math.max(...blocks.map((block) => block.height));
    // A panel's last mark is its frame.
    const framed = blocks.map(({ marks }): [Width, Piece] => [
      '1*',
      () => ({ height, marks: marks.with(-1, { ...(marks.at(-1) as BoxMark), height }) }),
    ]);
    return beside(framed, gap)(print, width);
  };

/** A business or a contact as forms show it; what is missing is left out. */
export interface Party {
  name: string;
  country?: string;
  /** The state by its name or, as contacts keep it, by its id. */
  state?: string;
  city?: string;
  address?: string;
  economicCode?: string;
  nationalCode?: string;
  registrationNumber?: string;
  postalCode?: string;
  phone?: string;
  mobile?: string;
  fax?: string;
}

/** The country of a contact, which papers name only where it isn't the business's own. */
export const countryAbroad = (contact: { country: string }, business: { country: string }) =>
  contact.country === business.country ? '' : contact.country;

/** The block of the seller or buyer: in three columns, on narrow paper in two, and as half of a row with few lines. */
export const party =
  (title: Message, one: Party): Piece =>
  (print, width) => {
    const place = [one.country, provinceName(one.state), one.city];
    const isHalf = width < 104;
    // Halves stand on low paper, where each millimetre may save a sheet.
    const gap = isHalf ? 0.3 : 0.9;
    const who: Maybe<Entry>[] = [
      ['Name', one.name, true],
      !isHalf && ['City', addressLine(print.rtl, ...place)],
      ['Address', isHalf ? addressLine(print.rtl, ...place, one.address) : one.address],
    ];
    const codes = Object.entries({
      'Economic-Code': one.economicCode,
      'National-Code': one.nationalCode,
      'Registration-Number': one.registrationNumber,
      'Postal-Code': one.postalCode,
      Phone: one.phone,
      Mobile: one.mobile,
      Fax: one.fax,
    }).flatMap(([name, code]): Entry[] => (code ? [[madeText(name), { code }]] : []));
    const halves = [0, 1].map((side) => codes.filter((_, place) => place % 2 === side));
    const beyond = (each: Width, columns = halves) =>
      columns.map((entries): [Width, Piece] => [each, facts(entries, gap)]);
    const content = isHalf
      ? stack([facts(who, gap), beside(beyond('1*'), 3)], gap)
      : beside([['1*', facts(who)], ...(width > 150 ? beyond(48) : beyond(Math.min(48, width * 0.42), [codes]))], 3);
    return panel(title, content)(print, width);
  };

/** The title of a table's block at the start, the currency of its amounts at the end. */
export const heading =
  (title: Message, currency?: string): Piece =>
  (print, width) => {
    const note = currency && print.t.translate('Amounts-In-x', currencyName(print.t, currency));
    const line = beside([
      ['1*', text({ message: title }, bold)],
      note && ['1*', caption(madeText(note), { align: 'end' })],
    ]);
    return padded(line, 2, 0)(print, width);
  };

/** Amounts one below the other; the one marked `true` is the amount to pay. */
export const totals = (
  lines: Maybe<[caption: Message, value: Value, payable?: boolean]>[],
  ground: string | null = shade,
): Piece =>
  stack(
    given(lines).map(([message, value, payable]) => {
      const name = text({ message }, payable ? { ...bold, size: 8.5 } : {});
      const figure = text(value, { align: 'right', ...(payable && { font: 'black', size: 11 }) });
      const line = padded(
        beside(
          [
            ['1*', name],
            ['1*', figure],
          ],
          1,
          true,
        ),
        1.3,
        payable ? 1.2 : 0.8,
      );
      return payable
        ? boxed(line, { fill: ground ?? undefined, stroke: frame })
        : stack([line, ground && rule('solid', '#aaa', 0)]);
    }),
  );

/** An amount spelled out with its currency. */
export const inWords =
  (amount: number, currency?: string, style: TextStyle = bold): Piece =>
  (print, width) =>
    text(amountInWords(print.t, amount, currency), style)(print, width);

/** Facts beside one large amount: the top of a receipt. */
export const amountPanel =
  (entries: Maybe<Entry>[], amount: number, currency?: string): Piece =>
  (print, width) => {
    const { t } = print;
    const figureWidth = Math.min(52, width / 3);
    const figure = stack([
      caption(madeText(`${t.translate('Amount')} (${currencyName(t, currency ?? t.currency)})`), { align: 'center' }),
      text({ amount, currency }, { font: 'black', size: 13, align: 'center' }),
    ]);
    const { height, marks } = beside(
      [
        ['1*', padded(facts(entries, 1.8), 2, 2.5)],
        [figureWidth, padded(figure, 2, 2.5)],
      ],
      0,
      true,
    )(print, width);
    const ground = { kind: 'box', x: width - figureWidth, y: 0, width: figureWidth, height, fill: shade } as const;
    return boxed(() => ({ height, marks: [ground, ...marks] }))(print, width);
  };

/** Boxes to tick, side by side: cash or credit. */
export const choices =
  (items: [caption: Message, ticked: boolean][]): Piece =>
  (print, width) => {
    const height = lineHeight(8);
    const square = (size: number) =>
      ({ kind: 'box', x: 1.4 - size / 2, y: (height - size) / 2, width: size, height: size }) as const;
    const parts = items.flatMap(([message, ticked]): [Width, Piece][] => [
      [
        2.8,
        () => ({
          height,
          marks: given([{ ...square(2.8), stroke: frame }, ticked && { ...square(1.6), fill: '#000' }]),
        }),
      ],
      [print.widthOf(print.t.translate(message), 'regular', 8) + 4, text({ message })],
    ]);
    return beside(parts, 1.2)(print, width);
  };

/** Boxes for signatures. They share the width, and are high enough for a stamp. */
export const signatures =
  (captions: Message[], height: number): Piece =>
  (print, width) => {
    const names = captions.map((message): [Width, Piece] => [
      '1*',
      padded(text({ message }, { ...bold, size: 7.5, align: 'center' }), 1, 1.2),
    ]);
    const block = beside(names)(print, width);
    const tall = Math.max(height, block.height + height / 2);
    const between = captions.slice(1).map((_, place): Line => {
      const x = ((place + 1) * width) / captions.length;
      return [x, 0, x, tall];
    });
    return boxed(() => ({ height: tall, marks: [innerRules(...between), ...block.marks] }))(print, width);
  };
