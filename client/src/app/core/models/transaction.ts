import { TransactionType } from '@common/enums';
import { Account } from './account';
import { Bank } from './bank';
import { Cash } from './cash';
import { Check } from './check';
import { Contact } from './contact';
import { fill, reduce, type Json } from './model';
import { PettyCash } from './petty-cash';
import { Product } from './product';
import { Project } from './project';
import { Warehouse } from './warehouse';

const links = {
  account: Account,
  contact: Contact,
  product: Product,
  bank: Bank,
  cash: Cash,
  pettyCash: PettyCash,
  check: Check,
  warehouse: Warehouse,
  project: Project,
};

/** One line of a journal document. */
export class Transaction {
  id = 0;
  description = '';
  info = '';
  /** The amount in the business's currency. */
  amount = 0;
  /** The amount in the line's own currency. */
  currencyAmount = 0;
  currency = '';
  type = TransactionType.Debit;
  /** The quantity, where the sub-account is a product. */
  quantity = 0;
  account: Account | null = null;
  contact: Contact | null = null;
  product: Product | null = null;
  bank: Bank | null = null;
  cash: Cash | null = null;
  pettyCash: PettyCash | null = null;
  check: Check | null = null;
  warehouse: Warehouse | null = null;
  project: Project | null = null;

  constructor(json?: Json) {
    fill(this, json, { links });
  }

  toIdObject() {
    return reduce(this, { ids: Object.keys(links) as (keyof typeof links)[] });
  }
}
