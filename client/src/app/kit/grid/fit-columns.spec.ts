/*
 * Checks how `fitInto` shares a room out among columns, and that `coversAt` hides whatever
 * scrolling cuts, by plain numbers without a drawn table. Columns made by `column` go through
 * `fitInto`, whose widths come back in the order given. The list `columns` is shared, so tests
 * that need other columns copy it.
 */
import { coversAt, fitInto, type FittedColumn, widthOf } from './fit-columns';

/**
 * With a width alone, a column is a figure that can't shrink; a `least` below the width makes it a
 * text.
 */
const column = (width: number, needs = width, least = needs, isFixed = false): FittedColumn => ({
  id: '',
  width,
  whole: width,
  needs,
  least,
  isFixed,
  isFigure: least === width,
  takesRest: false,
  leads: false,
});
/** A number, a long and a short name, two amounts, and the commands at the end. */
const columns = [
  column(50),
  column(300, 200, 90),
  column(150, 100, 90),
  column(140),
  column(140),
  column(50, 50, 50, true),
];
const widths = (room: number) => fitInto(room, columns).map(({ width }) => width);

// At 550 even the least widths, 560 in sum, don't fit. 20 stay free behind the cut, so 530 are
// shared: 240 are rigid, and the texts get 190 and 100. The fifth column keeps its 140 out of
// sight.
it.each([
  ['leaves a table that fits alone', 900, [50, 300, 150, 140, 140, 50]],
  ['takes what texts leave free first, from the widest', 760, [50, 230, 150, 140, 140, 50]],
  ['then shortens the texts, none below what they need at least', 580, [50, 100, 100, 140, 140, 50]],
  [
    'ends between two columns where no text can give more, and shows that it goes on',
    550,
    [50, 190, 100, 140, 140, 50],
  ],
])('%s', (_, room, expected) => expect(widths(room)).toEqual(expected));

it.each([
  ['lets it have what another one does not need', 300, [180, 120]],
  ['lets it have no more than that', 250, [150, 100]],
])('%s, where a name needs more than its width', (_, room, expected) => {
  const name = column(150, 180, 90);
  expect(fitInto(room, [name, column(150, 100)]).map(({ width }) => width)).toEqual(expected);
});

// The name counts with its `whole`: 660 - 200 - 400 leaves 60, of which 20 and 40 are given. At
// 590 that is -10, which must not narrow a column.
it.each([
  ['what the name leaves free, first to those that lack least', 660, [120, 140, 250]],
  ['nothing that the name needs', 590, [100, 100, 250]],
])('gives columns that would be cut %s', (_, room, expected) => {
  const name = { ...column(250), whole: 400, takesRest: true };
  const cut = [
    { ...column(100), whole: 120 },
    { ...column(100), whole: 180 },
  ];
  expect(fitInto(room, [...cut, name]).map(({ width }) => width)).toEqual(expected);
});

it('hides one more text for readable names, but none that was in sight', () => {
  const more = columns.with(4, column(60, 50, 50));
  // Readable names would take about 513, the least widths only 470.
  expect(widthOf(fitInto(490, more))).toBeGreaterThan(490);
  expect(widthOf(fitInto(490, more, true))).toBe(490);
});

it.each([
  ['leaves the name whole while others can give', 672, [50, 200, 92, 140, 140, 50]],
  ['shortens the name for the figure that leads, and for no further one', 470, [50, 110, 100, 140, 140, 50]],
])('%s', (_, room, expected) => {
  const leading = columns.map((column, place) => ({ ...column, leads: place === 1 || place === 3 }));
  expect(fitInto(room, leading).map(({ width }) => width)).toEqual(expected);
});

// At 650 the name gives way to 200, two thirds of its 300, and one figure of 120 just fits.
it.each([
  ['keeps it in sight', 480, 150],
  ['lets it give a third for the next figure', 650, 200],
])('%s, where a long name leads', (_, room, expected) => {
  const name = { ...column(200, 300, 90), leads: true };
  const figures = [column(120), column(120), column(120), column(150, 150, 150, true)];
  const widths = fitInto(room, [column(60), column(100), name, ...figures]).map(({ width }) => width);
  expect(widths).toEqual([60, 100, expected, 120, 120, 120, 150]);
});

// Scrolled by 30, the covers end at 20 and begin at 300, both edges of columns.
it('never shows a part of a column, however far it is scrolled', () => {
  const room = 400;
  const fitted = fitInto(room, columns);
  for (let scrolled = 0; scrolled <= widthOf(fitted) - room; scrolled++) {
    const { start, end } = coversAt(scrolled, room, fitted)!;
    const edges = fitted.map((_, place) => widthOf(fitted.slice(0, place)) - scrolled);
    expect(edges).toContain(start.at + start.width);
    expect(edges).toContain(end.at);
  }
});
