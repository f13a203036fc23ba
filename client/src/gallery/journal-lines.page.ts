/*
 * Runs the editable journal grid on generated lines, with selects that draw on arrays in memory.
 * The grid's add and copy requests are answered by filling in the request object, and moves are
 * applied to the same `lines` array that the grid is bound to. Debit and credit totals are kept as
 * plain fields, worked out once in the constructor and again after each edit, then shown below the
 * grid with a count of saves. The grid gets its row checks and display texts as function values,
 * so these are arrow functions held in fields.
 */
import { Component, ViewChild } from '@angular/core';
import { entryColumns, type EntryRow } from '@app/documents/entry/entry';
import { EntryItemListViewComponent } from '@app/documents/entry/entry-item-list-view.component';
import { DetailType } from '@common/enums';
import { translator } from '@common/localization/translator';
import '@common/localization/locale';
import { TranslatePipe } from '@core/localization/pipes';
import { Account } from '@core/models/account';
import { Business } from '@core/models/business';
import { Contact } from '@core/models/contact';
import { TransactionLine } from '@core/models/transaction-line';
import { dataSource } from '@kit/data/data-source';
import { arrayStore } from '@kit/data/stores';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { AdaptiveEditableGridComponent } from '@shared/editable-grid/adaptive-editable-grid.component';
import type { GridEditRequest } from '@shared/editable-grid/grid-edit-request';
import { NumericEditableGridCellComponent } from '@shared/numeric-keypad/numeric-editable-grid-cell.component';
import { BasicSelectComponent } from '@shared/select/basic-select.component';

const business = new Business({ currency: 'IRR' });
/**
 * These raw arrays feed both the generated lines and the data sources of the selects, so a line's
 * account is one of the records on offer.
 */
const accounts = [
  new Account({ id: 1, name: 'حساب‌های دریافتنی', parentPath: 'دارایی‌ها', detailType: DetailType.Contact }),
  new Account({ id: 2, name: 'حساب‌های پرداختنی', parentPath: 'بدهی‌ها', detailType: DetailType.Contact }),
  new Account({ id: 3, name: 'درآمد فروش', detailType: DetailType.Nothing }),
  new Account({ id: 4, name: 'هزینهٔ حمل', detailType: DetailType.Nothing }),
];
const contacts = ['پیمانکاری دیبا سازه', 'نیما احمدی', 'فروشگاه ابزار پارس', 'شهرک گلستان'].map(
  (displayName, place) => new Contact({ id: place + 1, code: String(1001 + place), displayName }),
);
const money = { type: 'currency', currency: 'IRR' } as const;
/**
 * The number of lines comes from the address, so `?rows=200` tries a long list. The default 9
 * applies just when `rows` is absent: an empty value becomes 0, and text that is no number becomes
 * NaN, which `Array.from` treats as length 0. Both then give an empty grid.
 */
const count = Number(new URLSearchParams(location.search).get('rows') ?? 9);

/**
 * Builds a real `TransactionLine` rather than a plain object, because `addUp` reads `actualDebit`
 * and `actualCredit`, which are not among the values assigned here. `values` is assigned last, so
 * a caller may replace the currency.
 */
function line(values: Partial<TransactionLine>) {
  return Object.assign(new TransactionLine(null, business), { currency: 'IRR' }, values);
}

