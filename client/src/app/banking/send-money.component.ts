/*
 * Confirms an order, sends it and shows what came of it. The host calls confirm(), which opens the
 * panel; OK runs send(), which gets the call from the host's order function. A success goes on to
 * show(), which tells the host and opens the transfer, the receipt or a panel with the reference.
 * Each order carries a mark that stays the same until one succeeds.
 */
import { Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { ProofComponent } from '@app/account/proof.component';
import type { OpenBankingResult, SentMoney } from '@common/calls/banking';
import { ReceiptKind, ReceiptType } from '@common/enums';
import type { BankRequest } from '@core/api/faraboom.service';
import { TranslatePipe } from '@core/localization/pipes';
import { ButtonComponent } from '@kit/buttons/button.component';
import { notifyError } from '@kit/layers/notify';
import { FactComponent } from '@shared/records/fact.component';
import { ItemsViewService } from '@shared/records/items-view.service';
import { marked } from '@core/random-id';
import { withDefaults } from '@shared/select/awaited-lists';
import { finalize } from 'rxjs';
import { BankingPanelComponent } from './panel.component';

/**
 * The last steps of all money that leaves through the bank: the facts that stand inside are confirmed, the order is sent,
 * and the record that was made of it opens, or else the bank's reference.
 */
@Component({
  selector: 'app-send-money',
  imports: [BankingPanelComponent, ButtonComponent, FactComponent, ProofComponent, TranslatePipe],
  template: `
    @if (confirmVisible) {
      <app-banking-panel heading="Confirm-Transfer" [loading]="loading" (close)="confirmVisible = false">
        <ng-content />
        <div class="row">
          <lg-button text="OK" icon="check" tone="success" look="filled" [disabled]="loading" (click)="send()" />
        </div>
      </app-banking-panel>
    }
    @if (result) {
      <app-banking-panel heading="Result" (close)="result = null">
        <h2 class="green">{{ 'Bank-Transfer-Successful' | translate }}</h2>
        <app-fact label="Reference" [value]="result.id" />
      </app-banking-panel>
    }
    <app-proof />
  `,
  styleUrl: './banking.scss',
})
export class SendMoneyComponent {
  /** Makes the call; null when there is nothing to send. */
  @Input({ required: true }) order!: (mark: { requestMark: string }) => BankRequest<SentMoney> | null;
  /** Whether the panel closes after a call that failed, not after one that the bank refused. */
  @Input() closeOnFailure = false;
  @Output() readonly sent = new EventEmitter<void>();
  loading = false;
  protected confirmVisible = false;
  protected result: SentMoney | null = null;
  /**
   * Kept over failed, refused and repeated tries, so that they all carry the same mark as the
   * first.
   */
  private mark = marked({});
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly views = inject(ItemsViewService);

  /**
   * The panel opens in the callback, so it need not be visible yet when this returns.
   */
  confirm(): void {
    withDefaults(() => (this.confirmVisible = true));
  }

  protected send(): void {
    // During a call the order function isn't even asked, so a second click sends nothing.
    const request = this.loading ? null : this.order(this.mark);
    if (!request) return;
    this.loading = true;
    const ended = finalize<OpenBankingResult<SentMoney>>(() => (this.loading = false));
    request
      .pipe(
        this.proof.whenRefused(() => this.send()),
        ended,
      )
      .subscribe({
        // A refusal by the bank arrives here as an ordinary answer. Its message is shown and the
        // panel stays open for another try.
        next: ({ success, data, errorMessage }) => {
          if (success) this.show(data);
          else notifyError(errorMessage);
        },
        error: () => (this.confirmVisible = !this.closeOnFailure),
      });
  }

  private show(sent: SentMoney): void {
    // This order is done, so the next one must not carry its mark.
    this.mark = marked({});
    this.sent.emit();
    this.confirmVisible = false;
    // A transfer or a receipt opens as a record of its own; for anything else the result is kept,
    // which shows the reference.
    if (sent.type === 'transfer') this.views.showTransfer(sent.id);
    else if (sent.type === 'receipt') this.views.showReceipt(sent.id, ReceiptKind.Payment, ReceiptType.Pay);
    else this.result = sent;
  }
}
