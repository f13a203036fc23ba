/*
 * Drives FolderTree without a component or a server. The host made here keeps each request open
 * until the test answers it, and notes each save as one line of text. Opening a tree shows its
 * root, which at once asks for the products that its cache lacks. Tests that share or empty a
 * cache hand in their own; the others start with an empty one.
 */
import type { SavedFolder } from '@common/product-folders';
import { Product } from '@core/models/product';
import { of, Subject } from 'rxjs';
import { FolderTree, type ProductCache } from './folder-tree';
import type { FolderData, Tile } from './quick-access-folder';

const product = (id: number) => new Product({ id, name: `P${id}` });
const data = {
  folders: [{ name: 'A', folders: [{ name: 'B', items: [2] }], items: [1] }, { name: 'C' }],
  items: [1, 3],
};
/**
 * Folders come before items: the data above reads Root(A(B(2),1),C(),1,3).
 */
const drawn = ({ name, folders, items }: SavedFolder): string => `${name}(${[...folders.map(drawn), ...items]})`;

function treeOf(given: FolderData, productCache: ProductCache = new Map()) {
  const asked: { ids: number[]; answer: Subject<Product[]> }[] = [];
  const saved: string[] = [];
  const tree = new FolderTree({
    productCache,
    // push returns the new length, so one less is the index of the request just noted.
    fetch: (ids) => asked[asked.push({ ids, answer: new Subject() }) - 1].answer,
    loaded: (products) => products.forEach((one) => productCache.set(one.id, one)),
    save: (root) => saved.push(drawn(root)),
  });
  tree.open(given);
  return { tree, asked, saved };
}

// Names and path are read letter by letter: 'A3' chooses folder A and product 3, 'AB' goes into A
// and then into B. A folder can't come into itself or below itself, so those two rows keep the
// tree as it was. In the last row A already holds product 1, which therefore stays in the root
// while 3 moves.
it.each([
  ['copy', 'A', '', 'Root(A(B(2),1),C(),A(B(2),1),1,3)'],
  ['cut', 'A', '', 'Root(C(),A(B(2),1),1,3)'],
  ['cut', 'A3', 'C', 'Root(C(A(B(2),1),3),1)'],
  ['cut', 'A', 'A', 'Root(A(B(2),1),C(),1,3)'],
  ['cut', 'A', 'AB', 'Root(A(B(2),1),C(),1,3)'],
  ['cut', '13', 'A', 'Root(A(B(2),1,3),C(),1)'],
] as const)('lets one %s %s and paste into "%s"', (mode, names, path, result) => {
  const { tree, saved } = treeOf(data);
  const find = (name: string): Tile =>
    tree.folder.folders.find((one) => one.name === name) ?? tree.folder.items.find(({ id }) => id === Number(name))!;
  tree.mode = mode;
  for (const name of names) tree.toggle(find(name));
  // This also goes back to browsing; until then showFolder would ignore the path.
  tree.selectComplete();
  for (const name of path) tree.showFolder(tree.folder.folders.find((one) => one.name === name)!);
  tree.paste();
  expect([saved, tree.clipboard]).toEqual([[result], null]);
});

it('stays in its folder while tiles are chosen, and deletes them with all below', () => {
  const { tree, saved } = treeOf(data);
  const [a, c] = tree.root.folders;
  tree.mode = 'delete';
  // C is toggled twice and so ends up not chosen. Showing A is then ignored, or the deletion would
  // look for the tiles in the wrong folder.
  [a, c, tree.root.items[0], c].forEach((tile) => tree.toggle(tile));
  tree.showFolder(a);
  tree.deleteSelected();
  tree.addProducts([product(3), product(4)]);
  expect(saved).toEqual(['Root(C(),3)', 'Root(C(),3,4)']);
});

it('asks once for a product, whichever tree shows it, and again only after a failure', () => {
  const cache: ProductCache = new Map();
  const first = treeOf(data, cache);
  const second = treeOf({ items: [3, 5] }, cache);
  first.asked[0].answer.next([product(3)]);
  // The failure takes 5 out of the cache, so it is asked for again. Product 1, which the first
  // answer left out, stays marked as asked for.
  second.asked[0].answer.error(new Error());
  for (const { tree } of [first, second]) tree.showFolder(tree.root);
  expect([first, second].map(({ asked }) => asked.map(({ ids }) => ids))).toEqual([[[1, 3]], [[5], [5]]]);
  expect([first, second].map(({ tree }) => tree.root.items.map(({ name }) => name))).toEqual([
    ['...', 'P3'],
    ['P3', '...'],
  ]);
});

it('shows its products as they are now when it is renewed', () => {
  const cache: ProductCache = new Map();
  const { tree, asked } = treeOf({ items: [1] }, cache);
  asked[0].answer.next([product(1)]);
  cache.clear();
  tree.renew();
  expect(tree.root.items[0].name).toBe('P1');
  asked[1].answer.next([new Product({ id: 1, name: 'Dearer' })]);
  expect(tree.root.items[0].name).toBe('Dearer');
});

it('fills a remote folder when it is first shown', () => {
  const { tree, asked } = treeOf({ folders: [{ remoteItems: of([product(7)]) }] });
  const [remote] = tree.root.folders;
  expect(remote.items).toEqual([]);
  [remote, remote].forEach((folder) => tree.showFolder(folder));
  expect([remote.items.map(({ name }) => name), asked]).toEqual([['P7'], []]);
});
