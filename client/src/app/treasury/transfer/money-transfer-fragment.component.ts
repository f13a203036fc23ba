/*
 * Edits a transfer, new or stored, through two `TransferSide` objects that show the record's
 * outgoing and incoming halves. A change of kind, holder, amount or rate ends in `updateToAmount`,
 * which lets `TransferRates` bring the record's amounts into line. Usually it starts from the
 * outgoing amount; while `received` holds, it starts from the incoming one. A new transfer may
 * also begin from a bank statement's row in the address, which is dropped from there once the
 * transfer is saved.
 */
import { Component, inject } from '@angular/core';
import { ownWordsOf, transferWords } from '@common/own-words';
import { Permission } from '@common/permission';
import { MoneyTransferService } from '@core/api/money-transfer.service';
import { DateHelper } from '@core/date-helper';
import { TranslatePipe } from '@core/localization/pipes';
import { MoneyTransfer } from '@core/models/money-transfer';
import type { StatementEntry } from '@core/models/statement-entry';
import { PageUrl } from '@core/page-url';
import { RadioGroupComponent } from '@kit/editors/radio-group.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { FieldsComponent } from '@shared/records/fields.component';
import { RecordEditor, type RecordEditorConfig } from '@shared/records/record-editor';
import { RecordFrameComponent } from '@shared/records/record-frame.component';
import { AmountFieldComponent } from '../fields/amount-field.component';
import { EnteredDirective } from '../fields/entered.directive';
import { HolderSelectComponent } from '../fields/holder-select.component';
import { dropUnoffered, type HolderKind, holderKinds, holderKindsOf, holderTitles } from '../fields/holders';
import { RecordHeadComponent } from '../fields/record-head.component';
import { StatementRow } from '../statement-row';
import { transferConfig } from './transfer-config';
import { TransferRates } from './transfer-rates';
import { TransferSide } from './transfer-side';

/** The editor of a transfer between two of the business's own bank accounts, cash desks and petty cashes. */
@Component({
  selector: 'app-money-transfer-fragment',
  imports: [
    AmountFieldComponent,
    EnteredDirective,
    FieldsComponent,
    HolderSelectComponent,
    LocalizeSelectBoxDirective,
    RadioGroupComponent,
    RecordFrameComponent,
    RecordHeadComponent,
    TextBoxComponent,
    TranslatePipe,
  ],
  template: `
    <app-record-frame [screen]="this">
      <ng-template #body>
        <app-record-head [editor]="this" />
        <div class="halves" (appEntered)="frame.focusSave()">
          @for (side of sides; track side) {
            @let currency = side.holder?.currency ?? business.currency;
            <section [attr.aria-label]="side.title | translate">
              <h2>{{ side.title | translate }}</h2>
              <app-fields columns="3">
                <lg-radio-group
                  appLocalizeSelectBox
                  style="--span: 3"
                  layout="horizontal"
                  valueExpr="kind"
                  displayExpr="text"
                  [title]="side.title"
                  [items]="kinds"
                  [value]="side.kind"
                  (valueChange)="side.choose($event); updateToAmount()"
                />
                <app-holder-select
                  lgFirst
                  required
                  showNewButton
                  style="--span: 2"
                  [businessUser]="businessUser"
                  [financialYear]="financialYear"
                  [kind]="side.kind"
                  [(value)]="side.holder"
                  (valueChange)="holderChosen(side)"
                />
                <app-amount-field
                  [style.--span]="mobile ? 2 : 1"
                  [business]="business"
                  [currency]="currency"
                  [rate]="side.rate"
                  [readOnly]="side.name === 'to'"
                  [(value)]="side.amount"
                  (valueChange)="received = null; updateToAmount()"
                />
                @if (side.kind === 'bank') {
                  <lg-text-box
                    [style.--span]="mobile ? 1 : 2"
                    label="Reference"
                    [maxLength]="50"
                    [(value)]="side.reference"
                  />
                  <app-amount-field fee [business]="business" [currency]="currency" [(value)]="side.fee" />
                }
              </app-fields>
              @if (side.name === 'to' && disableSave) {
                <p role="alert">{{ 'Transfer-Between-Foreign-Currencies' | translate }}</p>
              }
            </section>
          }
        </div>
      </ng-template>
    </app-record-frame>
  `,
  styleUrls: ['../halves.scss', './sides.scss'],
  styles: `
    p {
      margin: 0 var(--lg-pad);
      color: var(--lg-red);
    }
  `,
})
export class MoneyTransferFragmentComponent extends RecordEditor<MoneyTransfer> {
  /**
   * Must stand before `sides`, because fields are initialized in order and both sides begin with
   * the first kind offered here.
   */
  private readonly offered = holderKindsOf(this.businessUser);
  /**
   * The order counts: `takeStatement` picks the outgoing side by index 0 and the incoming one by
   * index 1.
   */
  protected readonly sides = [new TransferSide('from', this.offered[0]), new TransferSide('to', this.offered[0])];
  /**
   * Filled by `showSides`, because the list depends on the record as well as on the member.
   */
  protected kinds: { kind: HolderKind; text: MessageKey }[] = [];
  /** What a bank's statement says has come in. It holds in its currency until somebody types another amount. */
  protected received: { amount: number; currency: string | null } | null = null;
  /**
   * Set in `initUI`, so nothing may read it before then.
   */
  private rates!: TransferRates;
  private readonly transferService = inject(MoneyTransferService);
  private readonly statement = inject(StatementRow);
  /**
   * The read-only view builds on the same settings. `describe` spreads them first, so an entry of
   * its own wins over a shared one.
   */
  private readonly common = transferConfig(this.business, this.financialYear);

