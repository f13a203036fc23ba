/*
 * Keeps a business's list of barcode templates beside the select box that picks one of them.
 * Adding and editing share one popup, and the text it was opened with tells the two apart. Saving
 * and deleting each describe their work as a function from the old list to the new one. A single
 * private method hands that function to the setting service, then passes the answered list and the
 * new choice to the parent. A pick in the select box goes to the parent without a request.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { SettingService } from '@core/api/setting.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import { Questions } from '@core/questions';
import { runRequest } from '@core/run-request';
import { followSave } from '@core/saving';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';

/** The meaning of each letter of a template. */
const letters = [
  ['C', 'Code'],
  ['Q', 'Quantity', 'Integer-Part'],
  ['q', 'Quantity', 'Decimal-Part'],
  ['P', 'Unit-Price', 'Integer-Part'],
  ['p', 'Unit-Price', 'Decimal-Part'],
  ['U', 'Unit'],
  ['*', 'Ignore'],
];

/** Chooses one of the business's barcode templates, and adds, changes and deletes them. */
@Component({
  selector: 'app-barcode-templates',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    PopupComponent,
    SelectBoxComponent,
    TextBoxComponent,
    TranslatePipe,
    TypedPopupDirective,
    ValidationGroupDirective,
  ],
  template: `
    <lg-select-box
      label="Barcode-Template"
      [displayExpr]="latin"
      [items]="templates"
      [value]="value || null"
      (valueChange)="choose($event)"
    />
    <lg-button icon="plus" hint="Add" tone="success" (click)="start('')" />
    @if (value) {
      <lg-button icon="edit" hint="Edit" (click)="start(value)" />
      <lg-button icon="trash" hint="Delete" tone="danger" (click)="delete()" />
    }
    @if (templateVisible) {
      <lg-popup #popup [width]="400" [appTypedWork]="typed" (leave)="templateVisible = false">
        <app-app-header
          title="Barcode-Template"
          [applyTitle]="false"
          [loading]="loading"
          [showSave]="true"
          (saveClick)="group.validate().isValid && saveTemplate()"
          (backClick)="popup.close.emit()"
        />
        <form lgValidationGroup #group="lgValidationGroup" (submit)="saveTemplate()">
          <lg-text-box ltr required title="Barcode-Template" [maxLength]="100" [(value)]="template" />
          <h3>{{ 'Note' | translate }}</h3>
          @for (letter of letters; track letter) {
            <div>
              <b>{{ letter[0] }}</b>: {{ letter[1] | translate }}
              @if (letter[2]) {
                ({{ letter[2] | translate }})
              }
            </div>
          }
        </form>
      </lg-popup>
    }
  `,
  styles: `
    :host {
      display: flex;
      align-items: end;
    }
    lg-select-box {
      flex: 0 1 300px;
      min-width: 0;
    }
    form {
      padding: var(--lg-pad);
    }
    h3 {
      margin: var(--lg-pad) 0 4px;
      padding-top: var(--lg-gap);
      border-top: 1px solid var(--lg-line);
      font-size: var(--lg-text);
    }
  `,
})
export class BarcodeTemplatesComponent {
  @Input({ required: true }) business!: Business;
  @Input({ required: true }) templates!: string[];
  @Output() readonly templatesChange = new EventEmitter<string[]>();
  /** The chosen template; empty for none. */
  @Input() value = '';
  @Output() readonly valueChange = new EventEmitter<string>();

  protected readonly letters = letters;
  protected templateVisible = false;
  protected template = '';
  /**
   * An object rather than a string, because toJSON reads the field anew: each serialization gives
   * the text as it stands at that moment.
   */
  protected readonly typed = { toJSON: () => this.template };
  protected loading = false;
  /** The template that is being changed; empty for a new one. */
  private before = '';
  private readonly settingService = inject(SettingService);
  private readonly questions = inject(Questions);

  /** The mark keeps a template's digits Latin and its characters in their order. */
  protected readonly latin = (template: string) => `\u200e${template}\u200e`;

  protected choose(template: string): void {
    // The own value is set before the parent hears of it, so the edit and delete buttons follow
    // the choice even before the binding comes round.
    this.valueChange.emit((this.value = template));
  }

  protected start(template: string): void {
    this.template = template;
    // Remembered apart from the edited text, since the old text is what finds the template's place
    // in the list when it is saved.
    this.before = template;
    this.templateVisible = true;
  }

  protected saveTemplate(): void {
    // Both texts are taken now, so the function below works with what was submitted even if it
    // runs after the box has changed.
    const { before, template } = this;
    // The header's save button and the form's submit both lead here; while one request runs, a
    // second is not started.
    if (this.loading) return;
    this.change((templates) => {
      const place = templates.indexOf(before);
      // A new template has an empty old text, which is not found, and goes to the end. So does one
      // whose old text has left the list meanwhile. A changed one keeps its place.
      const changed = place < 0 ? [...templates, template] : templates.toSpliced(place, 1, template);
      // A template changed into one that is already there leaves a single entry: A, B with A
      // changed to B gives B, B and then B.
      return [...new Set(changed)];
    }, template);
  }

  protected delete(): void {
    const { value } = this;
    const place = this.templates.indexOf(value);
    // The choice moves to the next template, else to the one before, else to none: of A, B, C,
    // deleting B chooses C and deleting C chooses B.
    const next = this.templates[place + 1] ?? this.templates[place - 1] ?? '';
    const remove = (templates: string[]) => templates.filter((one) => one !== value);
    this.questions.askDelete([value], () => this.change(remove, next), 'Warning');
  }

  private change(change: (templates: string[]) => string[], chosen: string): void {
    runRequest(
      followSave(this.settingService.changeBarcodeTemplates(this.business, change)),
      (on) => (this.loading = on),
      (templates) => {
        // The list goes out before the choice, so that the parent already holds the chosen
        // template when it learns of the choice.
        this.templatesChange.emit((this.templates = templates));
        this.choose(chosen);
        this.templateVisible = false;
      },
    );
  }
}
