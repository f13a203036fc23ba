import { Account } from './account';
import { Contact } from './contact';
import { fill, type Json, MasterData } from './model';

/** Percentages of one product or one category that differ from the salesman's own; -1 where none is set. */
export class SalesmanItem {
  productId = 0;
  categoryId = 0;
  salesPercent = -1;
  salesReturnPercent = -1;

  constructor(json?: Json) {
    fill(this, json);
  }

  get isEmpty(): boolean {
    return this.salesPercent === -1 && this.salesReturnPercent === -1;
  }
}

export class Salesman extends MasterData {
  code = '';
  name = '';
  note = '';
  active = true;
  /** Whether commissions are booked in the journal. */
  addJournalRecord = false;
  salesPercent = 0;
  salesReturnPercent = 0;
  /** Whether commissions are worked out without discounts. */
  excludeDiscount = false;
  excludeAdditionDeduction = false;
  expenseAccount: Account | null = null;
  contact: Contact | null = null;
  items: SalesmanItem[] | null = [];

  constructor(json?: Json) {
    super();
    fill(this, json, {
      parts: { expenseAccount: Account, contact: Contact },
      lists: { items: SalesmanItem },
    });
  }

  getDisplayName(): string {
    return `${this.code} - ${this.name}`;
  }
}
