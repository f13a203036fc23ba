import { AccountingMethod, AccountType, MainAccountType } from '../../common/enums';
import {
  type AccountBalanceNode,
  adjustedInventoryRowId,
  type BalanceSheet,
  type ProfitAndLoss,
} from '../../common/statements';
import { type Account, accountOf, readChart } from '../kinds/account';
import { theBooks } from '../kinds/warehouse';
import { addDays } from '../ledger/periods';
import { addSides, type ReportScope, rollUp, type Sides, sumAccounts } from '../ledger/reports';
import type { BusinessInfo, YearInfo } from '../store/book';
import type { Database } from '../store/database';
import { Stage } from '../store/stage';
import { amountOf } from '../store/units';
import { stockAt } from './layers';

export interface StatementBooks {
  db: Database;
  business: Pick<BusinessInfo, 'currency' | 'accountingMethod'>;
  year: Pick<YearInfo, 'number' | 'startDate' | 'endDate'>;
}

/** Days inside the year, both included; the whole year and all projects unless said. */
export type Period = Partial<Pick<ReportScope, 'start' | 'end' | 'projectId' | 'projectIds'>>;

/** A figure of the period's project, or where that stands for some projects, their sum. */
export function overProjects({ projectId = 0, projectIds }: Period, figure: (projectId: number) => number): number {
  const counted = projectIds?.filter((id) => [0, id].includes(projectId)) ?? [projectId];
  return counted.reduce((sum, id) => sum + figure(id), 0);
}

const { Assets, Liabilities, Equity, PurchaseOrCostOfGoodsSold, Sales, Revenue, Expenses, OtherAccounts } =
  MainAccountType;

/** The groups that the balance sheet shows. */
export const balanceGroups = [Assets, Liabilities, Equity];

/** The groups whose balances make the result, in the order of its statement. */
export const resultGroups = [Sales, PurchaseOrCostOfGoodsSold, Revenue, Expenses];

/**
 * The profit of a period, below zero a loss, in whole units: the one figure for all that show or close it. Closing
 * documents are left out. Periodic books have no cost of sales, so there the stock is counted in.
 */
export function profitOf(books: StatementBooks, period: Period = {}) {
  const { db, business, year } = books;
  const { start = year.startDate, end = year.endDate, projectId = 0, projectIds } = period;
  const chart = readChart(db);
  const stages = [Stage.Opening, Stage.Ordinary];
  const sums = sumAccounts(db, { year: year.number, start, end, projectId, projectIds, stages });
  const credited = (id: number) => (sums.get(id)?.credit ?? 0) - (sums.get(id)?.debit ?? 0);

  const adjustmentId = accountOf(db, AccountType.InventoryAdjustment);
  let [beginningInventory, endingInventory, inventoryAdjustment] = [0, 0, credited(adjustmentId)];
  if (business.accountingMethod === AccountingMethod.Periodic && start <= end) {
    const valueAt = (day: string) => overProjects(period, (id) => stockValue(books, day, id));
    const opening = start <= year.startDate ? overProjects(period, (id) => openingValue(books, id)) : 0;
    beginningInventory = start <= year.startDate ? opening : valueAt(addDays(start, -1));
    endingInventory = valueAt(end);
    // Whatever was debited to the inventory beside the opening stock is in the ending stock already, or is gone.
    inventoryAdjustment += credited(accountOf(db, AccountType.Inventory)) + opening;
  }
  const earned = chart
    .filter(({ id, mainAccountType }) => resultGroups.includes(mainAccountType) && id !== adjustmentId)
    .reduce((sum, { id }) => sum + credited(id), 0);
  const profit = earned + inventoryAdjustment + endingInventory - beginningInventory;
  return { profit, beginningInventory, endingInventory, inventoryAdjustment, chart, sums };
}

type Result = ReturnType<typeof profitOf>;

