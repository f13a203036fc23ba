import { ReceiptTransactionType, ReceiptType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { DateHelper } from '../date-helper';
import { Account } from './account';
import { Bank } from './bank';
import { Cash } from './cash';
import { Check } from './check';
import { Contact } from './contact';
import { Document } from './document';
import { Invoice } from './invoice';
import { fill, reduce, type Json } from './model';
import { PettyCash } from './petty-cash';
import { Project } from './project';

/** The purpose of one part of a receipt or payment. */
export class ReceiptItem {
  description = '';
  amount = 0;
  account: Account | null = null;
  contact: Contact | null = null;
  project: Project | null = null;
  /** The contact's balance, where the amount was taken over from it: the server asks if it is another one by then. */
  openBalance: number | null = null;

  constructor(json?: Json) {
    fill(this, json, { links: { account: Account, contact: Contact, project: Project } });
  }

  /** Whether the amount is still the balance that was taken over. */
  get isBalance(): boolean {
    return this.openBalance !== null && Math.abs(this.openBalance) === this.amount;
  }

  toIdObject() {
    return reduce(this, { ids: ['account', 'contact', 'project'] });
  }
}

const ways = { cash: Cash, pettyCash: PettyCash, bank: Bank, check: Check, contact: Contact, account: Account };

/** One way in which the money of a receipt or payment moved; `type` says which of its links counts. */
export class ReceiptTransaction {
  type = ReceiptTransactionType.Bank;
  amount = 0;
  transactionFee = 0;
  reference = '';
  cash: Cash | null = null;
  pettyCash: PettyCash | null = null;
  bank: Bank | null = null;
  check: Check | null = null;
  contact: Contact | null = null;
  account: Account | null = null;

  constructor(json?: Json) {
    fill(this, json, { links: ways });
  }

  toIdObject() {
    return reduce(this, { ids: Object.keys(ways) as (keyof typeof ways)[] });
  }

  /** The amount that really moves: a cheque moves its own. */
  getActualAmount(): number {
    const byCheck = this.type === ReceiptTransactionType.Check || this.type === ReceiptTransactionType.SpendCheck;
    return byCheck && this.check ? this.check.amount : this.amount;
  }

  /** Where the money went. Outsiders are told only the way: cash went to a desk, whichever it is, and nobody is named. */
  getDisplayName(): string {
    switch (this.type) {
      case ReceiptTransactionType.Cash:
        return this.cash?.displayName ?? translator().translate('Cash');
      case ReceiptTransactionType.PettyCash:
        return this.pettyCash?.displayName ?? translator().translate('PettyCash');
      case ReceiptTransactionType.Bank:
        return this.bank?.displayName ?? translator().translate('Bank');
      case ReceiptTransactionType.Check:
      case ReceiptTransactionType.SpendCheck:
        return this.check ? `${translator().translate('Bank-Check')} #${this.check.number}` : '';
      case ReceiptTransactionType.Contact:
        return this.contact?.displayName ?? translator().translate('Through-Somebody-Else');
      case ReceiptTransactionType.Account:
        return this.account?.name ?? translator().translate('Through-Another-Account');
    }
  }
}

/** A receipt or a payment: its side follows from the service that loads and saves it. */
export class Receipt {
  id = 0;
  number = 0;
  description = '';
  dateTime = DateHelper.today();
  amount = 0;
  currency = '';
  currencyRate = 1;
  receiptType2 = ReceiptType.Unknown;
  /** The invoice that the receipt settles. */
  invoice: Invoice | null = null;
  /** The items are null where the answer leaves them out, as are the `transactions`. */
  items: ReceiptItem[] | null = [];
  transactions: ReceiptTransaction[] | null = [];
  project: Project | null = null;
  document: Document | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: { invoice: Invoice, project: Project, document: Document },
      lists: { items: ReceiptItem, transactions: ReceiptTransaction },
    });
  }

  toIdObject() {
    return reduce(this, { ids: ['project'], named: ['invoice'], lists: ['items', 'transactions'] });
  }
}

/** A row of the list that shows receipts or payments item by item. */
export class ReceiptItemListRow {
  /** The receipt's id. */
  id = 0;
  receipt = new Receipt();
  item = new ReceiptItem();

  constructor(json?: Json) {
    fill(this, json, { parts: { receipt: Receipt, item: ReceiptItem } });
  }
}
