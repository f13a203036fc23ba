import { ReceiptItemType, ReceiptKind, ReceiptType } from '@common/enums';
import { PageUrl } from '@core/page-url';

/** The editor and the list of one type of receipt or payment. */
export interface ReceiptPages {
  kind: ReceiptKind;
  type: ReceiptType;
  itemType: ReceiptItemType;
  title: 'Receive' | 'Pay' | 'Revenue' | 'Expense';
  /** The name in the menu where the title alone would be taken for that of the ordinary ones. */
  menuTitle: 'Receive-Other' | 'Pay-Other' | null;
  editUrl: string;
  listUrl: string;
}

const pages = (
  kind: ReceiptKind,
  type: ReceiptType,
  itemType: ReceiptItemType,
  title: ReceiptPages['title'],
  editUrl: string,
  listUrl: string,
  menuTitle: ReceiptPages['menuTitle'] = null,
): ReceiptPages => ({ kind, type, itemType, title, editUrl, listUrl, menuTitle });

const { Receipt, Payment } = ReceiptKind;
const { Contact, Account, Revenue, Expense } = ReceiptItemType;

export const receiptPages = [
  pages(Receipt, ReceiptType.Receive, Contact, 'Receive', PageUrl.Receive, PageUrl.ReceiveList),
  pages(Payment, ReceiptType.Pay, Contact, 'Pay', PageUrl.Pay, PageUrl.PayList),
  pages(Receipt, ReceiptType.Revenue, Revenue, 'Revenue', PageUrl.Revenue, PageUrl.Revenues),
  pages(Payment, ReceiptType.Expense, Expense, 'Expense', PageUrl.Expense, PageUrl.Expenses),
  pages(
    Receipt,
    ReceiptType.Unknown,
    Account,
    'Receive',
    PageUrl.ReceiveOther,
    PageUrl.ReceiveOtherList,
    'Receive-Other',
  ),
  pages(Payment, ReceiptType.Unknown, Account, 'Pay', PageUrl.PayOther, PageUrl.PayOtherList, 'Pay-Other'),
];

/** The pages of a type of receipt or payment. A type that the side doesn't have counts as that of contacts. */
export function pagesOf(kind: ReceiptKind, type: ReceiptType): ReceiptPages {
  const ofSide = receiptPages.filter((one) => one.kind === kind);
  return ofSide.find((one) => one.type === type) ?? ofSide[0];
}

/** The pages to which the path of a route belongs. */
export function pagesAt(path: string): ReceiptPages {
  const [page] = path.split('/');
  return receiptPages.find(({ editUrl, listUrl }) => page === editUrl || page === listUrl)!;
}
