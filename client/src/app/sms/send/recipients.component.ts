/*
 * Edits the given Audience in place, showing the fields that its option asks for: an operator with
 * one or two days, contacts from a select, phone numbers, or contacts ticked in a popup. It has no
 * output, since the parent holds the same object and reads it when sending. Typed numbers go to
 * the audience as they stand, while pasted text is first taken apart by numbersIn and searched for
 * numbers that were cut short.
 */
import { Component, inject, Input } from '@angular/core';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import type { Filter } from '@common/filter';
import { isCutShort } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { LocalNumberPipe, TranslatePipe } from '@core/localization/pipes';
import type { Contact } from '@core/models/contact';
import { ButtonGroupComponent, type GroupButton } from '@kit/buttons/button-group.component';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { SelectDatePickerTypeDirective } from '@kit/editors/select-date-picker-type.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { SmsStore } from '../sms-store';
import { type Audience, numbersIn } from './audience';
import { ContactPickerComponent } from './contact-picker.component';
import { TagsComponent } from './tags.component';

/** Asks what the chosen option needs further: days, contacts or numbers. */
@Component({
  selector: 'app-sms-recipients',
  imports: [
    ButtonComponent,
    ButtonGroupComponent,
    ContactPickerComponent,
    ContactSelectComponent,
    DateBoxComponent,
    LocalNumberPipe,
    SelectDatePickerTypeDirective,
    TagsComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    @switch (audience.option.asks) {
      @case ('dates') {
        <div class="line">
          <lg-button-group label="Date" [items]="operators" [(value)]="audience.operator" />
          <span>{{ operatorText | translate }}</span>
        </div>
        <div class="line">
          <lg-date-box required title="Date" appSelectDatePickerType [(value)]="audience.startDate" />
          @if (audience.operator === '<>') {
            <lg-date-box required title="Date" appSelectDatePickerType [(value)]="audience.endDate" />
          }
        </div>
      }
      @case ('contacts') {
        <app-contact-select
          label="Select"
          [businessUser]="store.businessUser"
          [financialYear]="store.year"
          [filter]="withMobile"
          (valueChange)="contactSelected($event)"
        />
        <app-sms-tags [texts]="names" (remove)="audience.contacts.splice($event, 1)" (clear)="audience.contacts = []" />
      }
      @case ('numbers') {
        <div class="line">
          <lg-text-box
            #box
            ltr
            numeric
            mode="tel"
            label="Mobile"
            [maxLength]="15"
            (keydown.enter)="onNumberEntered(box)"
            (focusout)="onNumberEntered(box)"
            (paste)="pastedInBox($event)"
          />
          <lg-button icon="paste" text="Paste" look="outlined" (click)="pasteNumbers()" />
        </div>
        <app-sms-tags
          [texts]="audience.numbers"
          (remove)="audience.numbers.splice($event, 1)"
          (clear)="audience.numbers = []"
        />
      }
      @case ('list') {
        <div class="line">
          <lg-button icon="contacts" text="View" look="outlined" (click)="picking = true" />
          <app-sms-tags
            [texts]="[('Selected-Contacts' | translate) + ': ' + (audience.contacts.length | localNumber)]"
            (remove)="audience.contacts = []"
          />
        </div>
      }
    }
    @if (picking) {
      <app-sms-contact-picker [(contacts)]="audience.contacts" (close)="picking = false" />
    }
  `,
  styleUrl: '../sms.scss',
  styles: `
    :host {
      display: contents;
    }
    lg-date-box,
    lg-text-box {
      flex: 1 1 200px;
    }
    /* Only one of two days may have a fault written beneath it. */
    lg-date-box {
      align-self: start;
    }
    lg-button {
      align-self: end;
    }
  `,
})
export class RecipientsComponent {
  /**
   * Its contacts and numbers are both spliced and replaced with new arrays here, so read them
   * through the audience each time and don't keep a reference to either list.
   */
  @Input({ required: true }) audience!: Audience;

  protected readonly store = inject(SmsStore);
  /**
   * Kept as a field so that the select's filter binding gets the same array on every check.
   */
  protected readonly withMobile: Filter = ['mobile', '<>', ''];
  /**
   * The value is written to audience.operator. Here '<>' means between two days, and it is the one
   * value for which the template shows the second date box.
   */
  protected readonly operators: GroupButton<string>[] = [
    { value: '=', icon: 'equal', hint: 'Is-Equal' },
    { value: '>', icon: 'greater', hint: 'Is-Greater' },
    { value: '<', icon: 'less', hint: 'Is-Less' },
    { value: '<>', icon: 'range', hint: 'Is-Between' },
  ];
  protected picking = false;

  /**
   * The audience's operator must be one of the four values above. With another one find() gives
   * undefined, and reading its hint throws while the template is rendered.
   */
  protected get operatorText() {
    return this.operators.find(({ value }) => value === this.audience.operator)!.hint;
  }

  /**
   * Keeps the order and length of audience.contacts, because the index that a tag reports is used
   * to splice that list. Sorting or filtering here would remove the wrong contact.
   */
  protected get names(): string[] {
    return this.audience.contacts.map(({ displayName, mobile }) => `${displayName} (${mobile})`);
  }

  /**
   * The select reports null when it holds no contact, and the audience is then left alone.
   */
  protected contactSelected(contact: Contact | null): void {
    if (contact) this.audience.addContact(contact);
  }

  /**
   * Runs on Enter and again when the focus leaves. Clearing the box after the first run keeps the
   * second from adding the same text again.
   */
  protected onNumberEntered(box: TextBoxComponent): void {
    if (box.text) this.audience.addNumbers([box.text]);
    box.clear();
  }

  /** Takes pasted numbers apart: several would run together in the box. */
  protected pastedInBox(event: ClipboardEvent): void {
    const text = event.clipboardData?.getData('text') ?? '';
    const numbers = numbersIn(text);
    // tellCut stands first so that its warning is shown however many numbers were found. Without a
    // cut number, a text with none or one is left to the browser and lands in the box, where it
    // can still be edited; with two or more, the box is bypassed and they are added at once.
    if (!this.tellCut(text) && numbers.length < 2) return;
    event.preventDefault();
    this.audience.addNumbers(numbers);
  }

  /**
   * Unlike a paste into the box, this adds even a single number straight away. The notice about an
   * empty clipboard is skipped when tellCut has already warned, so one click doesn't bring both.
   */
  protected async pasteNumbers(): Promise<void> {
    try {
      // Where the page is not a secure context, navigator.clipboard is undefined. The call then
      // throws inside the try and ends in the same warning as a refused permission.
      const text = await navigator.clipboard.readText();
      const numbers = numbersIn(text);
      if (!this.tellCut(text) && !numbers.length) notifyWarning('Sms-Clipboard-Empty');
      this.audience.addNumbers(numbers);
    } catch {
      // The browser has no clipboard for this page, or the user keeps it closed.
      notifyWarning('Sms-Clipboard-Refused');
    }
  }

  /** Tells of a number whose last digits a spreadsheet has left out: nobody can be reached by it. */
  private tellCut(text: string): boolean {
    // Cells copied from a spreadsheet are parted by tabs and rows by line breaks, so
    // '12\t34\r\n56' gives the cells '12', '34' and '56'. Spaces don't split a cell. The search
    // stops at the first cut number, so one warning is shown even if several cells are cut.
    const cut = text.split(/[\t\r\n]+/).find((cell) => isCutShort(cell.trim()));
    if (cut) notifyWarning(translator().translate('Numbers-Cut-Short', cut.trim()), 10_000);
    return !!cut;
  }
}
