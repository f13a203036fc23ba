/*
 * Turns an approved invoice into a ledger entry and a list of stock moves, and hands both over in
 * one call. The journal lines are first built as for a plain sale or bill; for a return each of
 * them is then put on the other side. Kinds that are not traded get no journal lines here, just
 * moves. Contact, freight and other amounts are converted from the invoice's currency on the way,
 * while product, discount and tax lines take the home amounts already stored with the rows.
 */
import { AccountType, InvoiceType, ProductType, TransactionType } from '../../../common/enums';
import { invoiceTotals } from '../../../common/invoice-arithmetic';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { sum } from '../../../common/money';
import { contactOn, type Role } from '../../kinds/account';
import { isTracked } from '../../kinds/tracking';
import { ownWords, phrase } from '../../ledger/own-words';
import { type EntryLine, otherSide, roleLines } from '../../ledger/posting';
import { moveKinds } from '../../stock/moves';
import type { StockBooks } from '../../stock/replay';
import { postWithStock } from '../../stock/stock';
import { toHome } from './amounts';
import type { Invoice, InvoiceLine } from './invoice';

/** The accounts on which the lines of each type of invoice stand: one for goods, one for services. */
const productAccounts: Partial<Record<InvoiceType, [goods: Role, services: Role]>> = {
  [InvoiceType.Sales]: [AccountType.Sales, AccountType.ServiceRevenue],
  [InvoiceType.SalesReturn]: [AccountType.SalesReturns, AccountType.ServiceReturns],
  [InvoiceType.Bill]: [AccountType.Purchase, AccountType.ServicePurchase],
  [InvoiceType.PurchaseReturn]: [AccountType.PurchaseReturns, AccountType.ServicePurchaseReturns],
};

const descriptionOf = ({ description, product }: InvoiceLine) => description || product!.name;

/**
 * An id that matches no invoice and an invoice without a document both give 0.
 */
const documentOf = ({ db }: StockBooks, invoiceId: number) =>
  db.get<{ id: number | null }>('SELECT documentId AS id FROM invoice WHERE id = ?', invoiceId)?.id ?? 0;

/**
 * Writes the document of an approved invoice, or writes it anew, and answers its id. The amounts must be worked out
 * already.
 */
export function postInvoice(books: StockBooks, row: Invoice): number {
  const { title, documentType, receiptType, isTraded, returnOf } = invoiceKinds[row.invoiceType];
  const lines = isTraded ? tradeLines(books, row) : [];
  // The date keeps the day alone: '2026-05-01T00:00:00' becomes '2026-05-01'. An invoice without a
  // dateTime would throw here.
  const entry = {
    type: documentType,
    date: row.dateTime!.slice(0, 10),
    description: phrase`${ownWords(title)} ${row.number} - ${row.contactTitle || row.note}`,
    sourceId: row.id,
    projectId: row.project?.id,
    // A return books what it takes back, with the sides swapped.
    takesBack: documentOf(books, row.returnOf),
    lines: returnOf ? lines.map((line) => ({ ...line, type: otherSide(line.type) })) : lines,
  };
  // Each row gives a move, services included. A bill's moves carry the home value, because
  // tradeLines leaves tracked goods to them; other types pass 0.
  const moves = row.items.map((line) => ({
    kind: moveKinds[receiptType],
    productId: line.product!.id,
    quantity: line.mainQuantity,
    amount: row.invoiceType === InvoiceType.Bill ? line.homeValue : 0,
    projectId: line.project?.id,
    description: descriptionOf(line),
    serials: line.serialNumbers,
  }));
  // Without a document yet the id is undefined; with one, the same document is written anew.
  return postWithStock(books, entry, moves, row.document?.id);
}

/** The journal lines of a sale or a bill; the contact's comes first. */
function tradeLines({ db, business }: StockBooks, row: Invoice): EntryLine[] {
  const { debit, credit } = roleLines(db);
  const inHome = (amount: number) => toHome(row, amount, business.currency);
  const owed = (side: typeof debit, role: Role, contact: { id: number }, amount: number) =>
    side(role, inHome(amount), { detailId: contact.id, currency: row.currency, currencyAmount: amount });
  // The comparison gives 0 for goods and 1 for services, which picks the account from the pair. A
  // type that productAccounts does not list would throw here.
  const ofProduct = (side: typeof debit, line: InvoiceLine, amount: number) =>
    side(productAccounts[row.invoiceType]![Number(line.product!.productType === ProductType.Service)], amount, {
      detailId: line.product!.id,
      quantity: line.mainQuantity,
      description: descriptionOf(line),
      projectId: line.project?.id,
    });
  /** Adds up an amount of the rows, with one journal line for each project that they name. */
  const summed = (side: typeof debit, role: Role, column: 'homeDiscount' | 'homeTax') =>
    [...new Set(row.items.map(({ project }) => project?.id))].map((projectId) => {
      // Rows without a project share the key undefined and so form a group of their own. Taxes of
      // 10, 5 and 20 on projects 1, none and 1 give 30 for project 1 and 5 without a project.
      const amounts = row.items.filter(({ project }) => project?.id === projectId).map((line) => line[column]);
      return side(role, sum(amounts, currencyPrecision(business.currency)), { projectId });
    });

  if (!invoiceKinds[row.invoiceType].withCustomer) {
    // Bills leave tracked goods out here: their stock moves book them.
    const booked = row.items.filter(({ product }) => row.invoiceType !== InvoiceType.Bill || !isTracked(product!));
    // The contact's line must stay first in both branches: an invariant compares the first journal
    // line of the document with the invoice's total.
    return [
      owed(credit, AccountType.AccountsPayable, row.contact!, row.totalAmount),
      ...booked.map((line) => ofProduct(debit, line, line.homeValue)),
      ...summed(debit, AccountType.PurchaseVat, 'homeTax'),
    ];
  }

  const { additions, deductions } = invoiceTotals(row, currencyPrecision(row.currency));
  // Both sides must come out equal. Goods of 600 and a service of 2,500, with 50 discount, 55 tax,
  // 200 freight and a deduction of 5, total 3,300: debits are 3,300 + 50 + 5, credits 600 + 2,500
  // + 55 + 200, each 3,355.
  const lines = [
    owed(debit, AccountType.AccountsReceivable, row.contact!, row.totalAmount),
    ...row.items.map((line) => ofProduct(credit, line, line.homeAmount)),
    ...summed(debit, AccountType.SalesDiscounts, 'homeDiscount'),
    debit(AccountType.SalesDiscounts, inHome(deductions)),
    ...summed(credit, AccountType.SalesVat, 'homeTax'),
    row.freightContact
      ? owed(credit, AccountType.AccountsPayable, row.freightContact, row.freight)
      : credit(AccountType.FreightRevenue, inHome(row.freight)),
    credit(AccountType.OtherRevenue, inHome(additions)),
  ];
  const { commissionContact, commissionAccount: accountId } = row;
  if (!accountId) return lines;
  const detailId = contactOn(db, accountId, commissionContact);
  // The commission adds a debit on the chosen account and a credit for whoever is owed it, so it
  // leaves the customer's debt as it was.
  return [
    ...lines,
    { accountId, detailId, type: TransactionType.Debit, amount: row.homeCommission },
    owed(credit, AccountType.AccountsPayable, { id: commissionContact }, row.commission),
  ];
}
