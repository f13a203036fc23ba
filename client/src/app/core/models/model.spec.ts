/*
 * Checks how models are filled from plain JSON, reduced to the form that is sent, and deep-copied.
 * Each test builds its own objects and shares no state. Round trips come first, then absent
 * against null members, and trees whose nodes point both ways.
 */
import { Account } from './account';
import { Category } from './category';
import { Check } from './check';
import { Contact } from './contact';
import { Document } from './document';
import { deepClone } from './model';
import { Salesman } from './salesman';

it('takes a record over from an answer, with its dates, links and lists', () => {
  // `toIdObject` is on the prototype, so `fill` skips it; once copied, the string would hide the
  // method called below.
  const document = new Document({
    dateTime: '2026-03-21T00:00:00',
    project: { id: 5, title: 'Tower' },
    transactions: [{ id: 1, bank: { id: 7 }, check: { number: '12', payer: { id: 8, code: '3' } }, project: null }],
    futureField: 'kept',
    toIdObject: 'not taken',
  });
  expect(document.dateTime).toEqual(new Date(2026, 2, 21));
  expect(document.project!.displayName).toBe('Tower');
  expect(document.transactions![0].check).toBeInstanceOf(Check);
  expect(document.transactions![0].project).toBeNull();

  const sent = JSON.parse(JSON.stringify(document.toIdObject()));
  expect(sent).toMatchObject({ project: { id: 5 }, futureField: 'kept' });
  expect(sent.transactions[0]).toMatchObject({ id: 1, bank: { id: 7 }, check: { number: '12', payer: { id: 8 } } });
  expect(sent.transactions[0].check.payer).toEqual({ id: 8 });
  // Sending reduces a copy, so the payer here keeps its code.
  expect(document.transactions![0].check!.payer!.code).toBe('3');
});

it('keeps the dates of a model that was stored as JSON', () => {
  // `JSON.stringify` writes a `Date` in UTC with a final Z, unlike the zoneless text given here;
  // both must lead to the same local midnight.
  const stored = JSON.stringify(new Document({ dateTime: '2026-03-21T00:00:00' }));
  expect(new Document(JSON.parse(stored)).dateTime).toEqual(new Date(2026, 2, 21));
});

it('tells what an answer leaves out from what is empty', () => {
  const row = new Document({ id: 1 });
  expect([row.transactions, row.toIdObject().transactions]).toEqual([null, []]);
  // Without JSON the default null stays, and so does an explicit null; only an absent key gives an
  // empty part.
  expect([new Salesman().contact, new Salesman({ contact: null }).contact]).toEqual([null, null]);
  expect(new Salesman({}).contact).toBeInstanceOf(Contact);
});

it('copies and sends a node of a tree without getting lost in it', () => {
  const [root, child, leaf] = ['Goods', 'Tools', 'Drills'].map((name, id) => new Category({ id, name }));
  // Root and child now hold each other, so a copy that didn't remember finished objects would
  // recurse endlessly.
  [child.parent, leaf.parent, root.children, child.children] = [root, child, [child], [leaf]];
  const contact = deepClone(new Contact({ category: { id: 1 } }));
  contact.category = deepClone(leaf);
  expect(contact.category).toMatchObject({ fullPath: 'Goods : Tools : Drills', level: 2 });
  expect(JSON.parse(JSON.stringify(contact)).category).toEqual({ id: 2, name: 'Drills', parentId: 0, path: '' });

  const account = new Account({ id: 3, name: 'Bank', parentPath: 'Assets' });
  account.parent = new Account({ id: 2 });
  expect([account.path, account.levelsString]).toEqual(['Assets : Bank', '2,3']);
});
