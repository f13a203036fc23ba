import {
  AccountingMethod,
  AccountType,
  ActionType,
  DetailType,
  DocumentType,
  MainAccountType,
  TransactionType,
} from '../../../common/enums';
import { groupBy } from '../../../common/group-by';
import { findRate, moneyOf } from '../../../common/money';
import { readDay } from '../../../common/wire-date';
import { yearAction, type YearContext, yearRead } from '../../http/calls';
import { refuse } from '../../http/refusal';
import { accountOf, balanceAccounts, type Role } from '../../kinds/account';
import { isTracked } from '../../kinds/tracking';
import { theBooks } from '../../kinds/warehouse';
import { currenciesOf, seenDetails } from '../../ledger/document-lines';
import { openMoney } from '../../ledger/contact-changes';
import { worthAt } from '../../ledger/open-money';
import { todayIn } from '../../ledger/periods';
import { type Books, post, readLines, refuseOutsideYear, unpost } from '../../ledger/posting';
import { detailNames } from '../../ledger/reports';
import { fieldFault, textOf } from '../../records/faults';
import { bookingMethodChanged } from '../../records/year-events';
import { Stage } from '../../store/stage';
import { amountOf } from '../../store/units';
import { document, whole } from '../documents/document';
import { knownRate, rateOf } from '../settings/rates';
import { type BookScope, sentence } from '../treasury/money-lines';
import { type Balance, linesFor, reversed, summedUnits, totalOf } from './balances';

/* Documents that put balances right. They stand for no record, and are taken back by deleting them. */

const titles = {
  [DocumentType.Exchange]: 'Exchange-Document',
  [DocumentType.ContactsBalance]: 'Contacts-Balance-Document',
  [DocumentType.InventoryBalance]: 'Inventory-Balance-Document',
} as const;

/** Books an adjustment and answers its document's id; 0 where there is nothing to book. */
export function postAdjustment(scope: BookScope, type: keyof typeof titles, date: string, balances: Balance[]): number {
  if (!balances.some(({ units, ownUnits }) => units || ownUnits)) return 0;
  return scope.db.transaction(() => {
    const description = sentence(scope, titles[type]);
    const id = post(scope, { type, date, description, lines: linesFor(scope, balances) });
    scope.log(ActionType.DocumentSave, id, description);
    return id;
  });
}

/**
 * The answer is whole even for a member who is limited to some projects: whoever may make the document is told of it, and
 * whether it is closed to them from then on.
 */
const answer = (context: YearContext, id: number) =>
  id
    ? {
        ...whole({ ...context, member: { ...context.member, owner: true } }, id),
        closed: !document.seen(context, [id]).has(id),
      }
    : {};

/** The differences with their other side: gains on one account, losses on another. */
function withGainAndLoss({ db }: Books, differences: Balance[], gain: Role, loss: Role): Balance[] {
  const against = (role: Role, sign: number) => ({
    accountId: accountOf(db, role),
    units: -totalOf(differences.filter(({ units }) => Math.sign(units) === sign)),
  });
  return [...differences, against(gain, 1), against(loss, -1)];
}

/** The rows that the request names, or all if it names none, as far as the member may see them. */
function chosen<R>(context: YearContext, type: DetailType, rows: R[], idOf: (row: R) => number, ids: number[] = []) {
  const seen = seenDetails(context, type, rows.map(idOf));
  const asked = new Set(ids);
  return rows.filter((row) => seen.has(idOf(row)) && (asked.size === 0 || asked.has(idOf(row))));
}

// ---------------------------------------------------------------------------------------------- revaluation

/** The kinds of item, by the number that a row bears. */
const exchangeTypes = [DetailType.Contact, DetailType.Bank, DetailType.Cash, DetailType.PettyCash];

/** SQL: whether foreign money on an `account` is worth another sum as soon as its rate changes. */
const followsItsRate = `mainAccountType IN (${MainAccountType.Assets}, ${MainAccountType.Liabilities})`;