/** The editable grid over the journal's own lines and columns; the selects offer plain lists, for there is no server. */
@Component({
  imports: [
    AdaptiveEditableGridComponent,
    BasicSelectComponent,
    EntryItemListViewComponent,
    NumericEditableGridCellComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <section>
      <app-adaptive-editable-grid
        #grid
        title="Transactions"
        allowCopy
        allowMove
        allowDeleteAll
        showRowNumber
        validateExpr="isValid"
        [allowGridFilter]="false"
        [allowGridSort]="false"
        [validationErrorExpr]="faults"
        [lockedExpr]="isLocked"
        [data]="lines"
        [columns]="columns"
        [summary]="summary"
        (addRequest)="answer($event)"
        (copyRequest)="copy($event)"
        (moved)="move($event)"
        (edited)="addUp()"
        (saveClicked)="saved = saved + 1"
      >
        <ng-template #cellTemplate1 let-cell>{{ cell.data.account?.name }}</ng-template>
        <ng-template #editTemplate let-field>
          @let cellInfo = field.cellInfo;
          @switch (field.template) {
            @case ('account') {
              <app-basic-select
                required
                objectTitle="Account"
                title="Select-Account"
                [searchFields]="['name']"
                [dataSource]="accounts"
                [calcDisplayValue]="accountName"
                [gridCellInfo]="cellInfo"
                [value]="cellInfo.value"
                (valueChange)="cellInfo.setValue($event)"
              >
                <ng-template #itemTemplate let-account>{{ account.name }}</ng-template>
              </app-basic-select>
            }
            @case ('detail') {
              @if (cellInfo.data.detailType === 'Contact') {
                <app-basic-select
                  required
                  objectTitle="Contact"
                  title="Select-Contact"
                  [searchFields]="['code', 'displayName']"
                  [dataSource]="contacts"
                  [calcDisplayValue]="contactName"
                  [gridCellInfo]="cellInfo"
                  [value]="cellInfo.value"
                  (valueChange)="cellInfo.setValue($event)"
                >
                  <ng-template #itemTemplate let-contact>{{ contactName(contact) | translate }}</ng-template>
                </app-basic-select>
              }
            }
            @case ('description') {
              <lg-text-box
                title="Description"
                [maxLength]="200"
                [value]="cellInfo.value"
                (valueChange)="cellInfo.setValue($event)"
              />
            }
            @case ('debit') {
              <app-numeric-editable-grid-cell
                title="Debit"
                [cellInfo]="cellInfo"
                [format]="money"
                [min]="0"
                [allowNegative]="false"
              />
            }
            @case ('credit') {
              <app-numeric-editable-grid-cell
                title="Credit"
                [cellInfo]="cellInfo"
                [format]="money"
                [min]="0"
                [allowNegative]="false"
              />
            }
          }
        </ng-template>
        <ng-template #listItemTemplate let-line>
          <app-entry-item-list-view [item]="line" [business]="business" />
        </ng-template>
      </app-adaptive-editable-grid>
      <output
        >{{ 'Debit' | translate }} {{ amount(debit) }} · {{ 'Credit' | translate }} {{ amount(credit) }} ·
        {{ saved }}</output
      >
    </section>
  `,
  styles: `
    output {
      display: block;
      padding: 8px 16px;
    }
  `,
})
export default class JournalLinesPage {
  /**
   * Angular fills this in after the view is created, so it can't be used in the constructor or in
   * field initialisers.
   */
  @ViewChild('grid') protected grid!: AdaptiveEditableGridComponent;
  protected readonly money = money;
  /**
   * Inside this initialiser the bare `accounts` is the module's array, while `this.accounts` is
   * the data source made from it. The same holds for `contacts` below.
   */
  protected readonly accounts = dataSource({ store: arrayStore(accounts), pageSize: 30 });
  protected readonly contacts = dataSource({ store: arrayStore(contacts), pageSize: 30 });
  /**
   * Odd places get a debit and even places a credit, each growing with its position: place 0 has
   * credit 1,250,000 and place 1 has debit 2,500,000. Place 5 gets a debit of 0, to show a line
   * without an amount. With the default nine lines the assigned debits add up to 17,500,000 and
   * the credits to 31,250,000.
   */
  protected readonly lines = Array.from({ length: count }, (_, place) =>
    line({
      account: accounts[place % accounts.length],
      detail: contacts[place % contacts.length],
      description: place % 3 ? '' : 'بابت سفارش 881',
      [place % 2 ? 'debit' : 'credit']: place === 5 ? 0 : (place + 1) * 1_250_000,
    }),
  );
  protected readonly business = business;
  protected readonly columns = entryColumns(business, false, true);
  protected readonly summary = {
    totalItems: [
      { column: 'debit', summaryType: 'sum' as const },
      { column: 'credit', summaryType: 'sum' as const },
    ],
  };
  protected debit = 0;
  protected credit = 0;
  protected saved = 0;

  /**
   * Field initialisers run before this body, so `lines` is already filled. Without this call the
   * totals would read zero until the first edit.
   */
  constructor() {
    this.addUp();
  }

  protected readonly faults = (row: EntryRow) => row.validationMessage;
  /**
   * Compares by identity with whatever line stands third at the moment of the call. The lock
   * therefore belongs to the position: after a move, the line that arrives there is the locked
   * one. With fewer than three lines nothing is locked.
   */
  protected readonly isLocked = (row: EntryRow) => row === this.lines[2];
  protected readonly accountName = (account: Account) => account.name;
  protected readonly contactName = (contact: Contact) => contact.getDisplayName();
  protected readonly amount = (value: number) => translator().formatCurrency(value, money);

  /**
   * Adds up from scratch instead of adjusting the old totals, so it can be called at any time and
   * as often as needed. The starting value 0 makes an empty list give 0 rather than an exception.
   */
  protected addUp() {
    this.debit = this.lines.reduce((sum, { actualDebit }) => sum + actualDebit, 0);
    this.credit = this.lines.reduce((sum, { actualCredit }) => sum + actualCredit, 0);
  }

  /**
   * The answer travels back on the request object itself, as a new line with nothing but the
   * currency set, and `handled` marks it as answered.
   */
  protected answer(request: GridEditRequest) {
    request.params = line({});
    request.handled = true;
  }

  /**
   * Makes a separate line that refers to the same account and detail objects. Just one side is
   * carried over: a debit of 2,500,000 gives a line with that debit and no credit assigned, while
   * a debit of 0 or none takes the credit instead. The request must hold `oldParams`, or the
   * destructuring throws.
   */
  protected copy(request: GridEditRequest) {
    const { account, detail, description, debit, credit } = request.oldParams!;
    request.params = line({ account, detail, description, ...(debit ? { debit } : { credit }) });
    request.handled = true;
  }

  /**
   * Positions count from 1, hence the two subtractions. The inner `splice` is an argument, so it
   * removes the line before the outer one inserts it, and `to` is the position in the finished
   * list. Moving 1 to 3 in A, B, C leaves B, C, and then gives B, C, A.
   */
  protected move({ from, to }: { from: number; to: number }) {
    this.lines.splice(to - 1, 0, ...this.lines.splice(from - 1, 1));
    // The array keeps its identity when it is reordered, so the bound input doesn't change and the
    // grid has to be told to refresh. `void` drops the result on purpose, as nothing here waits
    // for it.
    void this.grid.grid?.refresh();
  }
}
