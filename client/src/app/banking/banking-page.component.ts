/*
 * Runs the banking page: it holds the connection to the bank, counts down the time it lasts and
 * opens one service at a time. `BankLink` makes the calls and reports through `changed` how many
 * seconds are left, which sets the countdown and closes a service that can't be used any more.
 * Whether a service is offered depends on the member's permission and, but for bill inquiry, on a
 * connected bank. Leaving a service goes through a question first, and then reads the connection
 * again.
 */
import { Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { Router } from '@angular/router';
import { connectionRights } from '@common/open-banking';
import { Permission } from '@common/permission';
import { FaraboomService } from '@core/api/faraboom.service';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { mayLeave } from '@shared/unsaved-changes/unsaved-changes.guard';
import { CountdownTimerComponent } from '@shared/countdown-timer.component';
import { BankAccountSelectComponent } from './bank-account-select.component';
import { BankLink } from './bank-link';
import { BillsFragmentComponent } from './bills/bills-fragment.component';
import { IbanFragmentComponent } from './iban-fragment.component';
import { StatementFragmentComponent } from './statement/statement-fragment.component';
import { TileComponent } from './tile.component';
import { BankTransferComponent } from './transfer/bank-transfer.component';

/**
 * `as const` keeps the names as literal types, so that comparing with a name that isn't in the
 * list fails to compile.
 */
const services = [
  { name: 'statement', title: 'Banking-Statement', icon: 'list', right: Permission.Banking_Statement },
  { name: 'iban', title: 'IBan-Service', icon: 'variable', right: Permission.Banking_IBan },
  { name: 'intra', title: 'Intrabank-Transfer', icon: 'switch', right: Permission.Banking_Transfer },
  { name: 'paya', title: 'Paya-Transfer', icon: 'send', right: Permission.Banking_Paya },
  { name: 'satna', title: 'Satna-Transfer', icon: 'enter', right: Permission.Banking_Satna },
  { name: 'billInquiry', title: 'Bill-Inquiry', icon: 'search', right: Permission.Banking_Bill_Inquiry },
  { name: 'billPay', title: 'Bill-Pay', icon: 'invoice', right: Permission.Banking_Bill_Pay },
] as const;
/**
 * A union of the entries above, so a service added there is part of it without further work.
 */
type Service = (typeof services)[number];

/** Connects a bank account, and shows the bank's services one at a time. */
@Component({
  selector: 'app-banking-page',
  imports: [
    AppHeaderComponent,
    BankAccountSelectComponent,
    BankTransferComponent,
    BillsFragmentComponent,
    ButtonComponent,
    CountdownTimerComponent,
    IbanFragmentComponent,
    IconComponent,
    LocalDigitsPipe,
    StatementFragmentComponent,
    TileComponent,
    TranslatePipe,
    WholeNumbersDirective,
  ],
  templateUrl: './banking-page.component.html',
  styleUrl: './banking.scss',
  styles: `
    .access {
      min-width: 0;
      padding-inline: var(--lg-gap);
    }
    .connect {
      flex-wrap: wrap;
      gap: 12px;
      padding: var(--lg-pad);
      border-bottom: 1px solid var(--lg-line);

      > lg-icon {
        --lg-icon: 36px;
      }
      > div {
        flex: 0 1 460px;
      }
    }
    :host-context(.app-mobile) .connect > div {
      flex-basis: 80%;
    }
  `,
})
export class BankingPageComponent implements OnDestroy {
  private readonly session = inject(SessionService);
  private readonly router = inject(Router);
  private readonly messageBox = inject(MessageBoxService);
  /**
   * The page needs a chosen business and year: the values are taken once, and the fields below are
   * built from them.
   */
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  /**
   * Belongs to this page alone, which must end it in `ngOnDestroy`.
   */
  protected readonly link = new BankLink(inject(FaraboomService), this.businessUser.business, this.financialYear);
  /**
   * One of the rights in `connectionRights` is enough.
   */
  protected readonly mayConnect = connectionRights.some((right) => this.businessUser.hasPermission(right));
  protected readonly services = services;
  /** The service that is shown; null in the main view. */
  protected shown: Service | null = null;
  /**
   * Undefined while the view has no countdown, so it is checked before use.
   */
  @ViewChild(CountdownTimerComponent) private readonly countdown?: CountdownTimerComponent;

  constructor() {
    inject(SelectDataSourceBuilder).resetCache();
    // Subscribed before `load` is called, since a `Subject` doesn't repeat to late listeners what
    // it has told before.
    this.link.changed.subscribe((seconds) => {
      // When the bank is gone, an open statement closes, while the bill inquiry stays open, as
      // `allows` still holds for it.
      if (this.shown && !this.allows(this.shown)) this.shown = null;
      if (!this.countdown) return;
      // Set before the reset, so that the countdown starts from the new time; after a disconnect
      // this is 0.
      this.countdown.totalSeconds = seconds;
      this.countdown.reset();
    });
    this.link.load();
  }

  ngOnDestroy(): void {
    // Stops the running call and the watch on the login window, which would otherwise go on
    // checking every 200 ms after the page is left.
    this.link.end();
  }

  /** Whether a service can be used. Bills are looked up without a bank. */
  protected allows({ name, right }: Service): boolean {
    // The permission is needed in either case; only the need for a connected bank is waived for
    // `billInquiry`.
    return this.businessUser.hasPermission(right) && (!!this.link.bank || name === 'billInquiry');
  }

  /** Goes back to the main view, where one connects again if somebody else has cut the connection since. */
  protected close(): void {
    this.shown = null;
    // Without a bank there is no connection to check. If the answer holds none, `load` drops the
    // bank and the page shows it as disconnected.
    if (this.link.bank) this.link.load();
  }

  /**
   * Within a service, back leads to the main view, and only from there to the dashboard.
   */
  protected backClicked(): void {
    // An order that is filled in may have gone out, if its answer was lost.
    if (this.shown) mayLeave(this.messageBox).subscribe((leaves) => leaves && this.close());
    else void this.router.navigateByUrl(PageUrl.getAppUrl(this.financialYear, PageUrl.Dashboard));
  }
}