/** What each holder has on its accounts in each foreign currency. */
const heldIn = ({ db, year }: YearContext, currencies: string[]) =>
  db.all<Required<Balance>>(
    `SELECT accountId, detailId, currency, ${summedUnits}
     FROM journalLine AS line INDEXED BY lineCurrency
       CROSS JOIN document ON document.id = documentId CROSS JOIN account ON account.id = accountId
     WHERE currency IN (SELECT value FROM json_each(?)) AND year = ? AND stage <= ${Stage.Ordinary}
       AND detailType IN (${exchangeTypes.slice(1).join()}) AND ${followsItsRate}
     GROUP BY detailId, currency, accountId HAVING units <> 0 OR ownUnits <> 0`,
    JSON.stringify(currencies),
    year.number,
  );

/**
 * What is open for each contact in each foreign currency, now or when the year opened. Cheques are left out: they keep
 * their value until they move on.
 */
export function owedIn({ db, year }: Books, currencies: string[], opening = false): Required<Balance>[] {
  const concerned = db.all<{ detailId: number; accountId: number }>(
    `SELECT DISTINCT detailId, accountId
     FROM journalLine AS line INDEXED BY lineCurrency CROSS JOIN account ON account.id = accountId
     WHERE currency IN (SELECT value FROM json_each(?)) AND checkId = 0 AND detailType = ${DetailType.Contact}
       AND ${followsItsRate} AND EXISTS (
         SELECT 1 FROM recordBalance AS held
         WHERE held.year = ? AND held.detailId = line.detailId AND held.accountId = line.accountId)`,
    JSON.stringify(currencies),
    year.number,
  );
  const own = balanceAccounts(db);
  const places = groupBy(concerned, ({ accountId }) => (own.has(accountId) ? 0 : accountId));
  return [...places].flatMap(([accountId, found]) => {
    const contactIds = [...new Set(found.map(({ detailId }) => detailId))];
    return [...openMoney(db, { year: year.number, contactIds, accountId, opening })].flatMap(
      ([detailId, { balances }]) =>
        balances
          .filter(({ currency }) => currencies.includes(currency))
          .map((balance) => ({ ...balance, detailId, checkId: 0 })),
    );
  });
}

/** What each contact and holder has in each foreign currency, and by what its value in the books differs from today's. */
function exchangeItems(context: YearContext) {
  const { db, business } = context;
  const currencies = currenciesOf(business).filter((currency) => currency !== business.currency);
  const rates = new Map(currencies.map((currency) => [currency, knownRate(context, currency)]));
  const [owed, held] = [owedIn(context, currencies), heldIn(context, currencies)];
  const items = exchangeTypes.flatMap((detailType, type) => {
    const { table, name } = detailNames[detailType]!;
    const found = detailType === DetailType.Contact ? owed : held;
    const seen = chosen(context, detailType, found, ({ detailId }) => detailId);
    const named = db.all<{ id: number; code: string; name: string }>(
      `SELECT id, code, ${name} AS name FROM ${table} WHERE id IN (SELECT value FROM json_each(?)) ORDER BY code`,
      JSON.stringify(seen.map(({ detailId }) => detailId)),
    );
    const byRecord = groupBy(seen, ({ detailId }) => detailId);
    return named.flatMap((record) =>
      [...groupBy(byRecord.get(record.id)!, ({ currency }) => currency)].map(([currency, balances]) => {
        const differences = balances.map((balance): Balance => {
          const { accountId, detailId, units } = balance;
          const worth = worthAt(rates.get(currency)!, balance, business.currency);
          return { accountId, detailId, currency, units: worth - units };
        });
        const ownUnits = Math.round(balances.reduce((sum, balance) => sum + balance.ownUnits, 0));
        return { ...record, type, currency, units: totalOf(balances), ownUnits, differences };
      }),
    );
  });
  // Who owes as much as he is owed has nothing that could follow the rate.
  return items.filter(({ units, ownUnits, differences }) => units || ownUnits || totalOf(differences));
}

const sideOf = (units: number) => (units < 0 ? TransactionType.Credit : TransactionType.Debit);