  protected describe(): RecordEditorConfig<MoneyTransfer> {
    const { business, financialYear } = this;
    return {
      ...this.common,
      listUrl: PageUrl.Transfers,
      viewPermission: Permission.Transfer_View,
      savePermission: Permission.Transfer_Save,
      // A function, so that `rates` is read when it is called and not when the configuration is
      // built. It answers null for a business without several currencies.
      currency: () =>
        business.supportMultiCurrency ? { local: false, currency: '', currencyRate: 1, table: this.rates.table } : null,
      // A new transfer takes nothing but the date from the previous one. Without a previous one,
      // `Object.assign` skips the null or undefined.
      create: (previous) => Object.assign(new MoneyTransfer(), previous && { dateTime: previous.dateTime }),
      copy: (transfer) => {
        // The sides of a copy may change, so a description that nobody wrote is left out.
        const description = ownWordsOf(transfer, transferWords) ? '' : transfer.description;
        // Runs after the description has been judged, since that test needs the transfer as it
        // was.
        Object.assign(transfer, { number: 0, dateTime: DateHelper.today(), description });
        dropUnoffered(transfer);
      },
      save: (transfer) => {
        // The same test as in `updateToAmount`: the incoming amount counts as given only while the
        // incoming side is in the currency in which it was received. `adoptRates` reads the flag
        // from the record to restore that state.
        const toGiven = this.received?.currency === transfer.toCurrency;
        const asked = { asksFirst: true, ofStatement: !!this.statement.entry };
        // The flags go into a spread copy, so they aren't written to the record being edited.
        // `ofStatement` is read here while the row is still in the address; `afterSave` takes it
        // out.
        return this.transferService.save(business, financialYear, { ...transfer, toGiven, ...asked });
      },
      saved: 'Transfer-Saved',
    };
  }

  override get disableSave(): boolean {
    // The guard comes first because this getter may be asked before `initUI` has created `rates`.
    // The template shows its warning about foreign currencies by the same answer.
    return !this.initializing && !this.rates.allows(this.record);
  }

  protected override initUI(): void {
    const { business, record } = this;
    this.rates = new TransferRates(business);
    // Must run before `adoptRates`, since it clears `received`, which `adoptRates` may set again.
    this.showSides();
    // A stored transfer stops here: its amounts aren't calculated anew, and a statement's row in
    // the address can't overwrite it.
    if (record.id) return this.adoptRates();
    // A copy goes by today's rates.
    this.updateToAmount();
    this.takeStatement(this.statement.entry);
  }

