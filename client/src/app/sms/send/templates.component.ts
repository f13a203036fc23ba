/*
 * Offers the business's saved texts in one popup and takes a name for saving the current text in
 * another. Picking a template sends its text to the parent through the two-way binding and
 * remembers its name. Saving and deleting don't edit the store's list directly: each builds a
 * function from an old list to a new one and passes it to the store, which takes over the list
 * that the request answers with.
 */
import { Component, EventEmitter, inject, Input, Output } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';
import { SmsTemplate } from '@core/models/sms-setting';
import { Questions } from '@core/questions';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { PopupComponent } from '@kit/layers/popup.component';
import { StateComponent } from '@kit/layers/state.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { SmsStore } from '../sms-store';

/** Picks one of the business's saved texts, or saves the message's text under a name. */
@Component({
  selector: 'app-sms-templates',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    LocalDigitsPipe,
    PopupComponent,
    StateComponent,
    TextBoxComponent,
    ValidationGroupDirective,
    WholeNumbersDirective,
  ],
  template: `
    <lg-button icon="list" text="Sms-Templates" (click)="templatesVisible = true" />
    @if (store.mayConfigure) {
      <lg-button icon="save" text="Sms-Save-Template" [disabled]="!text" (click)="templateNameVisible = true" />
    }
    @if (templatesVisible) {
      <lg-popup aria-label="SMS-Template" [width]="width" (close)="templatesVisible = false">
        <app-app-header
          title="SMS-Template"
          [applyTitle]="false"
          [loading]="store.loading"
          (backClick)="templatesVisible = false"
        />
        @for (one of store.templates; track one) {
          <div class="template">
            <button type="button" class="lg-cut" (click)="pick(one)">
              <span [lgWholeNumbers]="one.name | localDigits"></span>
            </button>
            @if (store.mayConfigure) {
              <lg-button
                icon="trash"
                hint="Delete"
                tone="danger"
                [disabled]="store.loading"
                (click)="deleteTemplate(one.name)"
              />
            }
          </div>
        } @empty {
          <lg-state [text]="store.mayConfigure ? 'Sms-No-Templates' : 'Nothing-To-Display'" />
        }
      </lg-popup>
    }
    @if (templateNameVisible) {
      <lg-popup aria-label="Title" [width]="width" (shown)="name.focus()" (close)="templateNameVisible = false">
        <app-app-header
          title="Title"
          showOK
          [applyTitle]="false"
          [loading]="store.loading"
          (okClick)="form.requestSubmit()"
          (backClick)="templateNameVisible = false"
        />
        <form #form lgValidationGroup (submit)="saveTemplate()">
          <lg-text-box #name required label="Title" [maxLength]="100" [(value)]="templateName" />
        </form>
      </lg-popup>
    }
  `,
  styles: `
    :host,
    .template {
      display: flex;
      align-items: center;
    }
    .template {
      padding-inline-end: var(--lg-gap);
      border-bottom: 1px solid var(--lg-line);
    }
    .template:hover {
      background: var(--lg-hover);
    }
    button {
      flex: 1;
      min-height: 44px;
      padding: 0 var(--lg-pad);
    }
    form {
      padding: var(--lg-pad);
    }
  `,
})
export class TemplatesComponent {
  @Input({ required: true }) text = '';
  @Input() mobile = false;
  /**
   * Emitted only when a template is picked. Saving leaves the message as it is.
   */
  @Output() readonly textChange = new EventEmitter<string>();

  protected readonly store = inject(SmsStore);
  private readonly questions = inject(Questions);
  protected templatesVisible = false;
  protected templateNameVisible = false;
  /** The name that was last picked or typed, so that saving again replaces that template. */
  protected templateName = '';

  /**
   * A share of the screen on phones, a fixed number elsewhere; both popups use it.
   */
  protected get width() {
    return this.mobile ? '95%' : 400;
  }

  protected pick({ name, template }: SmsTemplate): void {
    this.templateName = name;
    this.templatesVisible = false;
    // The template replaces the whole message; what was typed before is not kept or merged.
    this.textChange.emit(template);
  }

  /**
   * Runs on the form's submit event, which the header's OK raises through requestSubmit and which
   * Enter in the box can raise too. The loading test therefore has to be here, so that a second
   * submit doesn't start another change while a call is running.
   */
  protected saveTemplate(): void {
    if (this.store.loading) return;
    // Trimmed before comparing, so 'Greeting ' replaces 'Greeting' instead of standing beside it.
    // The comparison is otherwise exact, and upper and lower case differ.
    const saved = new SmsTemplate({ name: this.templateName.trim(), template: this.text });
    const isSame = ({ name }: SmsTemplate) => name === saved.name;
    // A known name keeps its place and a new one goes to the end: with A and B stored, saving B
    // gives A and the new B, while saving C gives A, B and C. It works on the list it is handed,
    // not on store.templates, and returns a new array without altering the old one.
    const change = (templates: SmsTemplate[]) =>
      templates.some(isSame) ? templates.map((one) => (isSame(one) ? saved : one)) : [...templates, saved];
    // The popup closes in the callback, so it stays open with the typed name until the changed
    // list has arrived.
    this.store.changeTemplates(change, () => (this.templateNameVisible = false));
  }

  /**
   * Templates are told apart by name alone, so every entry with this name goes. The change is made
   * only after the question is confirmed, and the popup with the list stays open.
   */
  protected deleteTemplate(name: string): void {
    const remove = (templates: SmsTemplate[]) => templates.filter((one) => one.name !== name);
    this.questions.askDelete([name], () => this.store.changeTemplates(remove));
  }
}