yearRead('exchange/getExchangeItems', 'admin', (context) =>
  exchangeItems(context).map(({ units, ownUnits, differences, ...item }) => {
    const home = context.business.currency;
    return {
      ...item,
      balance: amountOf(Math.abs(units), home),
      balanceType: sideOf(units),
      currencyBalance: amountOf(Math.abs(ownUnits), item.currency),
      currencyBalanceType: sideOf(ownUnits),
      difference: amountOf(totalOf(differences), home),
    };
  }),
);

yearAction('exchange/createExchangeDocument', 'admin', (context, { ids, types, currencies }) => {
  refuse((types.length !== ids.length || currencies.length !== ids.length) && 'Invalid-Data');
  const asked = new Set(ids.map((id, place) => [id, types[place], currencies[place]].join()));
  const items = exchangeItems(context).filter(
    ({ id, type, currency }) => asked.size === 0 || asked.has([id, type, currency].join()),
  );
  items.forEach(({ currency }) => rateOf(context, currency));
  const differences = items.flatMap((item) => item.differences);
  const balances = withGainAndLoss(context, differences, AccountType.ExchangeGain, AccountType.ExchangeLoss);
  return answer(context, postAdjustment(context, DocumentType.Exchange, todayIn(context.year).slice(0, 10), balances));
});

// ---------------------------------------------------------------------------------------------- contacts

/** Contacts who both owe and are owed in one money on a day: the smaller amount is set off against the larger. */
export function setOffs({ db, business, year }: Books, day: string): Required<Balance>[] {
  const summed = db.all<Required<Balance>>(
    `SELECT line.accountId, line.detailId, currency, 0 AS checkId, ${summedUnits}
     FROM recordBalance AS owes
       CROSS JOIN recordBalance AS owed ON owed.year = ?1 AND owed.detailId = owes.detailId AND owed.accountId = ?3
       CROSS JOIN journalLine AS line INDEXED BY lineAccount ON line.accountId IN (?2, ?3) AND line.detailId = owes.detailId
       CROSS JOIN document ON document.id = documentId
     WHERE owes.year = ?1 AND owes.accountId = ?2 AND document.year = ?1 AND dateTime <= ?4
     GROUP BY line.detailId, currency, line.accountId HAVING units <> 0 OR ownUnits <> 0`,
    year.number,
    accountOf(db, AccountType.AccountsReceivable),
    accountOf(db, AccountType.AccountsPayable),
    day,
  );
  // Of those who trade in foreign money the sums don't tell what is open.
  const inForeign = new Set(
    summed.flatMap(({ currency, detailId }) => (currency === business.currency ? [] : detailId)),
  );
  const open = [...openMoney(db, { year: year.number, day, contactIds: [...inForeign] })].flatMap(([detailId, one]) =>
    one.balancesToSetOff.map((balance): Required<Balance> => {
      const ownUnits = balance.currency === business.currency ? balance.units : Math.round(balance.ownUnits);
      return { ...balance, detailId, checkId: 0, ownUnits };
    }),
  );
  const found = [...summed.filter(({ detailId }) => !inForeign.has(detailId)), ...open];
  return [...groupBy(found, ({ detailId, currency }) => detailId + moneyOf(currency)).values()].flatMap((inMoney) => {
    const amountIn = ({ currency, ownUnits }: Balance) =>
      amountOf(ownUnits!, currency!) * findRate(currency!, moneyOf(currency!))!;
    const sides = [...groupBy(inMoney, ({ accountId }) => accountId)].map(([accountId, balances]) => ({
      accountId,
      balances,
      amount: balances.reduce((sum, balance) => sum + amountIn(balance), 0),
    }));
    const [smaller, larger] = sides.sort((a, b) => Math.abs(a.amount) - Math.abs(b.amount));
    if (!larger || smaller.amount * larger.amount >= 0) return [];
    return smaller.balances.flatMap((balance) => [reversed(balance), { ...balance, accountId: larger.accountId }]);
  });
}

yearAction('contact/createBalanceDocument', 'admin', (context, { ids, date }) => {
  const day = date && readDay(date);
  if (!day) throw fieldFault(context.language, 'Validation-Date', 'Date');
  refuseOutsideYear(context, day);
  const balances = chosen(context, DetailType.Contact, setOffs(context, day), ({ detailId }) => detailId, ids);
  return answer(context, postAdjustment(context, DocumentType.ContactsBalance, day, balances));
});