/** One result out of those of several years, the oldest first. */
function joinYears(years: Result[]): Result {
  const total = (figure: (year: Result) => number) => years.reduce((sum, year) => sum + figure(year), 0);
  const [{ beginningInventory }, { endingInventory, chart }] = [years[0], years.at(-1)!];
  return {
    profit: total(({ profit }) => profit),
    beginningInventory,
    endingInventory,
    // A year may begin with another stock than the one before it has left: its opening balance can be edited.
    inventoryAdjustment:
      total((year) => year.inventoryAdjustment + year.endingInventory - year.beginningInventory) -
      (endingInventory - beginningInventory),
    chart,
    sums: addSides(years.flatMap(({ sums }) => [...sums])),
  };
}

const ofProject = '(?3 = 0 OR projectId = max(?3, 0))';

function openingValue({ db, year }: StatementBooks, projectId: number): number {
  const sql = `SELECT ifnull(sum(cost), 0) AS value FROM stockMove INDEXED BY moveSource
    WHERE sourceId = 0 AND year = ?1 AND warehouseId = ?2 AND ${ofProject}`;
  return db.get<{ value: number }>(sql, year.number, theBooks, projectId)!.value;
}

/** What the stock of the books is worth at the end of a day, in whole units; for a project, what its moves come to. */
export function stockValue({ db, year }: StatementBooks, day: string, projectId = 0): number {
  const now = 'SELECT ifnull(sum(value), 0) AS value FROM stockSum WHERE year = ? AND warehouseId = ?';
  const all = () =>
    day >= year.endDate
      ? db.get<{ value: number }>(now, year.number, theBooks)!.value
      : [...stockAt(db, year.number, day).values()].reduce((sum, { value }) => sum + value, 0);
  if (projectId === 0) return all();
  const { value } = db.get<{ value: number }>(
    `SELECT ifnull(sum(iif(quantity > 0, cost, -cost) - correction), 0) AS value FROM stockMove
     WHERE projectId > 0 AND projectId BETWEEN ? AND ? AND year = ? AND warehouseId = ? AND date <= ?`,
    ...(projectId > 0 ? [projectId, projectId] : [1, Number.MAX_SAFE_INTEGER]),
    year.number,
    theBooks,
    day,
  )!;
  return projectId > 0 ? value : all() - value;
}

/** Makes the tree below an account. Accounts on which nothing was booked are left out. */
function treeMaker(chart: Account[], sums: Map<number, Sides>, currency: string) {
  const totals = rollUp(chart, sums);
  const isUsed = ({ id }: Account) => totals.get(id)!.debit !== 0 || totals.get(id)!.credit !== 0;
  const used = chart.filter(isUsed);
  const treeOf = (account: Account, side: keyof Sides): AccountBalanceNode => {
    const { debit, credit } = totals.get(account.id)!;
    return {
      account,
      totalBalance: amountOf(side === 'debit' ? debit - credit : credit - debit, currency),
      children: used.filter(({ parentId }) => parentId === account.id).map((child) => treeOf(child, side)),
    };
  };
  return treeOf;
}

const topOf = (chart: Account[], group: MainAccountType) =>
  chart.find(({ parentId, mainAccountType }) => parentId === 0 && mainAccountType === group)!;

/**
 * What closing the year has given away of its result, in whole units: the tax, and the parts that were booked to accounts
 * outside the equity. An open year has given nothing yet.
 */
export function givenAway({ db, year }: StatementBooks, period: Period = {}) {
  const { start = year.startDate, end = year.endDate, projectId = 0, projectIds } = period;
  const stages = [Stage.ClosingTemporaryAccounts];
  const closing = sumAccounts(db, { year: year.number, start, end, projectId, projectIds, stages });
  // The inventory is there only because periodic books bring it to the value of the stock.
  const takers = readChart(db).filter(
    ({ id, mainAccountType, accountType }) =>
      closing.has(id) && [Assets, Liabilities].includes(mainAccountType) && accountType !== AccountType.Inventory,
  );
  const of = (accounts: Account[]) =>
    accounts.reduce((sum, { id }) => sum + closing.get(id)!.credit - closing.get(id)!.debit, 0);
  return {
    incomeTax: of(takers.filter(({ accountType }) => accountType === AccountType.IncomeTax)),
    sharedOut: of(takers.filter(({ accountType }) => accountType !== AccountType.IncomeTax)),
    sums: takers.map(({ id }) => [id, closing.get(id)!] as const),
  };
}

