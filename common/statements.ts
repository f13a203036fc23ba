import type { AccountType, MainAccountType } from './enums';

/** An account of a financial statement, above those that belong to it. An id below zero marks a row that is no account. */
export interface AccountBalanceNode {
  account: {
    id: number;
    name: string;
    level: number;
    parentId?: number;
    mainAccountType?: MainAccountType;
    accountType?: AccountType;
  };
  totalBalance: number;
  children: AccountBalanceNode[];
}

export interface BalanceSheet {
  /** Assets, liabilities and equity, each positive on its own side. */
  accounts: AccountBalanceNode[];
  assets: number;
  liabilities: number;
  /** Before the result. */
  equity: number;
  profitOrLoss: number;
}

export interface ProfitAndLoss {
  /** Income is positive, costs are negative. */
  accounts: AccountBalanceNode[];
  profitOrLoss: number;
  /** These three count with periodic books only. */
  beginningInventory: number;
  endingInventory: number;
  inventoryAdjustment: AccountBalanceNode;
}

type Translate = (key: string) => string;

export const resultRowId = -1;
export const beginningInventoryRowId = -1;
export const endingInventoryRowId = -2;

const row = (id: number, name: string, level: number, totalBalance: number): AccountBalanceNode => ({
  account: { id, name, level },
  totalBalance,
  children: [],
});

/** The three trees of a balance sheet as screen and paper show them: the result stands last in the equity. */
export function balanceSheetRows({ accounts, profitOrLoss }: BalanceSheet, translate: Translate): AccountBalanceNode[] {
  const [assets, liabilities, equity] = accounts;
  const children = [...equity.children, row(resultRowId, translate('Profit-Loss'), 2, profitOrLoss)];
  return [assets, liabilities, { ...equity, children, totalBalance: equity.totalBalance + profitOrLoss }];
}

/** The top rows of a statement of profit and loss, which add up to its result. */
export function profitAndLossRows(
  statement: ProfitAndLoss,
  periodic: boolean,
  translate: Translate,
): AccountBalanceNode[] {
  const { accounts, beginningInventory, endingInventory, inventoryAdjustment: adjustment } = statement;
  if (!periodic) return accounts;
  return [
    ...accounts,
    row(beginningInventoryRowId, translate('Beginning-Inventory'), 1, 0 - beginningInventory),
    row(endingInventoryRowId, translate('Ending-Inventory'), 1, endingInventory),
    { ...adjustment, account: { ...adjustment.account, level: 1 } },
  ];
}

export interface CapitalRow {
  description: string;
  amount: number;
  dateTime: string;
  /** The document behind it; 0 for the result and the sum. */
  documentId: number;
}
