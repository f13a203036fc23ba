import { AccountType, TransactionType } from '../../../common/enums';
import type { OpeningBalanceItemType } from '../../../common/opening-balance';
import { accountOf, type Role } from '../../kinds/account';
import type { TestClient, TestServer } from '../../testing';
import { addTraders } from '../invoices/testing';
import { addTreasury } from '../treasury/testing';

/** A business that Ali and Sara own, 60 to 40, with holders, traders and two warehouses; and short ways to book in it. */
export async function addCompany(server: TestServer) {
  const { owner, db } = server;
  const cast = { ...(await addTreasury(server)), ...(await addTraders(owner)) };
  await owner.post('shareHolder/save', [
    { contact: cast.ali, sharePercent: 60 },
    { contact: cast.sara, sharePercent: 40 },
  ]);
  const central = await owner.post('warehouse/save', { name: 'Central', isDefault: true });
  const shop = await owner.post('warehouse/save', { name: 'Shop' });
  const accountId = (account: Role | string) =>
    typeof account === 'string'
      ? db.get<{ id: number }>('SELECT id FROM account WHERE name = ?', account)!.id
      : accountOf(db, account);

  /** A line for an opening balance or a document; a credit is below zero. */
  const on = (account: Role | string, amount: number, more: Record<string, unknown> = {}) => {
    const [balance, currencyRate] = [Math.abs(amount), (more['currencyRate'] as number | undefined) ?? 1];
    const type = amount < 0 ? TransactionType.Credit : TransactionType.Debit;
    const amounts = { balance, currencyRate, currencyAmount: balance, amount: balance * currencyRate };
    return { account: { id: accountId(account) }, type, ...amounts, ...more };
  };
  const write = (transactions: object[], more = {}) =>
    owner.post('document/save', {
      id: 0,
      dateTime: '2026-05-01T00:00:00',
      status: 1,
      transactions,
      currencyConversionTable: ratesIn(transactions),
      ...more,
    });
  return { ...cast, central, shop, accountId, on, write };
}

/** The rates that lines name, as a record's own table; null for none. */
function ratesIn(lines: { currency?: string; currencyRate?: number }[]) {
  const items = lines.flatMap(({ currency, currencyRate }) =>
    currency && currencyRate ? { from: currency, to: 'IRR', rate: currencyRate } : [],
  );
  return items.length > 0 ? { items } : null;
}

export const saveSection = (client: TestClient, itemType: OpeningBalanceItemType, ...items: object[]) =>
  client.post('openingBalance/update', { itemType, items, currencyTable: ratesIn(items) });

export const checkItem = (amount: number, check: object, currencyRate = 1) => ({
  balance: amount,
  currencyRate,
  check: { id: 0, number: String(amount), date: '2026-06-01T00:00:00', amount, ...check },
});

/** A document's lines as "Role detail amount", a credit below zero, in the order of the alphabet. */
export function told({ transactions }: { transactions: any[] }): string[] {
  return transactions
    .map(({ account, contact, type, amount }) =>
      [AccountType[account.accountType], contact?.displayName, type === TransactionType.Debit ? amount : -amount]
        .filter((part) => part !== undefined)
        .join(' '),
    )
    .sort();
}

export const closingBody = (more = {}) => ({
  newYearName: '1406',
  newYearStartDate: '2027-03-21T00:00:00',
  newYearEndDate: '2028-03-20T00:00:00',
  useInventorySystem: true,
  inventoryMethod: 0,
  tax: 0,
  profitDivision: 0,
  accountType: -1,
  createContactBalanceDocument: true,
  ...more,
});
