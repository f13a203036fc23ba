import { booleanAttribute, Directive, inject, Input } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { Permission } from '@common/permission';
import type { MasterDataApi } from '@core/api/entity-api';
import type { HttpRequest } from '@core/http-request';
import { PageUrl } from '@core/page-url';
import { UiHelperService } from '@core/ui-helper.service';
import { type Observable, of } from 'rxjs';
import type { HistoryType } from '../app-header/history-areas';
import { IntroService, type Tour } from '../tours/intro.service';
import { RecordEditor, type RecordEditorConfig } from './record-editor';

/** The description of an editor of master data. */
export interface EntityConfig<T> {
  title: Message;
  api: MasterDataApi<T>;
  /** The page that Back opens. */
  listUrl: string;
  /** The record's type in its history and among attached files. */
  type: HistoryType;
  /**
   * The prefix of the record's notes, before its code: "bank-". Without it the record takes neither notes nor files.
   */
  notePrefix?: string;
  savePermission: Permission;
  /** The message after a save. */
  saved: Message;
  /** Makes a new record; it is given the one that was shown before. */
  create(previous: T | undefined): T;
  /** Saves the record, in place of the service's `save`. */
  save?(record: T): HttpRequest<T>;
  /** The tour that explains the editor in a new business. */
  tour?: Tour;
  /** The name of such a record, where newcomers are asked after a save whether they have another one. */
  another?: string;
}

/** The base of editors of master data: each is a page, and stands in the popups of selects. */
@Directive()
export abstract class EntityEditor<T extends { id: number; code?: string }> extends RecordEditor<T> {
  /**
   * Whether the editor stands over another page: then it edits one record, and tells its host by `saved` and `close`.
   */
  @Input({ transform: booleanAttribute }) popup = false;
  /** The id of the record that a popup edits; 0 for a new one. */
  @Input() recordId = 0;
  /** The name with which the new record of a popup begins: what was typed where none was found. */
  @Input() name = '';

  protected override readonly isOfYear = false;
  protected abstract readonly entity: EntityConfig<T>;
  private readonly uiHelperService = inject(UiHelperService);
  private isNewcomer = false;

  override ngOnInit(): void {
    this.resetCache = !this.popup;
    super.ngOnInit();
  }

  protected describe(): RecordEditorConfig<T> {
    const { business, financialYear, entity, popup } = this;
    const { api, type, listUrl, notePrefix, ...config } = entity;
    return {
      save: (record) => api.save(business, financialYear, record),
      ...config,
      listUrl: popup ? undefined : listUrl,
      historyType: type,
      archiveType: type,
      notePrefix: notePrefix ?? '',
      load: (id) => api.get(business, financialYear, id),
    };
  }

  /** The name of master data says more than its code, and stands right below. */
  override get title(): Message {
    return this.heading;
  }

  /** Notes lie under the code as it was saved: one that is being typed has none. */
  override get noteKey(): string {
    return this.config.notePrefix + this.initialNumber;
  }

  override get showAttached(): boolean {
    return super.showAttached && !!this.config.notePrefix;
  }

  override get showCollapse(): boolean {
    return false;
  }

  override get showNew(): boolean {
    return super.showNew && !this.popup;
  }

  protected override first(): Observable<T | null> {
    const id = this.popup ? this.recordId : this.routeId;
    return id ? this.config.load(id) : of(null);
  }

  protected override start(record: T | null): void {
    super.start(record);
    if (!record) setTimeout(() => this.showIntro());
  }

  protected override afterSave(): void {
    if (this.isNewcomer) this.askForAnother();
  }

  private showIntro(): void {
    const { tour, another } = this.entity;
    if (!tour) return;
    const intro = new IntroService(this.session, this.uiHelperService, this.destroyRef);
    this.isNewcomer = !this.popup && !!another && intro.isFirstTime(tour.id);
    // A popup leaves out the last step, which is about the button for the next record.
    intro.start(this.popup ? { ...tour, steps: tour.steps.slice(0, -1) } : tour);
  }

  private askForAnother(): void {
    this.messageBox.show({
      title: 'I-Saved',
      text: 'I-Register-Another',
      textParams: [translator().translate(this.entity.another)],
      type: 2,
      onYes: () => this.begin(),
      onNo: () => void this.router.navigateByUrl(this.address(PageUrl.Dashboard)),
    });
  }
}
