/*
 * Shows an agent's account and sends what the user changes in it. On init the calendar is set, the
 * grid columns are built and the account is loaded. Most later requests end in `replace`, which
 * swaps the whole `agentProfile` for the server's answer and then renews the snapshot for unsaved
 * changes. Approval, withdrawal and discount also pass through `proof`, which gets a callback that
 * starts the same method anew. The windows share `open`, `amount` and `memo`, so they have to be
 * opened through `show`, which clears what was typed before.
 */
import { NgTemplateOutlet } from '@angular/common';
import { Component, EventEmitter, inject, Input, type OnInit, Output, ViewChild } from '@angular/core';
import { translator } from '@common/localization/translator';
import type { CommissionRow, UserProfile } from '@common/calls/account';
import { AgentService } from '@core/api/agent.service';
import { environment } from '@core/environment';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { LocalizationManager } from '@core/localization/localization-manager';
import { LocalCurrencyPipe, LocalDatePipe, TranslatePipe } from '@core/localization/pipes';
import { AgentProfile, type AgentTransaction } from '@core/models/agent-profile';
import { Business } from '@core/models/business';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { UiHelperService } from '@core/ui-helper.service';
import { Utils } from '@core/utils';
import { ButtonComponent } from '@kit/buttons/button.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextAreaComponent } from '@kit/editors/text-area.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { CellTemplateDirective } from '@kit/grid/cell-template.directive';
import { GridSettingsDirective } from '@kit/grid/grid-settings.directive';
import { GridComponent } from '@kit/grid/grid.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { PopoverDirective } from '@kit/layers/popover.directive';
import { PopupComponent } from '@kit/layers/popup.component';
import type { Column, ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { CopyBoxComponent } from '@shared/copy-box.component';
import { CurrencyAmountComponent } from '@shared/currency-amount.component';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { EMPTY } from 'rxjs';
import { ProofComponent } from '../proof.component';

const leastAmount = 10_000;
/**
 * One value of this type stands in `open`, so two windows can't be open together. Within this
 * module the name hides the DOM's own `Window` type.
 */
type Window = 'users' | 'withdrawal' | 'discount' | 'commissions' | 'link';

/** The profile's part for sales agents: applying, and then the account of their commissions. */
@Component({
  selector: 'app-agent-panel',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CellTemplateDirective,
    CopyBoxComponent,
    CurrencyAmountComponent,
    DateBoxComponent,
    GridComponent,
    GridSettingsDirective,
    LocalCurrencyPipe,
    LocalDatePipe,
    NgTemplateOutlet,
    NumberBoxComponent,
    PopoverDirective,
    PopupComponent,
    ProofComponent,
    TextAreaComponent,
    TextBoxComponent,
    TranslatePipe,
    TypedPopupDirective,
    ValidationGroupDirective,
  ],
  templateUrl: './agent-panel.component.html',
  styleUrl: './agent-panel.component.scss',
})
export class AgentPanelComponent implements OnInit {
  /** The user's profile; the agent is checked by the names in it. */
  @Input({ required: true }) profile!: UserProfile;
  /** Tells that some of the profile was stored here. */
  @Output() readonly stored = new EventEmitter<void>();
  /**
   * Set only once the view has been rendered, so it can be used from the user's actions but not in
   * `ngOnInit`.
   */
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;

