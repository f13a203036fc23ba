/*
 * Reads the open cheques up to a date some days ahead and prepares them as rows and totals. One
 * setting switches between paid and received cheques, and with it both the service that is asked
 * and the list page that is linked. read() puts the filter together, and show() turns the answer
 * into totals for each currency and rows with bank name and picture, so that the template has
 * nothing left to work out.
 */
import { Component, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { bankPicture } from '@app/masterdata/bank/bank-picture';
import { PaidCheckService } from '@app/treasury/check/paid-check.service';
import { ReceivedCheckService } from '@app/treasury/check/received-check.service';
import { openChecks } from '@common/checks';
import type { WidgetSettings } from '@common/dashboard';
import type { Page } from '@common/filter';
import { DateHelper } from '@core/date-helper';
import { HttpService } from '@core/http.service';
import { LocalDatePipe, LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { Bank } from '@core/models/bank';
import type { Check } from '@core/models/check';
import { PageUrl } from '@core/page-url';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { IconComponent } from '@kit/icons/icon.component';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { StateComponent } from '@kit/layers/state.component';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { CountedTotalComponent } from '../frame/counted-total.component';
import { type CountedTotal, totalsByCurrency } from '../frame/figures';
import { ReadingWidget } from '../frame/widget';
import { WidgetFrameComponent } from '../frame/widget-frame.component';
import { DueAmountComponent } from './due-amount.component';

interface Settings extends WidgetSettings {
  /**
   * Picks the side: true for cheques paid out, false for those received.
   */
  paid: boolean;
  /** The number of days ahead. */
  days: number | null;
}

/** Lists the open cheques that are due soon, or overdue. */
@Component({
  selector: 'app-checks-widget',
  imports: [
    CountedTotalComponent,
    DueAmountComponent,
    IconComponent,
    LocalDatePipe,
    LocalDigitsPipe,
    NumberBoxComponent,
    PopoverDirective,
    RouterLink,
    StateComponent,
    TranslatePipe,
    WholeNumbersDirective,
    WidgetFrameComponent,
  ],
  templateUrl: './checks-widget.component.html',
  styleUrl: './rows.scss',
})
export class ChecksWidgetComponent extends ReadingWidget<Settings, Page<Check>> {
  protected readonly defaults: Settings = { title: 'Received-Checks', paid: false, days: 3 };
  protected rows: { check: Check; bankName: string; bank: string; picture: string }[] = [];
  protected totals: CountedTotal[] = [];

  private readonly paidCheckService = inject(PaidCheckService);
  private readonly receivedCheckService = inject(ReceivedCheckService);

  /**
   * Makes the same choice as read(), so the link leads to the list from which the rows come.
   */
  protected get list(): string {
    return this.address(this.setting.paid ? PageUrl.PaidChecksList : PageUrl.ReceivedChecksList);
  }

  protected read() {
    const limit = DateHelper.today();
    // An empty number of days counts as 0, which leaves what is due by today. A day past the end
    // of the month rolls over: April 30 with 3 days gives May 3.
    limit.setDate(limit.getDate() + (this.setting.days ?? 0));
    // The filter has an upper limit only, so overdue cheques stay in however old they are, and the
    // rising order puts them first.
    return (this.setting.paid ? this.paidCheckService : this.receivedCheckService).listObservable(...this.books, {
      filter: [['date', '<=', limit], 'and', openChecks],
      sort: [{ selector: 'date', desc: false }],
    });
  }

  protected show({ data: checks }: Page<Check>): void {
    this.totals = totalsByCurrency(checks);
    this.rows = checks.map((check) => {
      // A cheque without a bank record has just the payer's bank name and branch. They are put
      // into a temporary Bank, so that picture and label are made the same way for both.
      const bank = check.payBank ?? new Bank({ name: check.payerBank, branch: check.payerBankBranch });
      const picture = HttpService.apiUrl + bankPicture(bank);
      // Name and branch are joined by a dash; a missing part is dropped along with its dash.
      return { check, picture, bankName: bank.name, bank: [bank.name, bank.branch].filter(Boolean).join(' - ') };
    });
  }
}