// ---------------------------------------------------------------------------------------------- inventory

type ProductRow = Record<'id' | 'quantity' | 'booked' | 'value' | 'productType' | 'trackQuantity', number> &
  Record<'code' | 'name' | 'mainUnit' | 'categoryName' | 'categoryPath', string>;

/** For each product, in whole units: what the account of the inventory holds of it, and what its stock is worth. */
export function inventoryValues({ db, year }: Books): ProductRow[] {
  const rows = db.all<ProductRow>(
    `SELECT product.id, code, product.name, mainUnit, productType, trackQuantity,
       ifnull(category.name, '') AS categoryName, ifnull(category.path, '') AS categoryPath,
       ifnull(round(stock.quantity, 4), 0) AS quantity, ifnull(stock.value, 0) AS value, ifnull(balance, 0) AS booked
     FROM product LEFT JOIN category ON category.id = categoryId
       LEFT JOIN stockSum AS stock ON stock.year = ?1 AND warehouseId = ${theBooks} AND productId = product.id
       LEFT JOIN recordBalance AS held ON held.year = ?1 AND detailId = product.id AND accountId = ?2
     ORDER BY code`,
    year.number,
    accountOf(db, AccountType.Inventory),
  );
  return rows.filter((row) => isTracked(row) || row.booked !== 0);
}

/** The balances that bring the account of the inventory to the value of the stock. */
export function inventoryDifferences({ db }: Books, rows: ProductRow[]): Balance[] {
  const accountId = accountOf(db, AccountType.Inventory);
  return rows.flatMap(({ id, value, booked }) =>
    value === booked ? [] : { accountId, detailId: id, units: value - booked },
  );
}

const products = (context: YearContext, ids?: number[]) =>
  chosen(context, DetailType.Product, inventoryValues(context), ({ id }) => id, ids);

yearRead('inventory/getInventoryBalanceItems', 'admin', (context) => {
  const amount = (units: number) => amountOf(units, context.business.currency);
  return products(context).map(({ id, code, name, quantity, mainUnit, booked, value, ...row }) => ({
    id,
    code,
    name,
    quantity,
    mainUnit,
    category: { name: row.categoryName, path: row.categoryPath },
    amount: amount(booked),
    actualAmount: amount(value),
    difference: amount(value - booked),
  }));
});

/** Books what the account of the inventory lacks of these products. */
function postInventoryBalance(scope: BookScope, date: string, rows: ProductRow[]): number {
  const differences = inventoryDifferences(scope, rows);
  const { InventoryAdjustment, InventoryAdjustmentIncome, InventoryAdjustmentExpense } = AccountType;
  const balances =
    scope.business.accountingMethod === AccountingMethod.Periodic
      ? withGainAndLoss(scope, differences, InventoryAdjustment, InventoryAdjustment)
      : withGainAndLoss(scope, differences, InventoryAdjustmentIncome, InventoryAdjustmentExpense);
  return postAdjustment(scope, DocumentType.InventoryBalance, date, balances);
}

yearAction('inventory/createInventoryBalanceDocument', 'admin', (context, { ids }) =>
  answer(context, postInventoryBalance(context, todayIn(context.year).slice(0, 10), products(context, ids))),
);

// With periodic books the account lacks the whole stock, with perpetual ones only what people have written there. What
// the year's documents have put right of it is put right anew by one, on the day of the last.
bookingMethodChanged.listen((context) => {
  const { db, language } = context;
  const made = document.all(context, ['type', '=', DocumentType.InventoryBalance], [{ selector: 'dateTime' }]);
  if (made.length === 0) return;
  const named = new Set(made.flatMap(({ id }) => readLines(db, id).map(({ detailId }) => detailId)));
  for (const row of made) {
    refuse(row.locked && textOf(language, 'Cost-In-Locked-Document', row.number));
    unpost(db, row.id);
    document.log(context, row, 'Delete');
  }
  const rows = inventoryValues(context).filter(({ id }) => named.has(id));
  postInventoryBalance(context, made.at(-1)!.dateTime!.slice(0, 10), rows);
});