  protected override afterSave(): void {
    this.showSides();
    this.adoptRates();
    this.selects.renewBalances();
    // The address is renewed only after the router has removed the row. Without a row in the
    // address the callback isn't called at all.
    this.statement.recorded(() => this.renewAddress());
  }

  protected override get isOfToday(): boolean {
    // A statement's row brings its own date, so the transfer isn't treated as one of today while
    // the row is in the address.
    return super.isOfToday && !this.statement.entry;
  }

  private showSides(): void {
    // What was received belongs to the record shown before.
    this.received = null;
    for (const side of this.sides) side.show(this.record);
    // A stored transfer may name a kind that is closed to the member.
    const named = this.sides.map(({ kind }) => kind);
    // Filtering `holderKinds` keeps its order. If a member is offered cash and bank and the stored
    // transfer names a petty cash, all three appear; with a new transfer it is just the two.
    const kinds = holderKinds.filter((kind) => this.offered.includes(kind) || named.includes(kind));
    this.kinds = kinds.map((kind) => ({ kind, text: holderTitles[kind] }));
  }

  private adoptRates(): void {
    this.rates.adopt(this.record);
    // Keeps the stored incoming amount as the fixed one, so that a later change of a holder or
    // rate starts from it.
    if (this.record.toGiven || this.rates.followsTarget(this.record)) this.holdReceived();
  }

  private holdReceived(): void {
    // The amount is kept with its currency, because in another currency the same number would mean
    // something else.
    this.received = { amount: this.record.toAmount, currency: this.record.toCurrency };
  }

  protected updateToAmount(): void {
    const { record, received } = this;
    // Say 500 was received in USD. While the incoming holder is in USD, the amount stays 500 and
    // `apply` is told 'to'. With a holder in EUR it is told 'from'. `received` isn't cleared by
    // that, so returning to a USD holder brings the 500 back.
    const holds = received?.currency === record.toCurrency;
    if (holds) record.toAmount = received!.amount;
    this.rates.apply(record, holds ? 'to' : 'from');
  }

  /** No rate is asked for while the transfer is impossible, so the other side's may still be missing. */
  protected holderChosen({ holder }: TransferSide): void {
    this.updateToAmount();
    if (this.disableSave) return;
    // A missing rate comes first, even if it belongs to the other side. Otherwise it is the chosen
    // holder's currency, and with no holder the business's own.
    this.takeRate(this.rates.missing(this.record) ?? holder?.currency ?? this.business.currency);
  }

  /** A stored transfer keeps its rates until one of its sides is changed, or the rates themselves. */
  override rateChanged(): void {
    this.updateToAmount();
  }

  /** Without all rates nothing is saved: the user is asked for the missing one. */
  protected override prepare(): boolean {
    // With no rate missing this is true at once; otherwise the answer is that of `awaitRate`.
    const missing = this.rates.missing(this.record);
    return !missing || this.awaitRate(missing);
  }

  private takeStatement(statement: StatementEntry | null): void {
    if (!statement) return;
    const { dateTime, description, amount, bank, reference } = statement;
    Object.assign(this.record, { dateTime, description });
    // A row without an amount has no direction, so it gives just its date and description.
    if (amount === 0) return;
    // Money in is positive: 300 fills the incoming side with 300, and -300 fills the outgoing side
    // with 300.
    const side = this.sides[amount > 0 ? 1 : 0];
    // The kind is chosen first and the rest written after it, so the statement's bank, amount and
    // reference are what remains on the side.
    side.choose('bank');
    Object.assign(side, { holder: bank, amount: Math.abs(amount), reference });
    // Reads the amount and currency back from the record, so the side must be filled before. It
    // must also precede `updateToAmount`, which would otherwise start from the outgoing side.
    if (side.name === 'to') this.holdReceived();
    this.updateToAmount();
  }
}
