import { AccountType, DetailType, EntryType, MainAccountType } from '@common/enums';
import { fill, withoutTree, type Json, MasterData } from './model';

/** Whether the balance of a contact counts what stands on an account. */
export const isInContactBalance = ({ accountType }: Pick<Account, 'accountType'>): boolean =>
  [AccountType.AccountsReceivable, AccountType.AccountsPayable].includes(accountType);

/** A node of the chart of accounts. */
export class Account extends MasterData {
  level = 0;
  name = '';
  parentPath = '';
  mainAccountType = MainAccountType.Assets;
  accountType = AccountType.General;
  /** The kind of sub-account that a journal line on this account names. */
  detailType = DetailType.Account;
  entryType = EntryType.Both;
  parentId = 0;
  /** The parent is set by whoever links the tree, as are the `children`. */
  parent: Account | null = null;
  children: Account[] = [];

  constructor(json?: Json) {
    super();
    fill(this, json);
  }

  get path(): string {
    return this.parentPath ? `${this.parentPath} : ${this.name}` : this.name;
  }

  /** The ids from the root down to this account, joined by commas. */
  get levelsString(): string {
    return this.parent ? `${this.parent.levelsString},${this.id}` : String(this.id);
  }

  get allowRecord(): boolean {
    return this.entryType === EntryType.Both;
  }

  set allowRecord(allow: boolean) {
    this.entryType = allow ? EntryType.Both : EntryType.None;
  }

  get detailIsContact(): boolean {
    return this.detailType === DetailType.Contact;
  }

  toJSON() {
    return withoutTree(this);
  }
}
