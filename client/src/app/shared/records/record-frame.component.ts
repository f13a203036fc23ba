import { NgTemplateOutlet } from '@angular/common';
import {
  afterNextRender,
  booleanAttribute,
  Component,
  ContentChild,
  type DoCheck,
  ElementRef,
  inject,
  Injector,
  Input,
  type TemplateRef,
} from '@angular/core';
import { TranslatePipe } from '@core/localization/pipes';
import { hearReader } from '@core/saving';
import { enterField, isUnfilled } from '@kit/editors/type-on';
import { ActionSheetComponent } from '@kit/layers/action-sheet.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import type { CurrencySetting } from '../currency-table/exchange-rates.service';
import { FirstLoadComponent } from '../first-load.component';
import type { RecordScreen } from './record-screen';

export type FrameTemplates = Partial<Record<'body' | 'buttons' | 'more', TemplateRef<unknown>>>;

/**
 * The header of a record's screen and, once the record is there, its `#body`, whose fields are checked together.
 * `#buttons` and `#more` add the screen's own commands to the header. `padded` is for a plain form.
 */
@Component({
  selector: 'app-record-frame',
  imports: [ActionSheetComponent, AppHeaderComponent, FirstLoadComponent, NgTemplateOutlet, TranslatePipe],
  hostDirectives: [ValidationGroupDirective],
  template: `
    @let config = screen.config;
    @let currency = screen.currencySetting;
    <app-app-header
      [title]="screen.title"
      [subtitle]="config.subtitle ?? ''"
      [applyTitle]="!popup"
      [loading]="screen.loading"
      [changed]="screen.changed"
      [showMore]="!!templates.more && !screen.initializing && screen.showMore"
      [showPrint]="screen.showPrint"
      [showPdf]="screen.showPdf"
      [showExcel]="screen.showExcel"
      [showHistory]="screen.showHistory"
      [historyObjectType]="config.historyType ?? null"
      [historyObjectId]="screen.id"
      [showCurrency]="!!currency"
      [currencySetting]="steady(currency)"
      [showArchive]="screen.showAttached"
      [archiveObjectType]="config.archiveType"
      [archiveObjectId]="screen.id"
      [showNote]="screen.showAttached"
      [noteKey]="screen.noteKey"
      [showEdit]="screen.showEdit"
      [showDelete]="screen.showDelete"
      [showNew]="screen.showNew"
      [newKey]="screen.addLine"
      [showSave]="screen.showSave"
      [disableSave]="screen.disableSave"
      [showCollapse]="screen.showCollapse"
      [collapsed]="screen.collapsed"
      (backClick)="screen.back()"
      (printClick)="screen.print(false)"
      (pdfClick)="screen.print(true)"
      (excelClick)="screen.export()"
      (currencyChanged)="screen.rateTyped($event)"
      (editClick)="screen.editClick()"
      (deleteClick)="screen.deleteClick()"
      (newClick)="screen.newClick()"
      (saveClick)="screen.saveClick()"
      (collapseClick)="screen.collapsed = $event"
    >
      <ng-template #buttonsTemplate><ng-container [ngTemplateOutlet]="templates.buttons ?? null" /></ng-template>
      <ng-template #moreTemplate><ng-container [ngTemplateOutlet]="templates.more ?? null" /></ng-template>
    </app-app-header>
    @if (screen.initializing) {
      <app-first-load [failed]="screen.lost" (again)="screen.fetchRecord()" />
    } @else {
      @if (screen.hint; as hint) {
        <p class="hint" role="status">{{ hint | translate }}</p>
      }
      <div class="body">
        <ng-container [ngTemplateOutlet]="templates.body ?? null" />
      </div>
    }
    @if (screen.saveChoices; as choices) {
      <lg-action-sheet [items]="choices" [target]="saveButton" (close)="screen.saveChoices = null" />
    }
  `,
  styles: `
    :host,
    .body {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
      background: var(--lg-surface);
    }
    .body {
      overflow: auto;
    }
    .hint {
      margin: 0;
      padding: 8px var(--lg-pad);
      background: var(--lg-orange-tint);
    }
    :host([padded]) > .body {
      display: block;
      padding: var(--lg-pad);
    }
  `,
})
export class RecordFrameComponent implements DoCheck {
  @Input({ required: true }) screen!: RecordScreen<any, any>;
  /** Whether the frame stands over a page, which keeps the browser's title. */
  @Input({ transform: booleanAttribute }) popup = false;
  /** The templates of a frame inside another component, which hands on those that it was given. */
  @Input() templates: FrameTemplates = this;
  @ContentChild('body') readonly body?: TemplateRef<unknown>;
  @ContentChild('buttons') readonly buttons?: TemplateRef<unknown>;
  @ContentChild('more') readonly more?: TemplateRef<unknown>;

  readonly group = inject(ValidationGroupDirective);
  private readonly injector = inject(Injector);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private currency: CurrencySetting = { local: true, currency: '', currencyRate: 1 };

  /** Each record says for itself whether it can be changed. */
  ngDoCheck(): void {
    this.group.readOnly = this.screen.readOnly;
  }

  /**
   * Begins the typing in the first field marked `lgFirst`; a record that brings values along in the first empty one. Where
   * no field stands yet, it is the button that adds one.
   */
  focusFirst(): void {
    const marked = [...this.element.querySelectorAll('[lgFirst]')];
    const fields = marked.flatMap((place) => place.querySelector('input') ?? place.querySelector('button') ?? []);
    const field = fields.find(isUnfilled) ?? fields.at(0);
    if (field) enterField(field);
  }

  /** Leads the keyboard to the command that saves, once all is filled in. */
  focusSave(): void {
    this.saveButton.querySelector('button')!.focus();
  }

  /** Takes the focus out of a record that gives way to another: no row of that has been entered yet. */
  leave(): void {
    const { activeElement } = document;
    if (this.element.contains(activeElement)) (activeElement as HTMLElement).blur();
  }

  /**
   * Focuses the first of the commands marked `lgFirst`, on a page to read; where none is offered, the title. A record that
   * is read anew leaves the focus where it is.
   */
  focusCommand(): void {
    if (this.element.contains(document.activeElement)) return;
    const command = this.element.querySelector<HTMLElement>('[lgFirst] button, a[lgFirst]');
    const place = command ?? this.element.querySelector('h1');
    place?.addEventListener('keydown', hearReader);
    place?.focus({ preventScroll: true });
  }

  /** Marks the fields that are not right and leads to the first, also where they were folded away. */
  validate(): boolean {
    const { isValid, brokenRules } = this.group.validate();
    if (!isValid && this.screen.collapsed) {
      this.screen.collapsed = false;
      afterNextRender(() => brokenRules[0].focus(), { injector: this.injector });
    }
    return isValid;
  }

  protected get saveButton(): Element {
    return this.element.querySelector('[data-command=Save]')!;
  }

  /** Gives the header the same object, however often the screen makes a new one. */
  protected steady(currency: CurrencySetting | null): CurrencySetting {
    return Object.assign(this.currency, currency);
  }
}