  /** The agent's account; empty until the server has answered. */
  protected agentProfile = new AgentProfile();
  protected loading = false;
  /**
   * An arrow function in a field keeps `this` when it is handed to `runRequest` as a plain
   * callback.
   */
  private readonly busy = (on: boolean) => (this.loading = on);
  protected open: Window | null = null;
  /**
   * Kept after the first answer that has rows; `showCommissionTable` then opens the window without
   * asking again.
   */
  protected orders: CommissionRow[] = [];
  protected amount = 0;
  protected memo = '';
  /** What is typed to become an agent, beside the names in the profile. */
  private readonly application = {
    // Reads `this.agentProfile` at each serialization instead of holding on to one object, because
    // `replace` puts a new object in its place.
    toJSON: () => {
      const { birthDate, nationalCode, cardNumber, iban } = this.agentProfile;
      return [birthDate, nationalCode, cardNumber, iban];
    },
  };
  /** What is typed in a window. */
  protected readonly typed = { toJSON: () => [this.amount, this.memo] };
  /** The discount code that was made just now. */
  protected newDiscountToken = '';
  protected readonly format = { type: 'currency' as const, currency: 'IRT', precision: 0 };
  protected readonly required: ValidationRule[] = [{ type: 'required' }];
  protected gridColumns: Column<AgentTransaction>[] = [];
  private readonly tracker = new UnsavedChangesTracker();
  private readonly agentService = inject(AgentService);
  private readonly http = inject(HttpService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly uiHelperService = inject(UiHelperService);
  protected readonly mobile = this.uiHelperService.isMobileVersion();

  ngOnInit(): void {
    // Agents belong to the Iranian market, whatever calendar the last business had.
    if (LocalizationManager.instance.calendar !== 'Persian') this.uiHelperService.setCalendar('Persian');
    this.gridColumns = this.createGridColumns();
    // The first load takes the same way as later answers, so the snapshot is also taken of the
    // loaded fields and not of the empty profile.
    this.replace(this.agentService.profile());
  }

  /**
   * Both origins may end in a slash, and one is cut before `PageUrl.Register` is added, so that
   * path has to bring its own. The code is that of the empty profile until the account has loaded.
   */
  protected get link(): string {
    const origin = environment.phoneShell ? PageUrl.getPublicAppUrl('/') : `${Utils.getOrigin()}/`;
    return `${origin.replace(/\/$/, '')}${PageUrl.Register}?agent=${this.agentProfile.code}`;
  }

  /**
   * A getter, since the balance changes with each answer. With a balance of 50,000 the range is
   * 10,000 to 50,000; with 8,000 it is 10,000 to 8,000, which no amount can meet.
   */
  protected get amountRules(): ValidationRule[] {
    return [{ type: 'range', min: leastAmount, max: this.agentProfile.balance }];
  }

  protected show(window: Window): void {
    this.amount = 0;
    this.memo = '';
    this.open = window;
  }

  /**
   * Joins the names from the user's profile with the fields typed here. When `proof` calls back,
   * the whole method runs again and so reads the fields as they are by then.
   */
  protected approveAgent(): void {
    const { nationalCode, cardNumber, iban } = this.agentProfile;
    const { firstName, lastName } = this.profile;
    // The date must be filled in before this runs: the `!` satisfies the compiler only and checks
    // nothing at run time.
    const birthDate = this.agentProfile.birthDate!;
    const approval = this.agentService.approve({ firstName, lastName, birthDate, nationalCode, cardNumber, iban });
    // `whenRefused` stands before `handleError`, so it meets a failure first, and the handler
    // below gets what it lets through.
    const request = approval.pipe(this.proof.whenRefused(() => this.approveAgent())).handleError((failure) => {
      // Statuses 400 and 404 carry a text that is shown in a message box; others go to the default
      // handler. `EMPTY` then ends the request without a value, so the account is not replaced and
      // `stored` does not fire.
      if (failure.status !== 400 && failure.status !== 404) return this.http.defaultErrorHandler(failure);
      this.messageBox.show({ title: 'Agent-Not-Approved', text: failure.error });
      return EMPTY;
    });
    this.replace(request, () => this.stored.emit());
  }

  /**
   * Only the flag is turned on the present object, after the server has answered. The other fields
   * keep their values and can be sent again with a new approval.
   */
  protected changeAgentInfo(): void {
    this.ask('Warning', () =>
      runRequest(this.agentService.unApprove(), this.busy, () => {
        this.agentProfile.approved = false;
        this.stored.emit();
      }),
    );
  }

  /**
   * The comment disappears at once, before the server has answered, and `loading` is not touched.
   */
  protected adminCommentSeen(): void {
    this.agentProfile.adminComments = '';
    this.agentService.adminCommentSeen().subscribe();
  }

  /**
   * An empty table is not remembered: with no rows, `orders.length` is 0 and the next call asks
   * the server again.
   */
  protected showCommissionTable(): void {
    if (this.orders.length) return this.show('commissions');
    runRequest(this.agentService.commissionTable(), this.busy, (orders) => {
      this.orders = orders;
      this.show('commissions');
    });
  }

  protected doWithdrawal(): void {
    const { amount, memo } = this;
    const request = this.agentService.withdrawalRequest({ amount, memo });
    // The window is closed in the callback, so after a failure it stays open with the amount and
    // memo still in it.
    this.replace(request.pipe(this.proof.whenRefused(() => this.doWithdrawal())), () => (this.open = null));
  }

  protected doDiscount(): void {
    const request = this.agentService.discountTokenRequest({ amount: this.amount });
    // Lines without a code are passed over: tokens of '', 'B' and 'A', in this order, give 'B'. If
    // no line has one, the field becomes empty, which also removes the code of an earlier request.
    this.replace(request.pipe(this.proof.whenRefused(() => this.doDiscount())), ({ transactions }) => {
      this.open = null;
      // The newest line comes first.
      this.newDiscountToken = transactions.find(({ discountToken }) => discountToken)?.discountToken ?? '';
    });
  }

  protected cancelWithdrawal(): void {
    this.ask('Withdrawal-Cancel', () => this.replace(this.agentService.cancelWithdrawalRequest()));
  }

  /**
   * The grid row names the code `discountToken`, while the request wants it as `code`; hence the
   * renaming in the parameter.
   */
  protected cancelDiscount({ discountToken: code }: AgentTransaction): void {
    this.ask('Discount-Code-Cancel', () => this.replace(this.agentService.cancelDiscountToken({ code })));
  }

  /**
   * The first two columns read the same `dateTime` field. The second has a `name` to tell it apart
   * and leaves filtering to the first.
   */
  private createGridColumns(): Column<AgentTransaction>[] {
    // Made just for the header filter, with the same calendar that `ngOnInit` sets, so that its
    // dates are grouped as they are shown.
    const business = new Business({ calendar: 'Persian', currency: 'IRT' });
    return [
      {
        dataField: 'dateTime',
        caption: 'Date',
        dataType: 'date',
        width: 110,
        headerFilter: Utils.createDateHeaderFilter(business),
        calculateFilterExpression: Utils.calcDateHeaderFilter('dateTime'),
      },
      {
        name: 'time',
        dataField: 'dateTime',
        caption: 'Time',
        width: 90,
        allowFiltering: false,
        allowHeaderFiltering: false,
        format: (value: Date) => translator().formatDate(value, 'HH:mm:ss'),
      },
      { dataField: 'description', caption: 'Description', minWidth: 100, cellTemplate: 'description' },
      { dataField: 'userName', caption: 'User', width: 150 },
      { dataField: 'businessName', caption: 'Business', width: 150 },
      {
        dataField: 'amount',
        caption: 'Amount',
        dataType: 'number',
        width: 140,
        format: this.format,
        cellTemplate: 'amount',
      },
    ];
  }

  /**
   * The action is passed on as `onYes` and not run here, so asking by itself changes nothing.
   */
  private ask(title: Message, onYes: () => void): void {
    this.messageBox.show({ title, text: 'Are-You-Sure', type: 2, onYes });
  }

  /** Sends a request and takes over its answer, which holds the agent's whole account. */
  private replace(request: HttpRequest<AgentProfile>, done?: (agentProfile: AgentProfile) => void): void {
    // The order matters: `application` reads `this.agentProfile`, so the snapshot must be renewed
    // after the swap. `done` comes last and finds both up to date.
    runRequest(request, this.busy, (agentProfile) => {
      this.agentProfile = agentProfile;
      this.tracker.resetSnapshot(this.application);
      done?.(agentProfile);
    });
  }
}
