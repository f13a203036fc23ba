/*
 * Leads from a list of contacts to the accounts of one of them and emits the two together.
 * selectedContact tells which step is shown, and editing holds the account that is typed in.
 * Typing changes only a copy, so the contact keeps its accounts until save() has the server's
 * answer. Leaving and starting another edit go through the tracker, while choose() drops what was
 * typed without asking.
 */
import { Component, EventEmitter, inject, Output } from '@angular/core';
import { bareNumber, iranianBanks } from '@common/banks';
import { Permission } from '@common/permission';
import { ContactService } from '@core/api/contact.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { Bank } from '@core/models/bank';
import { BankAccountInfo } from '@core/models/bank-account-info';
import type { Contact } from '@core/models/contact';
import { HttpService } from '@core/http.service';
import { runRequest } from '@core/run-request';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { ButtonComponent } from '@kit/buttons/button.component';
import { isArrayStore } from '@kit/data/stores';
import { BeginTypingDirective } from '@kit/editors/begin-typing.directive';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { notifyWarning } from '@kit/layers/notify';
import { StateComponent } from '@kit/layers/state.component';
import { ListComponent } from '@kit/list/list.component';
import { AutocompleteComponent } from '@kit/select/autocomplete.component';
import type { DataSource } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TextSearchComponent } from '@shared/text-search/text-search.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import { ContactListViewComponent } from '@app/masterdata/contact/contact-list-view.component';
import { switchMap } from 'rxjs';
import { AccountPicker } from '../account-picker';

export interface ContactAccount {
  contact: Contact;
  account: BankAccountInfo;
}

/**
 * Limits only the offer to add one: a contact with two accounts may get a third, and one that
 * already has four keeps and shows them all.
 */
const mostAccounts = 3;

/** What people type of an account. */
const textOf = ({ bank, accountNumber, cardNumber, iban }: BankAccountInfo) =>
  [bank, accountNumber, cardNumber, bareNumber(iban)].map((text) => text.trim()).join('|');

/** A button to choose a contact and then one of its bank accounts, which can be added and changed on the spot. */
@Component({
  selector: 'app-contact-account-select',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    AutocompleteComponent,
    BeginTypingDirective,
    ButtonComponent,
    ContactListViewComponent,
    ListComponent,
    LocalDigitsPipe,
    StateComponent,
    TextBoxComponent,
    TextSearchComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './contact-account-select.component.html',
  styleUrl: '../banking.scss',
  styles: `
    .accounts {
      overflow: auto;
    }
    .editing {
      align-items: start;
      padding-bottom: 12px;
    }
  `,
})
export class ContactAccountSelectComponent extends AccountPicker {
  @Output() readonly selected = new EventEmitter<ContactAccount>();

  protected readonly searchFields = ['code', 'displayName', 'category.name', 'phone', 'mobile', 'email'];
  protected readonly banks = iranianBanks;
  protected dataSource: DataSource<Contact> | null = null;
  protected isArrayStore = false;
  protected searchValue = '';
  protected selectedContact: Contact | null = null;
  /**
   * The account that is being changed, or a new one that isn't the contact's yet, and the copy that is typed in. Each
   * text that was `sent` may be stored, also where no answer came.
   */
  protected editing: { account: BankAccountInfo; copy: BankAccountInfo; sent: string[] } | null = null;
  protected loading = false;
  private readonly tracker = new UnsavedChangesTracker();
  private readonly api = inject(ContactService);
  private readonly builder = inject(SelectDataSourceBuilder);

  constructor() {
    super();
    // Compares texts instead of objects, since the copy starts with a bare IBAN. textOf() strips
    // both sides alike, so an account that was just opened counts as unchanged.
    const isTyped = () => !!this.editing && textOf(this.editing.copy) !== textOf(this.editing.account);
    // Taken while nothing is edited, so the snapshot is false, and the form counts as changed once
    // isTyped() gives true.
    this.tracker.resetSnapshot({ toJSON: isTyped });
  }

  protected get mayEdit(): boolean {
    return this.businessUser.hasPermission(Permission.Contact_Save);
  }

  /**
   * One account is edited at a time, so nothing can be added until the present edit has ended.
   */
  protected get mayAdd(): boolean {
    return this.mayEdit && !this.editing && this.accounts.length < mostAccounts;
  }

  /** The contact's accounts; a new one stands last. */
  protected get accounts(): BankAccountInfo[] {
    // Must not be read before a contact is chosen.
    const own = this.selectedContact!.bankAccounts;
    // A new account is recognised by identity, as it isn't in the contact's list. It is shown
    // through a new array, so the contact itself stays untouched if the edit is given up.
    return this.editing && !own.includes(this.editing.account) ? [...own, this.editing.account] : own;
  }

