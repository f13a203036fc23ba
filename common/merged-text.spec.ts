/*
 * Checks how `mergedText` joins what two people wrote from the same text, line by line.
 */
import { expect, it } from 'vitest';
import { mergedText } from './merged-text';

// A row holds the common start, the stored text, the typed one and the result, then perhaps texts
// sent earlier. With "a ta" among those, the stored "ta" counts as the writer's own unfinished
// line and gives way to "tape".
it.each([
  ['alone', 'a b', 'a b', 'a b  c', 'a b  c'],
  ['both at the end', 'a', 'a lawyer', 'a tape', 'a lawyer tape'],
  ['both in an empty note', '', 'lawyer', 'tape', 'lawyer tape'],
  ['above the other', 'a b c', 'a b c d', 'A b c', 'A b c d'],
  ['below the other', 'a b c', 'x y a b c', 'a b C', 'x y a b C'],
  ['a line that the other has changed', 'a b c', 'a b1 c', 'a b2 c', 'a b1 b2 c'],
  ['between lines that the other has changed', 'a b c', 'a1 b c1', 'a b2 c', 'a1 c1 b2'],
  ['a line away, and the other one more', 'a b', 'a b c', 'a', 'a c'],
  ['a line that begins like the other', 'a', 'a tape', 'a tapestry', 'a tape tapestry'],
  ['a line that the other has too', 'a', 'a milk x', 'a  b milk', 'a milk x  b milk'],
  [
    'on from what was stored though its answer was lost',
    'a',
    'a lawyer ta',
    'a tape',
    'a lawyer tape',
    ['a t', 'a ta'],
  ],
  ['on from what was lost on its way', 'a', 'a tape', 'a tapestry', 'a tape tapestry', ['a tapes']],
])('keeps the lines of two people when one writes %s', (_, before, stored, typed, merged, sent: string[] = []) => {
  // Each word stands for a line, so two spaces in a row make an empty line between.
  const lines = (text: string) => text.replaceAll(' ', '\n');
  expect(mergedText(lines(before), lines(stored), lines(typed), sent.map(lines))).toBe(lines(merged));
});
