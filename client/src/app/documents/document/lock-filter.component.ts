import { Component, Input } from '@angular/core';
import { ButtonComponent } from '@kit/buttons/button.component';
import type { GridApi } from '@kit/types';

/** The filter of the lock column: each click leads on, from all documents to the locked ones to the others. */
@Component({
  selector: 'app-lock-filter',
  imports: [ButtonComponent],
  template: `
    <lg-button
      [icon]="locked === false ? 'unlock' : 'lock'"
      [hint]="locked === null ? 'Lock-Filter' : locked ? 'Locked' : 'Not-Locked'"
      [tone]="locked === null ? 'normal' : 'purple'"
      [look]="locked === null ? 'text' : 'tint'"
      (click)="next()"
    />
  `,
  styles: `
    :host {
      --lg-icon-button: 24px;
      display: flex;
      justify-content: center;
    }
  `,
})
export class LockFilterComponent {
  @Input({ required: true }) grid!: GridApi;

  protected get locked(): boolean | null {
    return this.grid.columnOption('locked', 'filterValue') ?? null;
  }

  protected next(): void {
    this.grid.columnOption('locked', 'filterValue', this.locked === false ? undefined : !this.locked);
  }
}
