/*
 * Edits the label settings that a screen hands in, writing straight into that object, so there is
 * no output to listen to. On start it loads the designed templates if the member may use them, and
 * drops a remembered template that is not among them. Once a designed template is chosen and its
 * box ticked, the other fields of the form are disabled, because that template decides the look.
 * The screen later takes the result from the same settings object.
 */
import { Component, inject, Input, type OnInit } from '@angular/core';
import { translator } from '@common/localization/translator';
import { labelPapers, symbologies } from '@common/print/barcode-label';
import { PrintFormType } from '@common/print/form-type';
import { FormDesignerService, type TemplateName } from '@core/api/form-designer.service';
import { TranslatePipe } from '@core/localization/pipes';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { MarginsFragmentComponent } from '@shared/margins-fragment.component';
import { FieldsComponent } from '@shared/records/fields.component';
import { type LabelSettings, longestHeading } from './label-settings';

/**
 * The fields for the sheet and the look of labels. Further fields of the screen stand inside, and follow in the same
 * columns.
 */
@Component({
  selector: 'app-label-settings',
  imports: [
    ButtonComponent,
    CheckBoxComponent,
    FieldsComponent,
    LocalizeSelectBoxDirective,
    MarginsFragmentComponent,
    NumberBoxComponent,
    SelectBoxComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    @let setting = settings.setting;
    <app-fields>
      <lg-text-box
        class="half"
        label="Title"
        [maxLength]="longestHeading"
        [disabled]="designed"
        [(value)]="setting.heading"
      />
      <lg-select-box
        appLocalizeSelectBox
        class="half"
        label="Paper-Kind"
        [items]="papers"
        [disabled]="designed"
        [(value)]="setting.paperKind"
      />
      @for (length of lengths; track length.field) {
        <lg-number-box
          format="0# mm"
          [label]="length.label"
          [emptyValue]="0"
          [rules]="length.rules"
          [disabled]="designed"
          [(value)]="setting[length.field]"
        />
      }
      <lg-select-box
        class="half"
        label="Barcode-Symbology"
        [items]="symbologies"
        [disabled]="designed"
        [(value)]="setting.symbology"
      />
      @if (showBarcodeMargins && !designed) {
        <app-margins-fragment
          class="wide"
          [margins]="setting.margins ?? ''"
          (marginsChange)="setting.margins = $event"
        />
      } @else {
        <lg-button
          class="half beside"
          text="Margins"
          look="outlined"
          [disabled]="designed"
          (click)="showBarcodeMargins = true"
        />
      }
      @if (!designed && setting.symbology === 'Code 39' && setting.width < 50) {
        <p class="wide" role="status">{{ 'Code-39-Is-Wide' | translate }}</p>
      }
      <ng-content />
      <div class="flags">
        <lg-check-box label="Draw-Code" [disabled]="designed" [(value)]="setting.drawCode" />
        <lg-check-box label="Draw-Name" [disabled]="designed" [(value)]="setting.drawName" />
        @if (settings.variant === 'barcodeSetting') {
          <lg-check-box label="Draw-Barcode" [disabled]="designed" [(value)]="setting.drawBarcode" />
        } @else {
          <lg-check-box label="Draw-Quantity" [disabled]="designed" [(value)]="setting.drawQuantity" />
        }
        <lg-check-box label="Draw-Price" [disabled]="designed" [(value)]="setting.drawPrice" />
        <lg-check-box label="Draw-Border" [disabled]="designed" [(value)]="setting.drawBorder" />
        <lg-check-box label="Template" [(value)]="settings.showTemplate" />
        @if (settings.showTemplate && reportFiles.length) {
          <lg-select-box
            title="Template"
            valueExpr="id"
            displayExpr="name"
            [items]="reportFiles"
            [(value)]="setting.template"
          />
        }
      </div>
    </app-fields>
  `,
  styles: `
    .half {
      --span: 2;
    }
    .wide {
      --span: 4;
    }
    p {
      margin: 0;
      color: var(--lg-orange);
    }
    .beside {
      display: grid;
      margin-top: 20px;
    }
    .flags {
      display: flex;
      flex-wrap: wrap;
      grid-column: 1 / -1 !important;
      gap: var(--lg-gap) var(--lg-pad);
      align-items: center;
      min-height: var(--lg-control);
    }
    .flags lg-select-box {
      width: 240px;
    }
  `,
})
export class LabelSettingsComponent implements OnInit {
  /**
   * Shared with the screen and changed in place. Give it a new object only with care: the check of
   * the remembered template runs once, at the start.
   */
  @Input({ required: true }) settings!: LabelSettings;

  /**
   * Opened by the button and not closed again here. While a designed template is in force the
   * disabled button stands in its place, and the margins come back when the template is given up.
   */
  protected showBarcodeMargins = false;
  /** The designed templates; none for a member who may not use them. */
  protected reportFiles: TemplateName[] = [];
  protected readonly longestHeading = longestHeading;
  protected readonly papers = labelPapers;
  protected readonly symbologies = symbologies;
  /**
   * The tuples stay constant so that each field name keeps its literal type and can index the
   * setting in the template. All lengths end at 297 and differ in where they begin: 5 is refused
   * as a label's width, which starts at 10, but allowed as a spacing, which starts at 0.
   */
  protected readonly lengths = (
    [
      ['width', 'Label-Width', 10],
      ['height', 'Label-Height', 10],
      ['horizontalSpacing', 'Horizontal-Spacing', 0],
      ['verticalSpacing', 'Vertical-Spacing', 0],
    ] as const
  ).map(([field, label, min]) => ({ field, label, rules: [{ type: 'range', min, max: 297 }] as ValidationRule[] }));
  private readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  private readonly formDesignerService = inject(FormDesignerService);

  /** Whether a designed template is chosen: it alone says how the labels look. */
  protected get designed(): boolean {
    // Both parts are needed. With the box ticked and template 0 the fields stay open, and with the
    // box cleared a template such as 9 stays in the setting but no longer locks them.
    return this.settings.showTemplate && !!this.settings.setting.template;
  }

  /**
   * Not in the constructor, because the settings input is set only after that has run.
   */
  ngOnInit(): void {
    const { setting } = this.settings;
    // Without the permission a remembered template is dropped, since the member would have no list
    // in which to change it. The list stays empty, which also hides the select box, and template 0
    // keeps the other fields open.
    if (!this.businessUser.allowFormDesigner) return void (setting.template = 0);
    // Until the answer arrives the remembered template stays in force, so the fields may be locked
    // at first and open up once it proves to be missing.
    this.formDesignerService.list(this.businessUser.business, PrintFormType.ProductBarcode).subscribe((templates) => {
      // The entry with id 0 lets the member take back a choice, as 0 counts as no template
      // everywhere in these settings. It also means that the select box appears after the answer
      // even when the business has no designed templates.
      this.reportFiles = [{ id: 0, name: translator().translate('No-Template') }, ...templates];
      // A remembered template may be missing: the device remembers across businesses, and templates get deleted.
      if (!templates.some(({ id }) => id === setting.template)) setting.template = 0;
    });
  }
}
