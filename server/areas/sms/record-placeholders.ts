/*
 * Supplies the values that message templates can show about one check or one installment. Each
 * function fixes the sender's language first and returns an object keyed by field, whose entries
 * are worked out when a template asks for them. Amounts go through `money`, which is handed the
 * currency of the check or of the agreement.
 */
import { agreementTitle } from '../../../common/installments';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { sum } from '../../../common/money';
import { publicAddress } from '../../http/own-address';
import { show, translatorOf } from '../../print/printing';
import { type Installment, openInstallments, owedOfItems } from '../installments/agreement';
import { agreementKey } from '../installments/agreement-calls';
import type { Check } from '../treasury/check';
import { money, type Placeholders, type Sender } from './placeholders';

export function checkPlaceholders(sender: Sender, row: Check): Placeholders {
  const words = translatorOf(sender);
  return {
    SMST_CheckNumber: () => show(words, { code: row.number }),
    SMST_CheckDate: () => show(words, { date: row.date }),
    SMST_CheckAmount: money(words, row.amount, row.currency),
    // A linked bank wins. Without one, or when its name is null, the bank name typed on the check
    // is shown.
    SMST_CheckBank: () => row.payBank?.name ?? row.payerBank,
    SMST_CheckBankBranch: () => row.payBank?.branch ?? row.payerBankBranch,
  };
}

export function installmentPlaceholders(sender: Sender, row: Installment): Placeholders {
  const words = translatorOf(sender);
  // The row must come with its agreement loaded, because currency and totals are read while the
  // object is being built.
  const agreement = row.agreement!;
  const amount = (value: number) => money(words, value, agreement.currency);
  const figure = (code: number) => () => show(words, { code });
  // Zero or missing debts drop out, so the length is the number of unpaid installments. Three of
  // 1,000 with one paid give a count of 2 and a sum of 2,000.
  const owed = () => openInstallments(sender, agreement).flatMap(({ owed }) => owed || []);
  return {
    SMST_InstallmentNumber: figure(row.number),
    SMST_InstallmentDate: () => show(words, { date: row.date }),
    // Wrapped in a function so that the debt is looked up only if the template uses this field.
    SMST_InstallmentAmount: (behind) => amount(owedOfItems(sender, [row], agreement.currency)[0])(behind),
    SMST_InstallmentAgreementTitle: () =>
      `${words.translate(agreementTitle(agreement))} ${show(words, { code: agreement.number })}`,
    SMST_InstallmentTotalAmount: amount(agreement.totalAmount),
    SMST_InstallmentCount: figure(agreement.installmentCount),
    SMST_InstallmentReceivedCount: figure(agreement.paidCount),
    SMST_InstallmentReceivedAmount: amount(agreement.paidAmount),
    SMST_InstallmentRemainingCount: () => figure(owed().length)(),
    SMST_InstallmentRemainingAmount: (behind) => amount(sum(owed(), currencyPrecision(agreement.currency)))(behind),
    SMST_InstallmentLink: () =>
      publicAddress(sender.request, `public/installment-agreement/${agreementKey(sender, agreement.id)}`),
  };
}
