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
  /** What closing the year has taken from the result for others than the equity; below zero what a loss has brought. */
  incomeTax?: number;
  sharedOut?: number;
  /** The accounts that are no part of the sheet, where they don't add up to zero: then it doesn't balance. */
  others?: AccountBalanceNode[];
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
const [incomeTaxRowId, sharedOutRowId] = [-4, -5];
export const beginningInventoryRowId = -1;
export const endingInventoryRowId = -2;
/** Marks an inventory adjustment that holds more than the lines of its account. */
export const adjustedInventoryRowId = -4;

const row = (id: number, name: string, level: number, totalBalance: number): AccountBalanceNode => ({
  account: { id, name, level },
  totalBalance,
  children: [],
});

/**
 * The three trees of a balance sheet as screen and paper show them: the result stands last in the equity, before what a
 * closed year has given away of it.
 */
export function balanceSheetRows(sheet: BalanceSheet, translate: Translate): AccountBalanceNode[] {
  const [assets, liabilities, equity] = sheet.accounts;
  const { profitOrLoss, incomeTax = 0, sharedOut = 0 } = sheet;
  const result = [
    row(resultRowId, translate('Profit-Loss'), 2, profitOrLoss),
    ...(incomeTax ? [row(incomeTaxRowId, translate('Income-Tax'), 2, -incomeTax)] : []),
    ...(sharedOut ? [row(sharedOutRowId, translate('Shared-Out'), 2, -sharedOut)] : []),
  ];
  const totalBalance = equity.totalBalance + profitOrLoss - incomeTax - sharedOut;
  return [assets, liabilities, { ...equity, children: [...equity.children, ...result], totalBalance }];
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
