import { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { DateHelper } from '../date-helper';
import { Bank } from './bank';
import { Check } from './check';
import { Document } from './document';
import { Invoice } from './invoice';
import { fill, type Json } from './model';
import { MoneyTransfer } from './money-transfer';
import { Receipt } from './receipt';

const receiptTitles = {
  [ReceiptType.Pay]: 'Pay',
  [ReceiptType.Receive]: 'Receive',
  [ReceiptType.Expense]: 'Expense',
  [ReceiptType.Revenue]: 'Revenue',
};

/** A record of the books that a row of a bank statement may tell of. */
export class StatementSuggestion {
  type: 'Invoice' | 'Receipt' | 'Transfer' | 'Check' | 'Document' | 'Closed' | '' = '';
  /** The key of another year in which the record lies. */
  yearKey = '';
  /** The record as it came; `type` says which of the members below is made of it. */
  item?: Json;
  invoiceType = InvoiceType.Sales;
  receiptType = ReceiptKind.Receipt;
  invoice: Invoice | null = null;
  receipt: Receipt | null = null;
  transfer: MoneyTransfer | null = null;
  bankCheck: Check | null = null;
  document: Document | null = null;

  constructor(json?: Json) {
    fill(this, json);
    if (this.type === 'Invoice') this.invoice = new Invoice(this.item);
    if (this.type === 'Receipt') this.receipt = new Receipt(this.item);
    if (this.type === 'Transfer') this.transfer = new MoneyTransfer(this.item);
    if (this.type === 'Check') this.bankCheck = new Check(this.item);
    if (this.type === 'Document') this.document = new Document(this.item);
  }

  get displayText(): string {
    const { invoice, receipt, transfer, bankCheck: check, document } = this;
    const titled = (key: string, text: string) => `${translator().translate(key)}: ${text}`;
    if (invoice) return `${invoice.displayName(this.invoiceType)} - ${invoice.contactTitle}`;
    if (receipt) {
      const other = this.receiptType === ReceiptKind.Payment ? 'Pay-Other' : 'Receive-Other';
      const { receiptType2: type, description } = receipt;
      return titled(type === ReceiptType.Unknown ? other : receiptTitles[type], description);
    }
    if (transfer) return titled('Transfer', transfer.description);
    if (document) return titled('Document', `#${document.number} - ${document.description}`);
    if (this.type === 'Closed') return translator().translate('Recorded-Without-Access');
    if (!check) return '';
    const [party, name, branch] = check.paidCheck
      ? [check.payee, check.payBank?.name, check.payBank?.branch]
      : [check.payer?.displayName, check.payerBank, check.payerBankBranch];
    const bank = [name, branch].filter((text) => text).join(' - ');
    return titled('Bank-Check', [party, bank && `(${bank})`, `#${check.number}`].filter((text) => text).join(' - '));
  }
}

/** One row of a bank statement. The query parameter "st_data" hands it to the page that records it. */
export class StatementEntry {
  /** The bank's id of the row. */
  id = '';
  dateTime: Date | null = null;
  /** The amount is above zero for money that came in. */
  amount = 0;
  balance = 0;
  branch = '';
  agentBranch = '';
  description = '';
  reference = '';
  exactMatch: StatementSuggestion | null = null;
  suggestions: StatementSuggestion[] = [];
  /** The bank account is only set on a row that was handed over. */
  bank: Bank | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: { exactMatch: StatementSuggestion, bank: Bank },
      lists: { suggestions: StatementSuggestion },
    });
    this.suggestions ??= [];
  }

  /** Reads the row that `getJsonData` wrote. Anybody can type an address: what can't be read counts as absent. */
  static parse(text: string): StatementEntry | null {
    try {
      // An address that wasn't encoded brings "+" as a blank.
      const { dateTime, amount, description, reference, bank } = JSON.parse(
        unescapeUnits(atob(text.replace(/ /g, '+'))),
      );
      const day = new Date(dateTime);
      if (typeof dateTime !== 'string' || isNaN(day.getTime()) || !Number.isFinite(amount)) throw new SyntaxError();
      const texts = { description: String(description ?? ''), reference: String(reference ?? '') };
      return new StatementEntry({ dateTime: day, amount, ...texts, bank });
    } catch {
      // The text is not Base64, not JSON, or not a row.
      console.warn('Ignoring an unreadable st_data');
      return null;
    }
  }

  getJsonData(bank: Bank): string {
    const { amount, description, reference } = this;
    const dateTime = this.dateTime && DateHelper.cutDate(this.dateTime);
    return btoa(escapeUnits(JSON.stringify({ dateTime, amount, description, reference, bank })));
  }
}

/** Writes a text in plain ASCII, which Base64 needs: "%2C" for a code unit below 256, "%u0628" for the others. */
function escapeUnits(text: string): string {
  return text.replace(/[^\w@*+\-./]/g, (unit) => {
    const hex = unit.charCodeAt(0).toString(16).toUpperCase();
    return hex.length > 2 ? `%u${hex.padStart(4, '0')}` : `%${hex.padStart(2, '0')}`;
  });
}

function unescapeUnits(text: string): string {
  return text.replace(/%u([\dA-Fa-f]{4})|%([\dA-Fa-f]{2})/g, (_, wide, narrow) =>
    String.fromCharCode(parseInt(wide ?? narrow, 16)),
  );
}
