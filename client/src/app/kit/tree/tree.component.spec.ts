/*
 * Checks the tree by its rendered rows and by what it writes into the records. `show` creates the
 * component with the given inputs and returns functions that render anew before they read the
 * rows. Tests that look at the focus put the element into the document first and remove it at the
 * end.
 */
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { TreeComponent } from './tree.component';

/**
 * Makes new records at each call, since the tree writes `expanded` and `selected` into them.
 * Parent 0 names no record, so Assets and Debts stand at the top.
 */
const accounts = () => [
  { id: 1, parentId: 0, text: 'Assets', expanded: true },
  { id: 2, parentId: 1, text: 'Banks' },
  { id: 3, parentId: 2, text: 'Mellat' },
  { id: 4, parentId: 1, text: 'Cash' },
  { id: 5, parentId: 0, text: 'Debts' },
];

function show(inputs: Record<string, unknown>) {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(TreeComponent<any>);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const nodes = () => {
    // Tests change records in place, which sets no input, so the view is marked before each look.
    fixture.changeDetectorRef.markForCheck();
    fixture.detectChanges();
    return [...fixture.nativeElement.querySelectorAll('[role=treeitem]')] as HTMLElement[];
  };
  const texts = () => nodes().map((node) => node.textContent!.trim());
  return { fixture, nodes, texts };
}

describe('lg-tree', () => {
  it('opens and closes by click, and shows records that are added', () => {
    const items = accounts();
    const { nodes, texts } = show({ items });
    expect(texts()).toEqual(['Assets', 'Banks', 'Cash', 'Debts']);
    nodes()[1].click();
    // The array stays the same one: the tree must notice the added record without a new input.
    items.push({ id: 6, parentId: 2, text: 'Saman' });
    expect(texts()).toEqual(['Assets', 'Banks', 'Mellat', 'Saman', 'Cash', 'Debts']);
    nodes()[0].click();
    expect(texts()).toEqual(['Assets', 'Debts']);
  });

  // A match keeps the nodes above it, as with “mell”, and those below it, as with “bank”. Words
  // found only in two different records, as in “mellat cash”, match nothing.
  it.each([
    ['mell', ['Assets', 'Banks', 'Mellat']],
    ['bank', ['Assets', 'Banks', 'Mellat']],
    ['de bts', ['Debts']],
    ['mellat cash', []],
  ])('finds by the words of “%s”, and shows what is above and below', (searchValue, found) => {
    expect(show({ items: accounts(), searchValue }).texts()).toEqual(found);
  });

  // Names that begin with the letters go first; “ellat” begins none, so a name that holds it is
  // taken. With “x” nothing fits and the focus stays on Assets.
  it.each([
    ['c', 'Cash'],
    ['me', 'Mellat'],
    ['ellat', 'Mellat'],
    ['x', 'Assets'],
  ])('leads to a record by the letters “%s”, also in a closed branch', async (letters, name) => {
    const { fixture, nodes } = show({ items: accounts() });
    document.body.append(fixture.nativeElement);
    nodes()[0].focus();
    for (const key of letters) {
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
      nodes();
      // The focus moves only after the render that shows the opened branch, and the next key goes
      // to the focused row.
      await fixture.whenStable();
    }
    expect(document.activeElement!.textContent!.trim()).toBe(name);
    fixture.nativeElement.remove();
  });

  // With no selection, Assets is passed over, being open and refused by `id > 2`, and closed Banks
  // is next. Nothing follows Debts, so it keeps the focus.
  it.each([
    [undefined, 'Banks'],
    ['Cash', 'Debts'],
    ['Debts', 'Debts'],
  ])('leads on from %s to %s, past the open branch', (selected, next) => {
    const items = accounts();
    const { fixture, nodes } = show({ items, selectedItem: items.find(({ text }) => text === selected) });
    document.body.append(fixture.nativeElement);
    nodes();
    fixture.componentInstance.enter(({ id }) => id > 2);
    expect(document.activeElement!.textContent!.trim()).toBe(next);
    fixture.nativeElement.remove();
  });

  it('ticks what lies below a node, and writes it into the records', () => {
    const items: { id: number; selected?: boolean }[] = accounts();
    const { nodes } = show({ items, showCheckBoxes: true, expandOnClick: false });
    nodes()[1].click();
    expect(items.map(({ selected }) => !!selected)).toEqual([false, true, true, false, false]);
    // Mellat is ticked but has no row, as Banks is closed. Assets is mixed: Banks is ticked, Cash
    // isn't.
    expect(nodes().map((node) => node.ariaChecked)).toEqual(['mixed', 'true', 'false', 'false']);
  });
});
