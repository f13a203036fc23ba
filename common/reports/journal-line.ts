import type { TransactionType } from '../enums';

export interface JournalAccount {
  name: string;
  level: number;
  parent: JournalAccount | null;
}

/** One line of the journal, as its report reads it. */
export interface JournalLine {
  id: number;
  document: { id: number; number: number; dateTime: string };
  account: JournalAccount;
  /** The sub-account's code and name. */
  detail: string;
  description: string;
  type: TransactionType;
  debit: number;
  credit: number;
}