  protected showPopup(): void {
    const [{ business }, year] = [this.businessUser, this.financialYear];
    // Each opening starts at the list of contacts, without the previous choice, edit or search.
    this.choose(null);
    this.popupVisible = true;
    this.builder
      .createCacheDataSource<Contact>({
        cacheKey: SelectDataSourceBuilder.ContactsDataSource,
        customSort: [{ selector: 'code', desc: false }],
        keyColumn: 'id',
        enablePaging: true,
        pageSize: 30,
        searchColumns: this.searchFields,
        loadFunction: (options) => this.api.activeList(business, year, options),
        byKeyFunction: (id) => this.api.get(business, year, id).toPromise(),
      })
      .subscribe((source) => {
        // The source comes later than the popup: at the first opening dataSource is still null
        // until then, and at later ones the former source stays in place.
        this.dataSource = source;
        this.isArrayStore = isArrayStore(source.store());
      });
  }

  protected choose(contact: Contact | null): void {
    this.selectedContact = contact;
    this.editing = null;
    this.searchValue = '';
  }

  /** Goes back to the contacts, or leaves them too. */
  protected leave(all: boolean, done = () => {}): void {
    // Everything happens inside the callback, so that a refused leave changes nothing. With `all`
    // false the popup stays open at the contacts; with true it closes.
    this.tracker.requestLeave(() => {
      this.choose(null);
      this.popupVisible = !all;
      done();
    });
  }

  protected imageUrl(name: string): string {
    // bankPicture() takes a Bank, so one is made that has nothing but the name.
    return HttpService.apiUrl + bankPicture(new Bank({ name }));
  }

  protected numbersOf({ cardNumber, iban }: BankAccountInfo): { label: MessageKey; value: string }[] {
    const numbers = [
      { label: 'Card-Number', value: cardNumber },
      { label: 'IBAN', value: iban },
    ] as const;
    // Numbers that the account lacks get no label either: an account with just an IBAN gives one
    // entry.
    return numbers.filter(({ value }) => value);
  }

  protected selectAccount(account: BankAccountInfo): void {
    const fault = this.faultOf(account);
    // The popup stays open after the warning, so the account can be corrected or another one
    // taken.
    if (fault) return notifyWarning(fault);
    // Held before leaving, for leave() clears selectedContact before it runs the callback that
    // emits.
    const contact = this.selectedContact!;
    this.leave(true, () => this.selected.emit({ contact, account }));
  }

  protected startEdit(account = new BankAccountInfo()): void {
    // The original stays as it was, which both the comparison for unsaved changes and giving up
    // the edit rely on.
    const copy = new BankAccountInfo({ ...account, iban: bareNumber(account.iban) });
    // The first text in `sent` is the one the account had before the edit; with it save() finds
    // the account among the stored ones.
    this.tracker.requestLeave(() => (this.editing = { account, copy, sent: [textOf(account)] }));
  }

  /**
   * Saves the account among those that the contact has now, for others change them too. The answer goes to the contact
   * that was sent, whichever is shown by then.
   */
  protected save(): void {
    const contact = this.selectedContact!;
    // Contact and edit are held from the start, because the user may choose another contact or
    // account before the answer comes.
    const { editing } = this;
    const { copy, sent } = editing!;
    // Noted before the request goes out. If the answer is lost although the server stored the
    // text, the next attempt finds the account by it and doesn't add it twice.
    sent.push(textOf(copy));
    const books = [this.businessUser.business, this.financialYear] as const;
    const request = this.api
      .get(...books, contact.id)
      .asObservable()
      .pipe(
        switchMap(({ id, bankAccounts: stored }) => {
          // Looks for each text that the account may be stored under. With texts A and B sent and
          // X and B stored, the places are -1 and 1.
          const places = sent.map((text) => stored.findIndex((account) => textOf(account) === text));
          // Takes the first place that was found, 1 in that example. If there is none, the length
          // of the list is used, and the copy is appended: with two stored accounts it becomes the
          // third.
          const place = places.find((place) => place >= 0) ?? stored.length;
          const changed = stored.toSpliced(place, 1, copy);
          // Saving a copy that was emptied removes the account, as empty ones aren't sent back.
          const bankAccounts = changed.filter(({ isEmpty }) => !isEmpty);
          return this.api.updateBankAccounts(...books, { id, bankAccounts });
        }),
      );
    runRequest(
      request,
      (on) => (this.loading = on),
      (saved) => {
        // Goes to the contact held above, and what the server returned replaces the list,
        // including changes that others have made.
        contact.bankAccounts = saved.bankAccounts;
        // An edit that was started meanwhile stays open. After a failure this isn't reached, so
        // the typed copy and its sent texts remain for another attempt.
        if (this.editing === editing) this.editing = null;
      },
    );
  }
}
