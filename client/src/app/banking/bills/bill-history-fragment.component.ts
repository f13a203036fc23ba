/*
 * Shows the earlier bills of one type as rows that can be picked, renamed or deleted. Picking a
 * row only emits it and leaves the rest to the host. Renaming and deleting go to the server first,
 * and the host's list changes once the answer is in, so a row keeps its old state while a call
 * runs. Both calls share the inherited loading flag.
 */
import { Component, EventEmitter, Input, Output } from '@angular/core';
import type { BillHistoryItem } from '@common/calls/banking';
import type { BillType } from '@common/open-banking';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { runRequest } from '@core/run-request';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { IconComponent, type IconName } from '@kit/icons/icon.component';
import { BankScreen } from '../bank-screen';

/** Lists the bills of one type that were looked up before, to be picked again, named or forgotten. */
@Component({
  selector: 'app-bill-history-fragment',
  imports: [ButtonComponent, IconComponent, LocalDigitsPipe, TextBoxComponent],
  template: `
    @for (item of history; track item.param1) {
      <div class="row entry">
        @if (item === editItem) {
          <lg-icon [name]="icon" />
          <lg-text-box
            class="grow"
            title="Title"
            [maxLength]="100"
            [(value)]="title"
            (keydown.enter)="endEditItem(item)"
          />
          <lg-button icon="save" hint="Save" tone="success" [disabled]="loading" (click)="endEditItem(item)" />
          <lg-button icon="close" hint="Cancel" (click)="editItem = null" />
        } @else {
          <button type="button" class="row pick grow" (click)="selected.emit(item)">
            <lg-icon [name]="icon" />
            @if (item.title) {
              <bdi>{{ item.title | localDigits }}</bdi>
            }
            <bdi dir="ltr" [class.quiet]="item.title">{{ item.param1 | localDigits }}</bdi>
          </button>
          <lg-button icon="edit" hint="Edit" (click)="editItem = item; title = item.title" />
          <lg-button icon="trash" hint="Delete" tone="danger" (click)="deleteItem(item)" />
        }
      </div>
    }
  `,
  styleUrl: '../banking.scss',
})
export class BillHistoryFragmentComponent extends BankScreen {
  /** The history, which is the host's own list: it is changed in place. */
  @Input({ required: true }) history: BillHistoryItem[] = [];
  @Input({ required: true }) type!: BillType;
  @Input({ required: true }) icon!: IconName;
  @Output() readonly selected = new EventEmitter<BillHistoryItem>();
  /**
   * Compared by identity with the rows, so at most one row is being edited at a time.
   */
  protected editItem: BillHistoryItem | null = null;
  /**
   * A draft apart from the item, so that Cancel leaves the item's own title as it was.
   */
  protected title = '';

  /**
   * The title is copied before the call, so typing on while it runs can't make the row differ from
   * what was sent. In the request the new title comes after the spread item and so replaces its
   * old one.
   */
  protected endEditItem(item: BillHistoryItem): void {
    const { title, type } = this;
    runRequest(
      this.api.editBillHistory(this.business, this.financialYear, { type, ...item, title }),
      (on) => (this.loading = on),
      () => {
        item.title = title;
        // By now another row may have been opened for editing, and that one must stay open.
        if (this.editItem === item) this.editItem = null;
      },
    );
  }

  protected deleteItem(item: BillHistoryItem): void {
    const { history, type } = this;
    // The list is held from before the call, as the host may hand over a new one meanwhile. The
    // check for the item matters: for a missing one indexOf gives -1, and splice(-1, 1) would
    // remove the last row instead.
    runRequest(
      this.api.deleteBillHistory(this.business, this.financialYear, { type, param1: item.param1 }),
      (on) => (this.loading = on),
      () => history.includes(item) && history.splice(history.indexOf(item), 1),
    );
  }
}
