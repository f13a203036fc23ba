import { AccountType, DocumentType, TransactionType } from '../../common/enums';
import { spread } from '../../common/money';
import { roleLines } from '../ledger/posting';
import { MoveKind } from '../stock/moves';
import { postWithStock } from '../stock/stock';
import { type Demo, million } from './demo';

const sum = (lines: { amount: number }[]) => lines.reduce((total, { amount }) => total + amount, 0);

/** What the company brings along from the year before: money, goods, debts on both sides, and its furniture. */
export function addOpening(demo: Demo): void {
  const { books, cast, random, shops } = demo;
  const { debit, credit } = roleLines(books.db);
  const millions = (from: number, to: number) => random.whole(from, to) * million;
  const moves = cast.products.map(({ id, cost }) => {
    const quantity = Math.ceil(random.whole(4, 24) * shops);
    return { kind: MoveKind.Opening, productId: id, quantity, amount: quantity * cost };
  });
  const debtors = cast.customers.slice(0, 12).map((party) => ({ party, amount: millions(20, 400) }));
  const creditors = cast.vendors.slice(0, 5).map((party) => ({ party, amount: millions(80, 600) }));
  cast.opening = { cash: 86 * million, debtors, creditors };

  const assets = [
    debit(AccountType.Bank, Math.round(4_850 * shops) * million, { detailId: cast.bank }),
    debit(AccountType.Bank, 1_320 * million, { detailId: cast.secondBank }),
    debit(AccountType.Cash, cast.opening.cash, { detailId: cast.cash }),
    debit(AccountType.PettyCash, 60 * million, { detailId: cast.pettyCash }),
    ...debtors.map(({ party, amount }) => debit(AccountType.AccountsReceivable, amount, { detailId: party.id })),
    { accountId: demo.account('اثاثه و منصوبات'), type: TransactionType.Debit, amount: 680 * million },
    { accountId: demo.account('وسایل نقلیه'), type: TransactionType.Debit, amount: 5_400 * million },
  ];
  const debts = creditors.map(({ party, amount }) =>
    credit(AccountType.AccountsPayable, amount, { detailId: party.id }),
  );
  const capital = spread(
    sum(assets) + sum(moves) - sum(debts),
    cast.shareHolders.map(() => 1),
  );
  const shares = cast.shareHolders.map(({ id }, place) =>
    credit(AccountType.OpeningCapital, capital[place], { detailId: id }),
  );
  const lines = [...assets, ...debts, ...shares];
  postWithStock(
    books,
    { type: DocumentType.Opening, date: books.year.startDate, description: 'سند افتتاحیه', lines },
    moves,
  );
}
