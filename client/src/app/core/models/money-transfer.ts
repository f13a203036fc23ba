import { DateHelper } from '../date-helper';
import { Bank } from './bank';
import { Cash } from './cash';
import { Document } from './document';
import { fill, type Json } from './model';
import { PettyCash } from './petty-cash';
import { Project } from './project';

/**
 * A transfer of money from one bank account, cash desk or petty cash to another. Each side is in its holder's currency.
 */
export class MoneyTransfer {
  id = 0;
  number = 0;
  description = '';
  dateTime = DateHelper.today();
  fromAmount = 0;
  fromTransactionFee = 0;
  fromReference = '';
  fromBank: Bank | null = null;
  fromCash: Cash | null = null;
  fromPettyCash: PettyCash | null = null;
  fromCurrencyRate = 1;
  toAmount = 0;
  toTransactionFee = 0;
  toReference = '';
  toBank: Bank | null = null;
  toCash: Cash | null = null;
  toPettyCash: PettyCash | null = null;
  toCurrencyRate = 1;
  /** Whether a bank has named what has come in: then the source's amount follows from it. */
  toGiven = false;
  project: Project | null = null;
  document: Document | null = null;

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['dateTime'],
      links: {
        fromBank: Bank,
        fromCash: Cash,
        fromPettyCash: PettyCash,
        toBank: Bank,
        toCash: Cash,
        toPettyCash: PettyCash,
        project: Project,
        document: Document,
      },
    });
  }

  get fromHolder(): Bank | Cash | PettyCash | null {
    return this.fromBank ?? this.fromCash ?? this.fromPettyCash;
  }

  get toHolder(): Bank | Cash | PettyCash | null {
    return this.toBank ?? this.toCash ?? this.toPettyCash;
  }

  get fromName(): string | null {
    return this.fromHolder?.displayName ?? null;
  }

  get toName(): string | null {
    return this.toHolder?.displayName ?? null;
  }

  get fromCurrency(): string | null {
    return this.fromHolder?.currency ?? null;
  }

  get toCurrency(): string | null {
    return this.toHolder?.currency ?? null;
  }
}
