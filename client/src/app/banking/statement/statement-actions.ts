import { invoicePages } from '@app/invoices/invoice-pages';
import { ReceiptKind, ReceiptType } from '@common/enums';
import { invoiceKinds } from '@common/invoice-kinds';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { receiptRights } from '@common/receipt-rights';
import type { Bank } from '@core/models/bank';
import type { BusinessUser } from '@core/models/business-user';
import type { StatementEntry, StatementSuggestion } from '@core/models/statement-entry';
import { PageUrl } from '@core/page-url';
import { pagesOf } from '@app/treasury/receipt/receipt-pages';

/** A page to which a line leads, and the rights that it needs. */
interface Target {
  page: string;
  rights: Permission[];
}

/** The page on which a record of the books is looked at or settled; null for a kind that isn't known. */
export function targetOf(suggestion: StatementSuggestion): Target | null {
  const { invoice, receipt, transfer, bankCheck, document } = suggestion;
  if (invoice) {
    const { invoiceType: type } = suggestion;
    return { page: `${invoicePages[type].viewUrl}/${invoice.id}`, rights: [invoiceKinds[type].rights.view] };
  }
  if (receipt) {
    const { kind, type, editUrl } = pagesOf(suggestion.receiptType, receipt.receiptType2);
    return { page: `${editUrl}/${receipt.id}`, rights: receiptRights(kind, type, 'View') };
  }
  if (transfer) return { page: `${PageUrl.Transfer}/${transfer.id}`, rights: [Permission.Transfer_View] };
  if (document) return { page: `${PageUrl.Document}/${document.id}`, rights: [Permission.Document_View] };
  if (!bankCheck) return null;
  const query = `?n=${encodeURIComponent(bankCheck.number)}`;
  return bankCheck.paidCheck
    ? { page: PageUrl.PaidChecksList + query, rights: [Permission.PaidCheck_View] }
    : { page: PageUrl.ReceivedChecksList + query, rights: [Permission.ReceivedCheck_View] };
}

const newRecords = {
  [ReceiptKind.Payment]: [
    ['Register-Payment', ReceiptType.Pay],
    ['Register-Expense', ReceiptType.Expense],
    ['Register-Payment-Other', ReceiptType.Unknown],
  ],
  [ReceiptKind.Receipt]: [
    ['Register-Receipt', ReceiptType.Receive],
    ['Register-Revenue', ReceiptType.Revenue],
    ['Register-Receipt-Other', ReceiptType.Unknown],
  ],
} as const;

/**
 * The actions for a line without a match: each page is handed the line. A record that the member may not open is named
 * without a page.
 */
export function actionsOf(line: StatementEntry, bank: Bank, user: BusinessUser): { text: Message; page?: string }[] {
  const data = `st_data=${encodeURIComponent(line.getJsonData(bank))}`;
  const action = (text: Message, target: Target | null) => {
    if (!target || !user.hasPermission(target.rights)) return { text };
    return { text, page: `${target.page}${target.page.includes('?') ? '&' : '?'}${data}` };
  };
  const kind = line.amount < 0 ? ReceiptKind.Payment : ReceiptKind.Receipt;
  const creating = [
    ...newRecords[kind].map(([text, type]) =>
      action(text, { page: pagesOf(kind, type).editUrl, rights: receiptRights(kind, type, 'Save') }),
    ),
    ...(user.mayTransfer ? [action('Register-Transfer', { page: PageUrl.Transfer, rights: [] })] : []),
  ];
  // An exact match is surely the line's record; a suggestion is not, and a closed one can't be looked at.
  const nameOf = (one: StatementSuggestion) =>
    one.type === 'Closed' ? 'Perhaps-Recorded-Without-Access' : madeText(translator().convertDigits(one.displayText));
  return [...line.suggestions.map((one) => action(nameOf(one), targetOf(one))), ...creating.filter(({ page }) => page)];
}
