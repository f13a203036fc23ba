/*
 * Shows a sortable list, progress with and without a value, placeholder and message states, and a
 * floating button. Just the sortable list has behaviour of its own here: it reports a drag as two
 * positions, and the page reorders the array that the list is bound to.
 */
import { moveItemInArray } from '@angular/cdk/drag-drop';
import { Component } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FloatingButtonComponent } from '@kit/layers/floating-button.component';
import { ProgressComponent } from '@kit/layers/progress.component';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { type Reorder, SortableListComponent } from '@kit/layers/sortable-list.component';
import { StateComponent } from '@kit/layers/state.component';

@Component({
  imports: [
    ButtonComponent,
    FloatingButtonComponent,
    ProgressComponent,
    SkeletonComponent,
    SortableListComponent,
    StateComponent,
  ],
  template: `
    <section>
      <h2>Sortable list</h2>
      <lg-sortable-list [items]="columns" (reorder)="move($event)">
        <ng-template let-column>{{ column }}</ng-template>
      </lg-sortable-list>
    </section>
    <section>
      <h2>Progress</h2>
      <lg-progress />
      <br />
      <lg-progress [value]="40" />
    </section>
    <section>
      <h2>Loading, empty, failed</h2>
      <lg-skeleton [rows]="3" />
      <lg-state text="Nothing-Recorded"><lg-button look="outlined" tone="orange" icon="doc-new" text="New" /></lg-state>
      <lg-state text="Load-Failed" detail="Connection-Error" error>
        <lg-button look="outlined" icon="refresh" text="Try-Again" />
      </lg-state>
    </section>
    <lg-floating-button [items]="[{ text: 'Add', icon: 'plus' }]" />
  `,
})
export default class ListsPage {
  /**
   * `readonly` protects the reference alone; the order of the entries changes with each drag.
   */
  protected readonly columns = ['Number', 'Date', 'Contact', 'Amount'];

  /**
   * The list asks for the move and the page carries it out, in place. Positions count from 0: from
   * 0 to 2 turns Number, Date, Contact, Amount into Date, Contact, Number, Amount.
   */
  protected move({ from, to }: Reorder) {
    moveItemInArray(this.columns, from, to);
  }
}
