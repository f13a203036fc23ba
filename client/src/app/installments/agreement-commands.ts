import { AccountType, InstallmentAgreementStatus, InstallmentStatus, ReceiptType } from '@common/enums';
import { projectOf } from '@common/installments';
import { translator } from '@common/localization/translator';
import { Account } from '@core/models/account';
import type { Installment, InstallmentAgreement } from '@core/models/installment-agreement';
import { Receipt, ReceiptItem } from '@core/models/receipt';
import type { AgreementRights } from './agreement-config';

const { Draft, InProgress, Canceled, Settled } = InstallmentAgreementStatus;

/** The states to which a command leads from the agreement's. */
export function findStatuses({ isInProgress, canBeDraft }: InstallmentAgreement): InstallmentAgreementStatus[] {
  if (!isInProgress) return [InProgress];
  return canBeDraft ? [Draft, Canceled, Settled] : [Canceled, Settled];
}

/**
 * The commands that can be given for an instalment. Paying a draft's puts the agreement in progress. The amount of an
 * early settlement is received like any other debt, and what a cancelled agreement has settled needs no payment.
 */
export function allowedCommands(agreement: InstallmentAgreement, item: Installment, rights: AgreementRights) {
  const isOver = agreement.isCanceled && item.status === InstallmentStatus.Settled;
  const payable = !item.paid && !isOver && (!agreement.isDraft || rights.allowEdit);
  return {
    receive: payable && !agreement.isSettled && rights.allowSaveReceipt && item.allowReceive,
    mark: payable && rights.allowCommands,
    takeBack: item.receipt ? rights.allowDeleteReceipt : (item.paid || item.received > 0) && rights.allowCommands,
    view: item.receipts.length > 0 && rights.allowViewReceipt,
  };
}

const longestDescription = 200;

/** Makes a receipt that pays an instalment once it is saved. The user adds how the money came. */
export function newReceipt(agreement: InstallmentAgreement, item: Installment): Receipt {
  const t = translator();
  const { contact, currency } = agreement;
  const what = `${agreement.displayName} (${t.translate('Installment')} #${item.number})`;
  const description = [t.translate('Log-Receipt'), contact!.displayName, what].join(' - ').slice(0, longestDescription);
  // The account has no id: it makes the line a contact's, and the server takes the default account.
  const account = Object.assign(new Account(), { accountType: AccountType.AccountsPayable });
  const amount = item.asked || item.rest;
  const items = [Object.assign(new ReceiptItem(), { description, amount, contact, account })];
  const installment = { id: item.id };
  const project = projectOf(agreement.invoices ?? []);
  const about = { description, receiptType2: ReceiptType.Receive, currency, project };
  return Object.assign(new Receipt(), { ...about, items, installment, openAmount: amount });
}
