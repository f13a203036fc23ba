/*
 * Checks where `flow` ends pages, lowers blocks and splits them. Each test collects the yielded
 * pages and compares their marks, mostly by a thickness that tells the blocks apart.
 */
import { expect, it } from 'vitest';
import { flow } from './flow';
import { flatten } from './marks';

/**
 * The thickness repeats the height, so a block can be recognised among the marks of a page.
 */
const block = (height: number) => ({
  height,
  marks: [{ kind: 'rules' as const, lines: [], thickness: height, color: '' }],
});

it.each([
  [70, [24]],
  [65, [14]],
  // Where it doesn't save a page, nothing gets lower.
  [55, [20, 24]],
])('lets a block get lower on a page of %d mm where that saves a sheet', async (height, ends) => {
  // Together these take 69 mm, or 59 mm with the lower block.
  const items = [
    { ...block(20) },
    { ...block(25), withNext: true },
    { ...block(24), lower: block(14), withNext: true },
  ];
  const pages = [];
  for await (const page of flow(items, height)) pages.push(page);
  expect(pages.map((marks) => JSON.stringify(marks.at(-1)))).toEqual(
    ends.map((end) => expect.stringContaining(`"thickness":${end}`)),
  );
});

it('takes a heading along to the page on which a row that fits on none begins', async () => {
  const pages = [];
  // The row can't fit on any page, so it is split after the heading: 85 mm of it, then 65 mm.
  for await (const page of flow([block(40), { ...block(15), withNext: true }, block(150)], 100)) pages.push(page);
  expect(pages.map((marks) => marks.length)).toEqual([1, 2, 1]);
});

it.each([
  ['with the last row', 45, [[30], [10, 20, 45, 14]]],
  [
    'without it where all fit on no page',
    60,
    [
      [30, 20],
      [60, 24],
    ],
  ],
])('signs on the page of the totals, %s', async (_, totals, expected) => {
  // With totals of 45, the opening of 10 leaves room only for the lower block: 10 + 20 + 45 + 14 =
  // 89.
  const items = [
    block(30),
    { ...block(20), withNext: true, opening: () => block(10) },
    { ...block(totals), withNext: true, parting: true },
    { ...block(24), lower: block(14), withNext: true, parting: true },
  ];
  const pages = [];
  for await (const page of flow(items, 95))
    pages.push(flatten(page).map((mark) => 'thickness' in mark && mark.thickness));
  expect(pages).toEqual(expected);
});

it('closes a page that ends within a row, and begins the next with what that row has added', async () => {
  const around = { opening: () => block(10), resumed: () => block(12), closing: () => block(14), reserve: 14 };
  const pages = [];
  for await (const page of flow([{ ...block(150), ...around }], 100))
    pages.push(flatten(page).map((mark) => 'thickness' in mark && mark.thickness));
  // The reserve leaves 86 mm for the first part. Splitting keeps a mark's thickness, so both parts
  // show 150.
  expect(pages).toEqual([
    [150, 14],
    [12, 150],
  ]);
});
