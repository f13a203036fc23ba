/*
 * Turns receipts and cheques into the named fields that printed forms are filled with. Loading the
 * module registers two template sources, one for each kind of document. Both read the row first,
 * because the right that is needed depends on it, and then return its fields; a receipt adds lines
 * for its items and transactions. One mapping describes a transaction, and the payment lines of an
 * invoice reuse its values under other names.
 */
import { currencyName } from '../../../common/localization/currency-name';
import { amountInWords, dateInWords } from '../../../common/localization/words';
import { Permission } from '../../../common/permission';
import { PrintFormType } from '../../../common/print/form-type';
import { notAllowed } from '../../http/refusal';
import { authorOf, defineTemplateSource, type GroupFields } from '../../print/designed/fields';
import { dateOf, translatorOf } from '../../print/printing';
import { listed } from '../../texts';
import { accountPath } from '../documents/document-fields';
import { subAccountOf } from '../documents/document-print';
import { contactFields } from '../masterdata/contact-fields';
import { check } from './check';
import { type Receipt, receipt, type ReceiptTransaction } from './receipt';
import { mayReceipt } from './receipt-access';
import { wayOf, ways } from './receipt-print';

/**
 * `place` counts from zero, so the first line prints as row 1. A line with a cheque shows the
 * cheque's number, and its own reference only if that number is null or missing. Without a cheque
 * the due date stays undefined.
 */
function transactionFields(
  { currency }: Receipt,
  line: ReceiptTransaction,
  place: number,
): GroupFields<'receiptTransactions'> {
  return {
    RPT_Row: { code: place + 1 },
    RPT_Type: { message: ways[line.type] },
    RPT_Title: wayOf(line),
    RPT_Amount: { amount: line.amount, currency },
    RPT_TransactionFee: { amount: line.transactionFee, currency },
    RPT_Reference: { code: line.check?.number ?? line.reference },
    RPT_DueDate: { date: line.check?.date },
  };
}

/** The fields of a form that say how an invoice was paid: a line for each transaction of a receipt. */
export const paymentFields = (row: Receipt) =>
  row.transactions.map((line, place): GroupFields<'paymentItems'> => {
    const fields = transactionFields(row, line, place);
    // Date and number are the receipt's own, so a receipt with three transactions repeats them on
    // three lines, while amount and fee differ by line.
    return {
      R_DateTime: { date: row.dateTime },
      R_Number: { code: row.number },
      R_Amount: fields.RPT_Amount,
      R_TransactionFee: fields.RPT_TransactionFee,
      R_Type: fields.RPT_Type,
      R_Title: fields.RPT_Title,
      R_Reference: fields.RPT_Reference,
      R_DueDate: fields.RPT_DueDate,
    };
  });

defineTemplateSource(PrintFormType.Receipt, receipt.name, (context, id) => {
  const row = receipt.get(context, id);
  if (!mayReceipt(context, row, 'Print')) throw notAllowed();
  const t = translatorOf(context);
  const { amount, currency } = row;
  const own: GroupFields<'receipt'> = {
    RP_Number: { code: row.number },
    RP_DateTime: { date: row.dateTime },
    RP_Project: row.project?.title,
    RP_Description: row.description,
    RP_Amount: { amount, currency },
    RP_Currency: currencyName(t, currency),
    // As functions, this and the author below are not worked out while the object is built.
    RP_TotalAmountString: () => amountInWords(t, amount, currency),
    RP_User: () => authorOf(context, receipt.name, id),
  };
  // Keyed by id, so a contact on several items counts once: items for contacts 7, 7 and 9 leave
  // two entries. Items without a contact add none.
  const contacts = new Map(row.items.flatMap(({ contact }) => (contact ? [[contact.id, contact] as const] : [])));
  // An item whose description is empty, not just missing, prints that of the receipt.
  const items = row.items.map((item, place) => ({
    ...contactFields(context, item.contact, row),
    ...({
      RPI_Row: { code: place + 1 },
      RPI_Account: item.account?.name,
      RPI_AccountPath: accountPath(item.account),
      RPI_Amount: { amount: item.amount, currency },
      RPI_Description: item.description || row.description,
      RPI_SubAccount: subAccountOf(item).name,
      RPI_SubAccountFull: subAccountOf(item).full,
    } satisfies GroupFields<'receiptItems'>),
  }));
  // Beside the whole amount stand all whose money it is; addresses and balances would be those of one alone.
  const all = [...contacts.values()];
  const names = {
    C_DisplayName: listed(
      context.language,
      all.map(({ displayName }) => displayName),
    ),
  };
  // Two or more different contacts give only their joined names. Otherwise the single contact
  // fills its fields, and with no contact at all `contactFields` receives undefined.
  return {
    fields: { ...own, ...(all.length > 1 ? names : contactFields(context, all[0], row)) },
    lines: {
      'Receipt-Items': items,
      'Receipt-Transactions': row.transactions.map((line, place) => transactionFields(row, line, place)),
    },
  };
});

defineTemplateSource(PrintFormType.Check, check.name, (context, id, need) => {
  const { number, date, amount, currency, payee, payeeNationalId, paidCheck } = check.get(context, id);
  // Paid and received cheques have separate rights, so the row must be read before the right can
  // be chosen.
  need(paidCheck ? Permission.PaidCheck_View : Permission.ReceivedCheck_View);
  const t = translatorOf(context);
  const fields: GroupFields<'check'> = {
    CP_Number: { code: number },
    CP_Date: { date },
    CP_DateWords: () => dateInWords(t, dateOf(date)!),
    CP_Amount: { amount, currency },
    // The digits of the amount alone: the form of a cheque has a box for each.
    CP_Amount2: { code: t.formatCurrency(amount, { currency }).replaceAll(t.formats.symbols.group, '') },
    CP_AmountWords: () => amountInWords(t, amount, currency),
    CP_Currency: currencyName(t, currency),
    CP_Payee: payee,
    CP_NationalId: { code: payeeNationalId },
  };
  return { fields };
});
