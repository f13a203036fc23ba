import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceTotals, lineAmounts, lineValues, percentOf } from '../../../common/invoice-arithmetic';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, spread, sum } from '../../../common/money';
import type { Database } from '../../store/database';
import { type Invoice, restOf } from './invoice';

export const toHome = ({ currencyRate }: Invoice, amount: number, home: string) =>
  round(amount * currencyRate, currencyPrecision(home));

/**
 * The invoice with all that follows from its lines. In the business's currency each total is rounded by itself and
 * the lines' gross amounts share what balances the rest, so rounding never needs an account.
 */
export function workOut(row: Invoice, home: string, commissionPercents: number[]): Invoice {
  const [precision, homePrecision] = [currencyPrecision(row.currency), currencyPrecision(home)];
  const amounts = row.items.map((line) => lineAmounts(line, precision));
  const totals = invoiceTotals(row, precision);
  const inHome = (amount: number) => toHome(row, amount, home);
  const shares = (total: number, key: keyof (typeof amounts)[0]) =>
    spread(
      total,
      amounts.map((line) => line[key]),
      homePrecision,
    );

  const otherShares = spread(
    totals.other,
    amounts.map(({ net }) => net),
    precision,
  );
  const commissions = amounts.map(({ amount, net }, place) => {
    if (!row.salesman) return 0;
    const { excludeDiscount, excludeAdditionDeduction } = row.salesman;
    const base = (excludeDiscount ? amount : net) + (excludeAdditionDeduction ? 0 : otherShares[place]);
    return percentOf(base, commissionPercents[place], precision);
  });
  const commission = sum(commissions, precision);

  const [homeTotal, homeDiscount, homeTax] = [totals.total, totals.discount, totals.tax].map(inHome);
  const homeOther = sum([inHome(totals.additions), -inHome(totals.deductions)], homePrecision);
  const homeAmount = sum([homeTotal, homeDiscount, -homeTax, -homeOther, -inHome(totals.freight)], homePrecision);
  const homeCommission = inHome(commission);
  const ofLines = {
    amount: shares(homeAmount, 'amount'),
    discount: shares(homeDiscount, 'discount'),
    tax: shares(homeTax, 'tax'),
    commission: spread(homeCommission, commissions, homePrecision),
    value: spread(homeTotal - homeTax, lineValues(row, precision), homePrecision),
  };
  const isPurchase = row.invoiceType === InvoiceType.Bill || row.invoiceType === InvoiceType.PurchaseReturn;

  const items = row.items.map((line, place) => ({
    ...line,
    amount: amounts[place].amount,
    discount: amounts[place].discount,
    tax: amounts[place].tax,
    totalAmount: amounts[place].totalAmount,
    commission: commissions[place],
    mainQuantity: line.quantity / line.unitFactor,
    homeAmount: ofLines.amount[place],
    homeDiscount: ofLines.discount[place],
    homeTax: ofLines.tax[place],
    homeCommission: ofLines.commission[place],
    homeValue: isPurchase ? ofLines.value[place] : 0,
    invoiceType: row.invoiceType,
    tradedOn: row.status === InvoiceStatus.Approved ? row.dateTime : null,
  }));
  return {
    ...row,
    items,
    others: row.others.map((other) => ({ ...other, amount: round(other.amount, precision) })),
    ...{ amount: totals.amount, discount: totals.discount, tax: totals.tax, freight: totals.freight, commission },
    ...{ totalAmount: totals.total, homeAmount, homeDiscount, homeTax, homeOther, homeTotal, homeCommission },
    mainQuantity: round(
      items.reduce((all, { mainQuantity }) => all + mainQuantity, 0),
      4,
    ),
    ...restOf({ ...row, totalAmount: totals.total }),
  };
}

/**
 * The salesman's percent for each line: the one for its product, else for the nearest category above it, else the
 * invoice's.
 */
export function commissionPercents(db: Database, { salesman, salesmanPercent, invoiceType, items }: Invoice): number[] {
  const column = invoiceType === InvoiceType.Sales ? 'salesPercent' : 'salesReturnPercent';
  const sql = `SELECT ifnull(productId, categoryId) AS id, ${column} AS percent FROM "salesman.items"
    WHERE ownerId = ? AND ${column} >= 0`;
  const others = salesman ? db.all<{ id: number; percent: number }>(sql, salesman.id) : [];
  if (others.length === 0) return items.map(() => salesmanPercent);
  const percents = new Map(others.map(({ id, percent }) => [id, percent]));
  const categories = db.all<{ id: number; parentId: number | null }>('SELECT id, parentId FROM category');
  const parents = new Map(categories.map(({ id, parentId }) => [id, parentId]));
  const ofCategory = (id: number | null | undefined): number =>
    id ? (percents.get(id) ?? ofCategory(parents.get(id))) : salesmanPercent;
  return items.map(({ product }) => percents.get(product!.id) ?? ofCategory(product!.category?.id));
}
