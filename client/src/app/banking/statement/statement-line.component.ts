/*
 * Shows one line with its facts and figures and, in match mode, a way from it to the books. The
 * lists for the template are worked out in ngOnChanges(), so rendering only reads them. An exact
 * match goes through show(), which opens a record's view or a page; the menu for suggestions and
 * unmatched lines goes through open() to a new window.
 */
import { Component, inject, Input, type OnChanges } from '@angular/core';
import { LocalCurrencyPipe, LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import type { Bank } from '@core/models/bank';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { StatementEntry, StatementSuggestion } from '@core/models/statement-entry';
import { PageUrl } from '@core/page-url';
import { ButtonComponent } from '@kit/buttons/button.component';
import { MenuButtonComponent } from '@kit/layers/menu-button.component';
import type { MenuItem } from '@kit/layers/menu-item';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { actionsOf, targetOf } from './statement-actions';

/** One line of the statement, and in match mode how it stands against the books. */
@Component({
  selector: 'app-statement-line',
  host: { role: 'listitem', '[class.card]': 'matchMode' },
  imports: [
    ButtonComponent,
    CurrencyAmountComponent,
    LocalCurrencyPipe,
    LocalDatePipe,
    LocalDigitsPipe,
    MenuButtonComponent,
    TranslatePipe,
  ],
  template: `
    <div class="line">
      <span class="lg-badge">{{ row | localDigits }}</span>
      <div class="when">
        <span>{{ line.dateTime | localDate }}</span>
        <small>{{ line.dateTime | localDate: 'HH:mm:ss' }}</small>
      </div>
      <div class="what">
        <bdi>{{ line.description | localDigits }}</bdi>
        <small class="facts">
          @for (fact of facts; track fact.label) {
            <span
              >{{ fact.label | translate }}: <bdi>{{ fact.value | localDigits }}</bdi></span
            >
          }
        </small>
      </div>
      <div class="figures lg-figures">
        <app-currency-amount positiveClass="cl-green" [amount]="line.amount" [currency]="bank.currency" />
        <small>
          {{ 'Balance' | translate }}:
          <bdi dir="ltr">{{ line.balance | localCurrency: { currency: bank.currency } }}</bdi>
        </small>
      </div>
    </div>
    @if (matchMode) {
      @if (line.exactMatch; as match) {
        <lg-button
          icon="check"
          tone="success"
          look="tint"
          [text]="match.displayText | localDigits"
          (click)="show(match)"
        />
      } @else if (line.suggestions.length) {
        <lg-menu-button icon="tips" text="Suggestions" tone="blue" look="tint" arrow [items]="menuItems" />
      } @else {
        <lg-menu-button
          icon="warning"
          text="No-Match-Found"
          tone="orange"
          look="tint"
          [arrow]="menuItems.length > 0"
          [disabled]="menuItems.length === 0"
          [items]="menuItems"
        />
      }
    }
  `,
  styleUrl: './statement-line.component.scss',
})
export class StatementLineComponent implements OnChanges {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input({ required: true }) bank!: Bank;
  @Input({ required: true }) line!: StatementEntry;
  @Input({ required: true }) row = 0;
  @Input() matchMode = false;
  protected facts: { label: Message; value: string }[] = [];
  protected menuItems: MenuItem[] = [];
  private readonly views = inject(ItemsViewService);

  /**
   * Runs before the first rendering and whenever an input gets a new value. A line that is changed
   * in place triggers nothing, so the parent has to pass a new object for the facts and the menu
   * to follow.
   */
  ngOnChanges(): void {
    const { branch, agentBranch, reference } = this.line;
    const facts: typeof this.facts = [
      { label: 'Branch', value: branch },
      { label: 'Agent-Branch', value: agentBranch },
      { label: 'Reference', value: reference },
    ];
    // Drops facts without a value: with a branch and a reference but no agent branch, two remain.
    this.facts = facts.filter(({ value }) => value);
    // An action without a page stays in the menu but is disabled, so the user still sees that it
    // exists.
    this.menuItems = actionsOf(this.line, this.bank, this.businessUser).map(({ text, page }) => ({
      text,
      disabled: !page,
      // The page is certain here as long as the menu doesn't run disabled items.
      action: () => this.open(page!),
    }));
  }

  protected show(match: StatementSuggestion): void {
    const target = targetOf(match);
    // Does nothing if the match leads nowhere or the user lacks the rights for its target.
    if (!target || !this.businessUser.hasPermission(target.rights)) return;
    // Comes before the views, because a match that names a year has to be opened in that year and
    // the views below are given no year.
    if (match.yearKey) return this.open(target.page, { key: match.yearKey });
    // The first record that is present decides the view. If there is none, the target's page is
    // opened in the current year.
    const { invoice, receipt, transfer, document } = match;
    if (invoice) this.views.showInvoice(invoice.id, match.invoiceType);
    else if (receipt) this.views.showReceipt(receipt.id, match.receiptType, receipt.receiptType2);
    else if (transfer) this.views.showTransfer(transfer.id);
    else if (document) this.views.showDocument(document.id);
    else this.open(target.page);
  }

  /**
   * Needs no more of a year than its key, so that a match can name one without the whole
   * FinancialYear being loaded.
   */
  private open(page: string, year: Pick<FinancialYear, 'key'> = this.financialYear): void {
    // The statement stays open behind the new window; coming back to it gives the focus event on
    // which StatementFragmentComponent reads its lines again.
    window.open(PageUrl.getAppUrl(year, page), '_blank');
  }
}
