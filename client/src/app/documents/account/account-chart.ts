import type { Account } from '@core/models/account';

/** A page's own copy of the chart, kept in step from the server's answers. The list is changed in place. */
export class AccountChart {
  constructor(readonly accounts: Account[]) {
    this.link();
  }

  /** Takes over an account as it was saved; one that has moved takes all below it along. */
  take(saved: Account): void {
    const own = this.accounts.find(({ id }) => id === saved.id);
    if (own) Object.assign(own, saved);
    else this.accounts.push(saved);
    this.link();
  }

  /** Takes over the whole chart as it is stored by now. The accounts that were known go on as the same objects. */
  renew(stored: Account[]): void {
    const known = new Map(this.accounts.map((account) => [account.id, account]));
    const renewed = stored.map((account) => Object.assign(known.get(account.id) ?? account, account));
    this.accounts.splice(0, this.accounts.length, ...renewed);
    this.link();
  }

  /** Takes an account out. After a merge, the accounts below it stand below its heir. */
  remove(account: Account, heir?: Account): void {
    if (heir) for (const child of account.children) child.parentId = heir.id;
    this.accounts.splice(this.accounts.indexOf(account), 1);
    this.link();
  }

  private link(): void {
    const byId = new Map(this.accounts.map((account) => [account.id, account]));
    for (const account of this.accounts) account.children = [];
    for (const account of this.accounts) {
      account.parent = byId.get(account.parentId) ?? null;
      account.parent?.children.push(account);
    }
    const handDown = ({ children, level, mainAccountType, path }: Account) => {
      for (const child of children)
        handDown(Object.assign(child, { level: level + 1, mainAccountType, parentPath: path }));
    };
    this.accounts.filter(({ parent }) => !parent).forEach(handDown);
  }
}
