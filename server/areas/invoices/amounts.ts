/*
 * Works out an invoice's amounts from its lines, in its own currency and in the business's.
 * `workOut` first takes line amounts and totals in the invoice's currency, converts the totals
 * with `toHome`, then spreads these over the lines again. It returns a new invoice and leaves the
 * given row as it was. Lines, amounts and commissions are matched by place, so all must keep the
 * same order.
 */
import { InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceTotals, lineAmounts, lineValues } from '../../../common/invoice-arithmetic';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round, spread, sum } from '../../../common/money';
import { inMainUnit } from '../../../common/quantities';
import { commissionsOf } from './commission';
import { type Invoice, restOf } from './invoice';

/**
 * With two decimals, 10 at a rate of 1.2346 becomes 12.35.
 */
export const toHome = ({ currencyRate }: Invoice, amount: number, home: string) =>
  round(amount * currencyRate, currencyPrecision(home));

/**
 * The invoice with all that follows from its lines. In the business's currency each total is rounded by itself and
 * the lines' gross amounts share what balances the rest, so rounding never needs an account.
 */
export function workOut(row: Invoice, home: string, commissions = commissionsOf(row)): Invoice {
  const [precision, homePrecision] = [currencyPrecision(row.currency), currencyPrecision(home)];
  const amounts = row.items.map((line) => lineAmounts(line, precision));
  const totals = invoiceTotals(row, precision);
  const inHome = (amount: number) => toHome(row, amount, home);
  // Converting line by line could miss the total: three lines of 1 at a rate of 0.333 give 0.33
  // each, or 0.99, while their total of 3 gives 1.00. So the converted total is what gets shared
  // out.
  const shares = (total: number, key: keyof (typeof amounts)[0]) =>
    spread(
      total,
      amounts.map((line) => line[key]),
      homePrecision,
    );

  const commission = sum(commissions, precision);

  const [homeTotal, homeDiscount, homeTax] = [totals.total, totals.discount, totals.tax].map(inHome);
  const homeOther = sum([inHome(totals.additions), -inHome(totals.deductions)], homePrecision);
  // The gross amount is reckoned back from the total. With a total of 107, discount 5, tax 9,
  // other 1 and freight 2 it is 107 + 5 - 9 - 1 - 2 = 100.
  const homeAmount = sum([homeTotal, homeDiscount, -homeTax, -homeOther, -inHome(totals.freight)], homePrecision);
  const homeCommission = inHome(commission);
  // `value` shares the total less tax, so discount, freight and the other additions and deductions
  // are part of it. Only bills and purchase returns keep it below; other types get 0.
  const ofLines = {
    amount: shares(homeAmount, 'amount'),
    discount: shares(homeDiscount, 'discount'),
    tax: shares(homeTax, 'tax'),
    commission: spread(homeCommission, commissions, homePrecision),
    value: spread(homeTotal - homeTax, lineValues(row, precision), homePrecision),
  };
  const isPurchase = row.invoiceType === InvoiceType.Bill || row.invoiceType === InvoiceType.PurchaseReturn;

  // A `mainQuantity` that the line already has is kept; only 0 or none is worked out from the
  // unit. `tradedOn` stays null until approval, which keeps drafts out of the search for a
  // contact's last price.
  const items = row.items.map((line, place) => ({
    ...line,
    amount: amounts[place].amount,
    discount: amounts[place].discount,
    tax: amounts[place].tax,
    totalAmount: amounts[place].totalAmount,
    commission: commissions[place],
    mainQuantity: line.mainQuantity || inMainUnit(line.quantity, line),
    homeAmount: ofLines.amount[place],
    homeDiscount: ofLines.discount[place],
    homeTax: ofLines.tax[place],
    homeCommission: ofLines.commission[place],
    homeValue: isPurchase ? ofLines.value[place] : 0,
    invoiceType: row.invoiceType,
    tradedOn: row.status === InvoiceStatus.Approved ? row.dateTime : null,
  }));
  // `restOf` is spread last and is given the new total, so its fields replace those of the old
  // row.
  return {
    ...row,
    items,
    others: row.others.map((other) => ({ ...other, amount: round(other.amount, precision) })),
    amount: totals.amount,
    discount: totals.discount,
    tax: totals.tax,
    freight: totals.freight,
    commission,
    totalAmount: totals.total,
    homeAmount,
    homeDiscount,
    homeTax,
    homeOther,
    homeTotal,
    homeCommission,
    mainQuantity: round(
      items.reduce((all, { mainQuantity }) => all + mainQuantity, 0),
      4,
    ),
    ...restOf({ ...row, totalAmount: totals.total }),
  };
}
