/*
 * Holds the file list of one record, shows the count as a badge and opens the panel on a click.
 * Another type or id throws the old list away and loads a new one. The panel appears once both the
 * click and the list have come, in whichever order.
 */
import { booleanAttribute, Component, inject, Input, type OnChanges, type OnDestroy } from '@angular/core';
import { ArchiveService } from '@core/api/archive.service';
import type { ArchiveData } from '@core/models/archive-file';
import { newRandomId } from '@core/random-id';
import { type Context, SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { Subscription, switchMap, tap } from 'rxjs';
import { ArchiveFragmentComponent } from './archive-fragment.component';

/** The header's button for the files of its record: tells how many there are, and opens them. */
@Component({
  selector: 'app-archive-button',
  imports: [ArchiveFragmentComponent, ButtonComponent],
  template: `
    <lg-button
      icon="archive"
      hint="Archive"
      tone="purple"
      popup="dialog"
      [id]="archiveButtonId"
      [badge]="fileCount"
      [expanded]="showArchivePanel"
      [disabled]="disabled"
      (click)="archiveClick()"
    />
    @if (showArchivePanel && archiveData) {
      <app-archive-fragment
        [objectType]="objectType"
        [objectId]="objectId"
        [targetId]="archiveButtonId"
        [businessUser]="context!.businessUser"
        [financialYear]="context!.financialYear"
        [archiveData]="archiveData"
        (close)="showArchivePanel = false"
      />
    }
  `,
})
export class ArchiveButtonComponent implements OnChanges, OnDestroy {
  @Input({ required: true }) objectType = '';
  @Input({ required: true }) objectId = 0;
  @Input({ transform: booleanAttribute }) disabled = false;

  /**
   * Ties the popover to this very button: the button takes it as its id and the panel as its
   * target.
   */
  protected readonly archiveButtonId = newRandomId();
  protected showArchivePanel = false;
  /** The list is shared with the panel and the viewer, which change it in place. */
  protected archiveData: ArchiveData | null = null;
  /**
   * Filled in `load` before the list is requested. The template's `context!` relies on that order,
   * as the panel is rendered only with a list.
   */
  protected context: Context | null = null;
  private readonly archiveService = inject(ArchiveService);
  private readonly sessionService = inject(SessionService);
  /**
   * The empty subscription lets `load` and `ngOnDestroy` unsubscribe even if nothing was ever
   * requested.
   */
  private loading = Subscription.EMPTY;
  private shownObject = '';

  /**
   * Runs for a change of `disabled` too, which must neither reload the list nor close the panel.
   * Hence the comparison of type and id as one key, such as `A 7`.
   */
  ngOnChanges(): void {
    const object = `${this.objectType} ${this.objectId}`;
    if (object === this.shownObject) return;
    this.shownObject = object;
    this.showArchivePanel = false;
    this.load();
  }

  ngOnDestroy(): void {
    this.loading.unsubscribe();
  }

  /**
   * If the list is missing, because its request failed or is still running, it is requested anew;
   * the panel then follows when the list arrives.
   */
  archiveClick(): void {
    if (!this.archiveData) this.load();
    this.showArchivePanel = true;
  }

  /**
   * Three entries of which one is still uploading give 2; without a list the count is 0.
   */
  protected get fileCount(): number {
    return this.archiveData?.files.filter(({ uploading }) => !uploading).length ?? 0;
  }

  private load(): void {
    // Otherwise a slow answer for the former record could overwrite the list of the new one.
    this.loading.unsubscribe();
    this.archiveData = null;
    // Id 0 asks for nothing: the list stays null, and so a click shows no panel.
    if (!this.objectId) return;
    this.loading = this.sessionService
      .context()
      .pipe(
        tap((context) => (this.context = context)),
        switchMap(({ businessUser, financialYear }) =>
          this.archiveService.list(businessUser.business, financialYear, { type: this.objectType, id: this.objectId }),
        ),
      )
      .subscribe((data) => (this.archiveData = data));
  }
}
