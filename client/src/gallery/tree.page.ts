/*
 * Shows a tree built from a flat list, once with search and a chosen item, once with check boxes.
 * A click or a hold stores the item in `chosen`, which goes back into the first tree as its
 * selection.
 */
import { Component } from '@angular/core';
import { TreeComponent } from '@kit/tree/tree.component';

/**
 * A function, so that each tree gets objects of its own and shares no state with the other.
 */
const folders = () => [
  { id: 1, parentId: 0, text: 'Archive', expanded: true },
  { id: 2, parentId: 1, text: 'Contacts' },
  { id: 3, parentId: 1, text: 'Invoice', expanded: true },
  { id: 4, parentId: 3, text: 'Sales' },
  { id: 5, parentId: 3, text: 'Purchase' },
  { id: 6, parentId: 0, text: 'Documents' },
];

@Component({
  imports: [TreeComponent],
  template: `
    <section>
      <h2>Tree</h2>
      <lg-tree
        label="Archive"
        searchEnabled
        [items]="plain"
        [selectedItem]="chosen"
        (itemClick)="chosen = $event.itemData"
        (itemHold)="chosen = $event.itemData"
      />
    </section>
    <section>
      <h2>With check boxes</h2>
      <lg-tree label="Reports" showCheckBoxes [expandOnClick]="false" [items]="ticked" />
    </section>
  `,
})
export default class TreePage {
  protected readonly plain = folders();
  protected readonly ticked = folders();
  protected chosen: unknown = null;
}