/** The accounts that no statement shows, with their balances, unless these add up to zero. */
function notAddingUp(chart: Account[], sums: Map<number, Sides>, currency: string): AccountBalanceNode[] {
  const found = chart.flatMap((account) => {
    const { debit, credit } = sums.get(account.id) ?? { debit: 0, credit: 0 };
    const isShown =
      account.mainAccountType !== OtherAccounts || account.accountType === AccountType.InventoryAdjustment;
    return isShown || debit === credit ? [] : [{ account, units: debit - credit }];
  });
  if (found.reduce((sum, { units }) => sum + units, 0) === 0) return [];
  return found.map(({ account, units }) => ({ account, totalBalance: amountOf(units, currency), children: [] }));
}

/** It counts from the opening to its last day. With periodic books the inventory stands at what the stock is worth. */
export function balanceSheet(books: StatementBooks, { end, projectId, projectIds }: Period = {}): BalanceSheet {
  const { db, business } = books;
  const period = { end, projectId, projectIds };
  const { profit, endingInventory, chart, sums: booked } = profitOf(books, period);
  const given = givenAway(books, period);
  const sums = addSides([...booked, ...given.sums]);
  if (business.accountingMethod === AccountingMethod.Periodic) {
    sums.set(accountOf(db, AccountType.Inventory), { debit: endingInventory, credit: 0 });
  }
  const treeOf = treeMaker(chart, sums, business.currency);
  const accounts = [Assets, Liabilities, Equity].map((group) =>
    treeOf(topOf(chart, group), group === Assets ? 'debit' : 'credit'),
  );
  const [assets, liabilities, equity] = accounts.map(({ totalBalance }) => totalBalance);
  const [profitOrLoss, incomeTax, sharedOut] = [profit, given.incomeTax, given.sharedOut].map((units) =>
    amountOf(units, business.currency),
  );
  const others = notAddingUp(chart, sums, business.currency);
  return { accounts, assets, liabilities, equity, profitOrLoss, incomeTax, sharedOut, others };
}

export const profitAndLoss = (books: StatementBooks, period: Period = {}): ProfitAndLoss =>
  profitAndLossOfYears(books, [profitOf(books, period)]);

export function profitAndLossOfYears({ business }: Pick<StatementBooks, 'business'>, years: Result[]): ProfitAndLoss {
  const { currency, accountingMethod } = business;
  const { chart, sums, ...figures } = joinYears(years);
  const account = chart.find(({ accountType }) => accountType === AccountType.InventoryAdjustment)!;
  const { credit, debit } = sums.get(account.id) ?? { credit: 0, debit: 0 };
  sums.delete(account.id);
  const treeOf = treeMaker(chart, sums, currency);
  const accounts = resultGroups.map((group) => treeOf(topOf(chart, group), 'credit'));
  const adjustment = {
    account: {
      ...account,
      id: figures.inventoryAdjustment === credit - debit ? account.id : adjustedInventoryRowId,
      level: 1,
    },
    totalBalance: amountOf(figures.inventoryAdjustment, currency),
    children: [],
  };
  // Perpetual books have no row for it, but somebody may have written on the account.
  if (accountingMethod !== AccountingMethod.Periodic && adjustment.totalBalance) accounts.push(adjustment);
  return {
    accounts,
    profitOrLoss: amountOf(figures.profit, currency),
    beginningInventory: amountOf(figures.beginningInventory, currency),
    endingInventory: amountOf(figures.endingInventory, currency),
    inventoryAdjustment: adjustment,
  };
}
