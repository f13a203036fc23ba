/*
 * Edits the page settings and the date format of the report on the canvas. On opening, the values
 * are copied into local fields, to which the boxes are bound; the canvas is written to only in
 * `apply`, which runs after the frame has found the fields valid. There the paper and margins are
 * checked together before anything is changed, and then the settings are applied, recorded in the
 * history and the popup closed.
 */
import { Component, EventEmitter, Input, type OnInit, Output } from '@angular/core';
import { templateBounds } from '@common/print/read-template';
import { clonePageSetting, datePart, hasRoom, type PageSetting, paperKinds } from '@common/print/template';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import type { BehaviourHandler } from '../canvas/behaviour-handler';
import { DesignerPopupComponent } from './designer-popup.component';

/** The popup for paper, columns, margins and the format of dates. Back leaves them as they were. */
@Component({
  selector: 'app-page-setting-popup',
  imports: [
    DesignerPopupComponent,
    LocalDigitsPipe,
    LocalizeSelectBoxDirective,
    NumberBoxComponent,
    SelectBoxComponent,
    TextBoxComponent,
  ],
  template: `
    <app-designer-popup title="Page-Settings" [width]="500" (ok)="apply()" (close)="close.emit()">
      <div class="pairs">
        <lg-select-box label="Paper-Kind" appLocalizeSelectBox [items]="paperKinds" [(value)]="page.paperKind" />
        <lg-select-box label="Orientation" appLocalizeSelectBox [items]="orientations" [(value)]="page.orientation" />
        @if (page.paperKind === 'Custom') {
          <lg-number-box label="Width" ltr required format="0# mm" [rules]="sizeRules" [(value)]="size.width" />
          <lg-number-box label="Height" ltr required format="0# mm" [rules]="sizeRules" [(value)]="size.height" />
        }
        @for (side of sides; track side) {
          <lg-number-box
            ltr
            required
            format="0# mm"
            [label]="side.label"
            [rules]="marginRules"
            [(value)]="page.margins[side.name]"
          />
        }
        <lg-select-box label="Columns" [items]="columnCounts" [(value)]="page.columnsCount" />
        <lg-text-box
          label="Date-Format"
          ltr
          [placeholder]="'yyyy/MM/dd' | localDigits"
          [maxLength]="longestFormat"
          [rules]="formatRules"
          [(value)]="dateFormat"
        />
      </div>
    </app-designer-popup>
  `,
  styleUrl: './pairs.scss',
})
export class PageSettingPopupComponent implements OnInit {
  @Input({ required: true }) canvas!: BehaviourHandler;
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Filled in `ngOnInit`, before the template first reads it, hence the `!`.
   */
  protected page!: PageSetting;
  /** The typed size stands apart from the page: it counts, and is checked, only for "Custom" paper. */
  protected size = { width: 0, height: 0 };
  /**
   * Held apart from `page` because it belongs to the report file and not to the page setting.
   */
  protected dateFormat = '';
  protected readonly paperKinds = paperKinds;
  protected readonly orientations = ['Portrait', 'Landscape'];
  protected readonly columnCounts = [1, 2, 3, 4, 5, 6];
  protected readonly longestFormat = templateBounds.dateFormat;
  protected readonly formatRules: ValidationRule[] = [
    { type: 'pattern', pattern: datePart, message: 'Date-Format-Without-Letters' },
  ];
  protected readonly sizeRules: ValidationRule[] = [{ type: 'range', min: 10, max: 1000 }];
  protected readonly marginRules: ValidationRule[] = [{ type: 'range', min: 0, max: 100 }];
  /**
   * `as const` keeps the names as literal types, so that `page.margins[side.name]` in the template
   * is known to be one of the four margins.
   */
  protected readonly sides = [
    { name: 'top', label: 'Top' },
    { name: 'bottom', label: 'Bottom' },
    { name: 'left', label: 'Left' },
    { name: 'right', label: 'Right' },
  ] as const;

  ngOnInit(): void {
    // Inputs aren't set yet while the fields are initialized, so the canvas can be read here at
    // the earliest.
    this.page = clonePageSetting(this.canvas.pageSetting);
    // "Custom" thus starts from the size the page had on opening, and a typed size survives
    // switching to another kind of paper and back.
    this.size = { width: this.page.width, height: this.page.height };
    this.dateFormat = this.canvas.reportFile.dateFormat;
  }

  protected apply(): void {
    // For "Custom" the typed size replaces width and height: 100 and 50 typed give a page of 100
    // by 50 mm. For another kind the spread of `false` adds nothing, and what was typed is
    // dropped.
    const page = { ...this.page, ...(this.page.paperKind === 'Custom' && this.size) };
    // Margins can each keep their own rule and still be too much together: 60 mm left and 60 mm
    // right are both within 0 to 100, but not on paper 100 mm wide. Returning before the first
    // write leaves the report untouched and the popup open.
    if (!hasRoom(page)) return notifyWarning('Margins-Leave-No-Room');
    this.canvas.reportFile.dateFormat = this.dateFormat;
    this.canvas.applyPageSetting(page);
    // Comes once, after both the date format and the page are set, so that the two make one step
    // in the history.
    this.canvas.history.add();
    this.close.emit();
  }
}
