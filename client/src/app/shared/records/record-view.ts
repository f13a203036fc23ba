import { Directive, EventEmitter, type OnInit, Output } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { isOvertaken, isUnanswered } from '@core/http-request';
import { notifyWarning } from '@kit/layers/notify';
import type { Observable } from 'rxjs';
import { type RecordConfig, RecordScreen } from './record-screen';
import type { View } from './views';

export interface RecordViewConfig<T> extends RecordConfig<T> {
  id: number;
  load(id: number): Observable<T>;
  /** The address of the editor's page, which is offered to holders of `savePermission`. */
  editUrl?: string;
  /** Whether the editor opens in a new window and the view stays; phones have no such thing. */
  editInNewWindow?: boolean;
}

/** The base of read-only views, around `app-record-view`: loads its record once, and closes when the server refuses it. */
@Directive()
export abstract class RecordView<T extends { id: number }>
  extends RecordScreen<T, RecordViewConfig<T>>
  implements OnInit, View
{
  @Output() readonly closeClick = new EventEmitter<void>();

  ngOnInit(): void {
    const { id, viewPermission } = this.config;
    // The member is told, or whoever clicked on a number would see nothing happen.
    if (!this.may(viewPermission)) notifyWarning('Unauthorized-Access');
    if (!id || !this.may(viewPermission)) return this.back();
    this.fetchRecord();
  }

  fetchRecord(): void {
    this.lost = false;
    this.config
      .load(this.config.id)
      .pipe(takeUntilDestroyed(this.destroyRef))
      .subscribe({
        next: (record) => {
          this.record = record;
          this.initUI();
          this.initializing = false;
        },
        error: (failure) => {
          this.lost = isUnanswered(failure);
          if (isOvertaken(failure) || (this.initializing && !this.lost)) this.back();
        },
      });
  }

  /** Shows the record as it is now where a call failed because somebody else was quicker. */
  protected override run<A>(request: Observable<A>, done?: (answer: A) => void): void {
    super.run(request, done, () => this.fetchRecord());
  }

  /** Builds what the screen shows of `record`. */
  protected initUI(): void {}

  back(): void {
    this.closeClick.emit();
  }

  override get showEdit(): boolean {
    const { editUrl, editInNewWindow, savePermission } = this.config;
    return this.id > 0 && !!editUrl && this.may(savePermission) && !(editInNewWindow && this.mobile);
  }

  override editClick(): void {
    const address = this.address(`${this.config.editUrl}/${this.id}`);
    if (this.config.editInNewWindow) return void window.open(address, '_blank');
    this.back();
    void this.router.navigateByUrl(address);
  }
}
