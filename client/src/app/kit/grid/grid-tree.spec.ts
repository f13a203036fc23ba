/*
 * Checks that GridTree arranges the same tree alike from both shapes of data. Each case narrows
 * the tree to the rows found, arranges it with the open keys and compares the result as one line
 * of text, then the rows whose figures count.
 */
import { GridTree, type TreeShape } from './grid-tree';

interface Row {
  id: string;
  parent?: string;
  children?: Row[];
}

/**
 * Here b2 stands before its parent and before b1, so the cases show that parents needn't come
 * first and that unsorted children keep the list's order.
 */
const flat: Row[] = [{ id: 'b2', parent: 'b' }, { id: 'b' }, { id: 'b1', parent: 'b' }, { id: 'x', parent: 'b1' }];
const nested: Row[] = [{ id: 'b', children: [{ id: 'b2' }, { id: 'b1', children: [{ id: 'x' }] }] }];

describe.each<[string, Row[], TreeShape]>([
  ['rows that name their parents', flat, { parentField: 'parent' }],
  ['rows that hold their children', nested, { childrenField: 'children' }],
])('a tree list of %s', (_, rows, shape) => {
  // In the expected text each dot is a level, "-" an open row, "+" a closed one, and no sign a row
  // without children shown.
  it.each([
    ['opens only what is asked for', /./, ['b'], false, '-b|.b2|.+b1|a', 'ab'],
    ['keeps an open row shut in below a closed one', /./, ['b1'], false, '+b|a', 'ab'],
    ['sorts children among themselves', /./, ['b', 'b1'], true, 'a|-b|.-b1|..x|.b2', 'ab'],
    ['shows what was found below its parents', /x/, ['b', 'b1'], false, '-b|.-b1|..x', 'x'],
    ['gives no arrow to a row whose children the filter hides', /b1/, ['b', 'b1'], false, '-b|.b1', 'b1'],
  ])('%s', (_, sought, open, sorted, expected, summed) => {
    // The parent of "a" is not in the list.
    const tree = new GridTree([...rows, { id: 'a', parent: 'gone' }], shape, ({ id }) => id);
    const found = tree.rows.filter(({ id }) => sought.test(id));
    tree.narrow(found, sorted ? [{ selector: 'id', desc: false }] : null);
    const lines = tree.arrange(open).map((row) => {
      const { level, expanded } = tree.branchOf(row)!;
      return '.'.repeat(level) + (expanded === null ? '' : expanded ? '-' : '+') + row.id;
    });
    expect(lines.join('|')).toBe(expected);
    // Only found rows with no found row above them count: the search for x draws b and b1 too, yet
    // yields x alone.
    expect(
      tree.highest
        .map(({ id }) => id)
        .sort()
        .join(''),
    ).toBe(summed);
  });
});
