import { DestroyRef, Directive, EventEmitter, inject, Input, type OnInit, Output } from '@angular/core';
import { Router } from '@angular/router';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import type { MasterDataApi } from '@core/api/entity-api';
import type { HttpRequest } from '@core/http-request';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { notifySuccess } from '@kit/layers/notify';
import type { HistoryType } from '../app-header/history-areas';
import { IntroService, type Tour } from '../tours/intro.service';
import { UnsavedChangesTracker } from '../unsaved-changes/unsaved-changes-tracker';

/** The description of an entity's editor. */
export interface EntityEditorConfig<T> {
  title: string;
  api: MasterDataApi<T>;
  /** The record's type in its history and among attached files. */
  objectType: HistoryType;
  /** Under which its notes lie; without it the record takes neither notes nor files. */
  noteKey?(record: T): string;
  savePermission: Permission;
  /** What the user is told after a save. */
  saved: string;
  create(): T;
  /** In place of the service's `save`. */
  send?(record: T): HttpRequest<T>;
  /** Explains the editor in a new business. */
  tour?: Tour;
  /** What the record is called, where newcomers are asked after a save whether they have another one. */
  another?: string;
}

/**
 * What every editor of master data takes, tells and does. Each adds its description, its form, and an input with the
 * record's name that calls `open`.
 */
@Directive()
export abstract class EntityEditor<T extends { id: number; code?: string }> implements OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** Off in the popups of selects, which want one record. */
  @Input() showNew = true;
  @Input() showHistory = true;
  /** The page that holds the editor, which is asked before it is left. */
  @Input() formDataChange: UnsavedChangesTracker | null = null;
  @Output() readonly cancelClicked = new EventEmitter<void>();
  /** With the record as the server has saved it. */
  @Output() readonly afterSaved = new EventEmitter<T>();

  abstract readonly config: EntityEditorConfig<T>;
  record!: T;
  loading = false;
  automaticCode = true;
  /** The code that "Automatic" brings back: none in a record that was new when the editor opened. */
  initialCode = '';
  /** Made from the record as it was saved: a code that is being typed has no notes. */
  noteKey = '';
  private readonly uiHelperService = inject(UiHelperService);
  readonly mobile = this.uiHelperService.isMobileVersion();
  protected readonly sessionService = inject(SessionService);
  protected readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  protected readonly destroyRef = inject(DestroyRef);
  private readonly ownTracker = new UnsavedChangesTracker();
  private showFirstTimeMessage = false;

  ngOnInit(): void {
    // The record may have come before the tracker.
    if (this.record) return this.tracker.resetSnapshot(this.record);
    this.newRecord();
    setTimeout(() => this.showIntro());
  }

  get maySave(): boolean {
    return this.businessUser.hasPermission(this.config.savePermission);
  }

  get tracker(): UnsavedChangesTracker {
    return this.formDataChange ?? this.ownTracker;
  }

  /** Calls back when a new record has been started. */
  newClick(started: () => void): void {
    this.tracker.requestNew(this.messageBox).subscribe(() => (this.newRecord(), started()));
  }

  /** Pages are asked about by the guard; an editor in a popup asks itself. */
  cancel(): void {
    if (this.formDataChange) this.cancelClicked.emit();
    else this.tracker.requestLeave(this.messageBox).subscribe((leave) => leave && this.cancelClicked.emit());
  }

  newRecord(): void {
    this.automaticCode = true;
    this.open(this.config.create());
  }

  /** Sends a record whose form is right. */
  save(): void {
    if (this.loading) return;
    this.loading = true;
    const { api, saved, send } = this.config;
    const request = send?.(this.record) ?? api.save(this.businessUser.business, this.financialYear, this.record);
    this.tracker.follow(request).subscribe({
      next: (record) => {
        this.loading = false;
        this.take(record);
        notifySuccess(saved, 2000);
        if (this.showFirstTimeMessage) this.askForAnother();
        this.afterSaved.emit(record);
      },
      error: () => (this.loading = false),
    });
  }

  private showIntro(): void {
    const { tour, another } = this.config;
    if (!tour) return;
    const intro = new IntroService(this.sessionService, this.uiHelperService, this.destroyRef);
    this.showFirstTimeMessage = this.showNew && !!another && intro.isFirstTime(tour.id);
    // The last step is about the button for the next record.
    intro.start(this.showNew ? tour : { ...tour, steps: tour.steps.slice(0, -1) });
  }

  private askForAnother(): void {
    this.messageBox.show({
      title: 'I-Saved',
      text: 'I-Register-Another',
      textParams: [translator().translate(this.config.another)],
      type: 2,
      onYes: () => this.newRecord(),
      onNo: () => void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, PageUrl.Dashboard)),
    });
  }

  /** Without a record the editor begins a new one. */
  protected open(record: T | null): void {
    if (!record) return;
    this.take(record);
    this.initialCode = (record.id && record.code) || '';
  }

  /** Fills in a default that has come late: that is no change of the user's. */
  protected preset(fillIn: () => void): void {
    const changed = this.tracker.hasChangedDiscardTime();
    fillIn();
    if (!changed) this.tracker.resetSnapshot(this.record);
  }

  private take(record: T): void {
    this.record = record;
    this.noteKey = this.config.noteKey?.(record) ?? '';
    this.tracker.resetSnapshot(record);
  }
}
