import { moveItemInArray } from '@angular/cdk/drag-drop';
import { Component } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FloatingButtonComponent } from '@kit/layers/floating-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { ProgressComponent } from '@kit/layers/progress.component';
import { ScrollViewComponent } from '@kit/layers/scroll-view.component';
import { SkeletonComponent } from '@kit/layers/skeleton.component';
import { type Reorder, SortableListComponent } from '@kit/layers/sortable-list.component';
import { StateComponent } from '@kit/layers/state.component';
import { ToolbarComponent } from '@kit/layers/toolbar.component';

@Component({
  imports: [
    ButtonComponent,
    FloatingButtonComponent,
    ProgressComponent,
    ScrollViewComponent,
    SkeletonComponent,
    SortableListComponent,
    StateComponent,
    ToolbarComponent,
  ],
  template: `
    <section>
      <h2>Toolbar</h2>
      <lg-toolbar [items]="commands"><b>Title</b></lg-toolbar>
      <lg-toolbar class="narrow" [items]="commands"><b>Title</b></lg-toolbar>
    </section>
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
    <section>
      <h2>Scroll view</h2>
      <lg-scroll-view [height]="80">
        @for (column of columns.concat(columns); track $index) {
          <p>{{ column }}</p>
        }
      </lg-scroll-view>
    </section>
    <lg-floating-button [items]="commands.slice(0, 1)" />
  `,
  styles: `
    .narrow {
      width: 300px;
    }
  `,
})
export default class ListsPage {
  protected readonly columns = ['Number', 'Date', 'Contact', 'Amount'];
  protected readonly commands: MenuItem[] = [
    { text: 'Add', icon: 'plus', tone: 'success' },
    { text: 'Edit', icon: 'edit' },
    { text: 'Print', icon: 'print' },
    { text: 'Delete', icon: 'trash', tone: 'danger' },
  ];

  protected move({ from, to }: Reorder) {
    moveItemInArray(this.columns, from, to);
  }
}
