import { MainAccountType, ReceiptItemType, ReceiptType } from '@common/enums';
import { isInContactBalance } from '@core/models/account';
import type { Contact } from '@core/models/contact';
import { ReceiptItem } from '@core/models/receipt';

/** One line of what money is for, with the form in which it is edited. */
export class ReceiptItemRow {
  type: ReceiptItemType;

  constructor(
    readonly payment: boolean,
    readonly item = new ReceiptItem(),
    receiptType2?: ReceiptType,
  ) {
    this.type = typeOf(item, receiptType2);
  }

  /** The kind of record that the row's account asks for besides. */
  get detailType(): 'Contact' | '' {
    return this.item.account?.detailIsContact ? 'Contact' : '';
  }
}

/** Whom the money is from or for: the first contact. Null while it is still to be chosen. */
export function partyOf(rows: ReceiptItemRow[]): Contact | null {
  return rows.find(({ type, item }) => type === ReceiptItemType.Contact || item.contact)?.item.contact ?? null;
}

function typeOf({ account, contact }: ReceiptItem, receiptType2?: ReceiptType): ReceiptItemType {
  if (contact) {
    // A line that another page has handed over may have no account: the server then chooses it.
    const owed = !account || isInContactBalance(account);
    return owed && receiptType2 !== ReceiptType.Unknown ? ReceiptItemType.Contact : ReceiptItemType.Account;
  }
  if (account?.mainAccountType === MainAccountType.Expenses) return ReceiptItemType.Expense;
  return account?.mainAccountType === MainAccountType.Revenue ? ReceiptItemType.Revenue : ReceiptItemType.Account;
}
