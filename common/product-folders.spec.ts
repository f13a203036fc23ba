/*
 * Checks three-way merging: each case has the tree somebody knew, the one stored meanwhile, their
 * own, and the result due. The short texts become folders, then JSON, which mergedTree takes and
 * returns.
 */
import { expect, it } from 'vitest';
import { mergedTree, type SavedFolder } from './product-folders';

/** A tree as `1 2 Tea(3 4 Green(5)) Pens()`. */
function tree(text: string): SavedFolder {
  const root: SavedFolder = { name: 'Root', folders: [], items: [] };
  // The folders still open, innermost last: it takes the next number or folder until its bracket
  // closes.
  const path = [root];
  for (const [word] of text.matchAll(/\d+|[a-z]+\(|\)/gi)) {
    const folder = path.at(-1)!;
    if (word === ')') path.pop();
    else if (/\d/.test(word)) folder.items.push(Number(word));
    else path.push(folder.folders[folder.folders.push({ name: word.slice(0, -1), folders: [], items: [] }) - 1]);
  }
  return root;
}

it.each([
  ['nobody else has changed anything', '1 Tea(3) Pens()', '1 Tea(3) Pens()', 'Pens() Tea(3) 1', 'Pens() Tea(3) 1'],
  [
    'each has added something',
    '1 Tea(3)',
    '1 2 Tea(3) Pens(7)',
    '1 4 Tea(3 5 Green(6))',
    '1 2 4 Tea(3 5 Green(6)) Pens(7)',
  ],
  [
    'both have added the same, or one try has been stored before',
    'Tea(3)',
    'Tea(3) Pens(7)',
    'Tea(3) Pens(7 8)',
    'Tea(3) Pens(7 8)',
  ],
  ['each has deleted something', '1 2 Tea(3) Pens(7)', '2 Pens(7)', '1 Tea(3)', ''],
  [
    'one has renamed or deleted what the other has filled',
    'Tea(3) Pens(7)',
    'Tea(3 4)',
    'Tee(3) Pens(7 8)',
    'Tea(4) Tee(3) Pens(8)',
  ],
  ['several folders have one name', 'New(1) New(2)', 'New(1) New(2) New(3)', 'New(2)', 'New(2) New(3)'],
])('keeps what everybody has changed where %s', (_, before, stored, own, merged) => {
  const texts = [before, stored, own].map((text) => JSON.stringify(tree(text)));
  // Order counts in arrays: what is stored comes first, then what only the own tree has, so Tea
  // stands before Tee and Pens.
  expect(JSON.parse(mergedTree(texts[0], texts[1], texts[2]))).toEqual(tree(merged));
});

it('takes the new tree where there was none, or something else', () => {
  const own = JSON.stringify(tree('1'));
  // Texts are compared, so the third, which is really merged, also needs the keys in the order
  // that tree() gives them.
  expect(['', '[', JSON.stringify(tree(''))].map((stored) => mergedTree('', stored, own))).toEqual([own, own, own]);
});
