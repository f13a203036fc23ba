import { AccessLimitationType, InvoiceStatus, InvoiceType } from '../../../common/enums';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { Permission } from '../../../common/permission';
import type { YearContext } from '../../http/calls';
import { holds } from '../../http/context';
import { notAllowed, Refusal, refuse } from '../../http/refusal';
import { editMinutes, productSetting } from '../../kinds/settings';
import { textOf } from '../../records/faults';
import { clock } from '../../store/clock';
import { listed } from '../../texts';
import { isGivenByRules, takesNewRules } from '../quick-invoice/discount-item';
import { ownRateText, ratesFor } from '../settings/rates';
import { deductionsOf, type Invoice, invoice, type InvoiceLine, PriceFor } from './invoice';
import { isProposed, mainPriceOf } from './last-prices';
import { bringsRest } from './returns';

/** Once the member's own time for editing an approved invoice has passed, else the business's, only the owner changes it. */
export function isEditTimeOver(context: YearContext, { status, approvedAt }: Invoice): boolean {
  const { owner, loginTime } = context.member;
  if (owner || status !== InvoiceStatus.Approved) return false;
  return clock.time() - approvedAt > editMinutes(context, loginTime.editTime) * 60_000;
}

export const refuseLateChange = (context: YearContext, row: Invoice): void =>
  refuse(isEditTimeOver(context, row) && 'Edit-Time-Is-Over');

/** The types from which an invoice may have taken its lines: by being edited, as a copy, or as a return. */
const sourceTypes = ({ invoiceType }: Invoice) => [invoiceType, invoiceKinds[invoiceType].returnOf ?? invoiceType];

/**
 * A member without the right to set prices or discounts must keep those that the editor proposes, and those of the
 * stored invoice or of another one with the same contact and in the same money, of which this may be a copy or a return.
 */
export function refuseOwnPrices(
  context: YearContext,
  row: Invoice,
  storedId = 0,
  sent: Record<string, unknown> = {},
): void {
  const { business, db, can, language } = context;
  const { isPayment, rights } = invoiceKinds[row.invoiceType];
  const { changePrice, discount } = rights;
  if (!discount) return;
  const precision = currencyPrecision(row.currency);
  const unit = 10 ** -precision;
  // The last return takes what those before it have rounded off.
  const rest = 10 * unit;
  // Goods may come back in other money than they went, at the rates of both invoices.
  const isAnyMoney =
    invoiceKinds[row.invoiceType].returnOf !== null && ratesFor(context, row).includes(row.currencyRate);
  // Whoever takes the place of a customer isn't granted what was meant for that one.
  const sources = `(SELECT id, invoiceType, amount, others, returnOf, status,
      totalAmount - amount + discount - tax AS costs, freight, freightContactId, rateBetween(currency, currencyRate, ?, ?) AS rate
    FROM invoice WHERE (? OR isFixedPair(currency, ?)) AND contactId = ? AND +invoiceType IN (?, ?))`;
  const money = [row.currency, row.currencyRate, Number(isAnyMoney), row.currency];
  const ofSources = [...money, row.contact!.id, ...sourceTypes(row)];
  const wasTraded = ({ product }: InvoiceLine, condition: string, ...values: (string | number)[]) =>
    db.get(
      `SELECT 1 FROM "invoice.items" JOIN (SELECT id AS sourceId, rate FROM ${sources}) ON sourceId = ownerId
       WHERE productId = ? AND ${condition}`,
      ...ofSources,
      product!.id,
      ...values,
    );
  const refuseLines = (key: Message, lines: InvoiceLine[], ...more: string[]) => {
    const names = new Set(lines.map((line) => line.product!.name));
    if (names.size > 0) throw new Refusal(textOf(language, key, listed(language, [...names]), ...more));
  };

  // Goods that come back for just what they were charged may have a price that was rounded up, and a discount of the rest.
  const isCharged = (line: InvoiceLine) =>
    invoiceKinds[row.invoiceType].returnOf !== null &&
    wasTraded(
      line,
      'abs((amount - discount) * rate * ? - ? * mainQuantity) <= ? * mainQuantity',
      line.mainQuantity,
      line.amount - line.discount,
      unit,
    );
  const isRest = (line: InvoiceLine) => isCharged(line) || bringsRest(context, row, line.product!.id);
  // What was granted on some pieces of a sale isn't granted on others. A return may bring the goods of several sales.
  const inAll = (
    { product }: InvoiceLine,
    figure: 'discount' | 'mainQuantity',
    isMeant: (one: InvoiceLine) => boolean,
  ) =>
    row.items
      .filter((one) => row.invoiceType === InvoiceType.Sales && one.product!.id === product!.id && isMeant(one))
      .reduce((all, one) => all + one[figure], 0);
  if (!can(changePrice)) {
    const seesLists = can(Permission.SaleInvoice_Show_Price_List);
    const isProposedHere = (line: InvoiceLine) => isProposed(context, line, row, [row.currencyRate], seesLists);
    const isRateAgreed = db.get(
      `SELECT 1 FROM invoice
       WHERE id IN (?, ?) AND contactId = ? AND status <> ${InvoiceStatus.Draft} AND currencyRate = ?`,
      storedId,
      row.returnOf,
      row.contact!.id,
      row.currencyRate,
    );
    // A label from the shop's scales carries a price of its own, so then every price may be right.
    const hasPriceLabels = productSetting.read(context).barcodeTemplates.some((template) => /p/i.test(template));
    const isOpen = (line: InvoiceLine) =>
      hasPriceLabels ||
      line.priceFor >= (seesLists ? PriceFor.Lists : PriceFor.All) ||
      (isRateAgreed && isProposedHere(line));
    // In another unit than it was traded in, a price is rounded. A draft keeps its prices when the pack has changed since.
    const isKnown = (line: InvoiceLine) => {
      const { unitPrice, unitFactor } = line;
      const rounding = round(unitPrice, precision) === unitPrice ? (unit / 2) * unitFactor : 0;
      return wasTraded(
        line,
        `(abs(unitPrice * unitFactor * rate - ?) < ? + 0.0001 OR ownerId = ? AND unit = ? AND unitPrice * rate = ?)
         GROUP BY ownerId HAVING total(mainQuantity) > ? - 0.00005`,
        unitPrice * unitFactor,
        rounding,
        storedId,
        line.unit,
        unitPrice,
        unitPrice ? 0 : inAll(line, 'mainQuantity', (one) => !one.unitPrice),
      );
    };
    const own = row.items.filter((line) => !isOpen(line) && !isKnown(line) && !isRest(line));
    const byRate = own.filter(isProposedHere);
    refuseLines('Invoice-Rate-Not-Allowed', byRate, ownRateText(context, row));
    refuseLines('Invoice-Price-Not-Allowed', own);
  }
  // Where the business pays, taxes and other costs give money away as a higher price does.
  if (isPayment && !can(changePrice)) {
    const isTaxKnown = (line: InvoiceLine) => {
      const { salesTax, purchaseTax } = line.product!;
      const usual = Math.max(business.taxRate, salesTax, purchaseTax) / 100;
      const tax = line.tax - rest;
      return (
        tax <= (line.amount - line.discount) * usual ||
        wasTraded(line, 'tax * rate * ? >= ? * mainQuantity', line.mainQuantity, tax)
      );
    };
    const overtaxed = row.items.filter((line) => !isTaxKnown(line));
    refuseLines('Invoice-Tax-Not-Allowed', overtaxed);
    // The invoice may keep what it had, and a return gives back what the others have left. A carrier keeps his freight.
    const { most } = db.get<{ most: number }>(
      `SELECT max(0, total(costs * rate) FILTER (WHERE id = ?),
         total(iif(id = ?, costs - iif(ifnull(freightContactId, 0) IN (0, ?), 0, freight), -costs) * rate) FILTER (WHERE id <> ? AND status = ${InvoiceStatus.Approved})) AS most
       FROM ${sources} WHERE id = ? OR ? IN (id, nullif(returnOf, 0))`,
      storedId,
      row.returnOf,
      row.freightContact?.id ?? 0,
      storedId,
      ...ofSources,
      storedId,
      row.returnOf,
    )!;
    const costs = row.totalAmount - row.amount + row.discount - row.tax;
    refuse(costs > most + rest && 'Invoice-Costs-Not-Allowed');
  }
  // On a sales return it gives the customer less: so are free pieces taken off that come back beside paid ones.
  if (!can(discount) && row.invoiceType !== InvoiceType.SalesReturn) {
    const granted = (figure: 'Amount' | 'Discount') => `iif(grantedAmount, granted${figure}, ${figure})`;
    // Neither the rate of the discount nor what it comes to may be higher than one that was given before, apart from what
    // rounding does to a line of another quantity.
    const isKnown = (line: InvoiceLine) =>
      wasTraded(
        line,
        `${granted('Discount')} > 0 AND (${granted('Discount')} * rate + ?) * ? >= ? * ${granted('Amount')} * rate
         GROUP BY ownerId HAVING total(${granted('Discount')} * rate + ?) >= ?`,
        unit,
        line.amount,
        line.discount - unit,
        unit,
        inAll(line, 'discount', (one) => one.discount * line.amount >= line.discount * one.amount),
      );
    const own = row.items.filter((line) => line.discount > 0 && !isKnown(line) && !isRest(line));
    if (!isGivenByRules(context, row, own)) {
      // The rule was right when the editor took it. There it would come back with each line that is entered again.
      refuse(takesNewRules(context, row, sent['discountIds']) && 'Discount-No-Longer-Given');
      refuseLines('Invoice-Discount-Not-Allowed', own);
    }
  }
  const deducted = deductionsOf(row);
  if (!isPayment && !can(discount) && deducted > 0) {
    const known = db.all<{ invoiceType: InvoiceType; amount: number; others: string; rate: number }>(
      `SELECT invoiceType, amount * rate AS amount, others, rate FROM ${sources} WHERE others <> '[]'`,
      ...ofSources,
    );
    // Less may be sold than before, with less taken off; a return may be of a part, with all that was taken off the whole.
    const isKnown = known.some(({ invoiceType, amount, others, rate }) => {
      const before = round(deductionsOf({ others: JSON.parse(others) as Invoice['others'] }) * rate, precision);
      const isReturn = invoiceType !== row.invoiceType;
      return deducted <= before && (isReturn || deducted * amount <= before * row.amount);
    });
    refuse(!isKnown && 'Invoice-Deduction-Not-Allowed');
  }
}

/**
 * The invoice with a note of what was granted in those lines whose quantity was changed by who may give no discounts: once a
 * slip is corrected, the customer has his discount again.
 */
export function withGrants({ can }: YearContext, row: Invoice, stored: Invoice | null): Invoice {
  const { discount: right } = invoiceKinds[row.invoiceType].rights;
  const items = row.items.map((line) => {
    const { amount, discount } = line;
    const before = stored?.currency === row.currency && stored.items.find(({ id }) => id === line.id);
    const isSame = before && before.amount === amount && before.discount === discount;
    if (!before || before.product!.id !== line.product!.id || !(isSame || !can(right!))) return line;
    const { grantedAmount, grantedDiscount } = before.grantedAmount
      ? before
      : { grantedAmount: before.amount, grantedDiscount: before.discount };
    const isWithin = discount <= Math.min(grantedDiscount, (grantedDiscount * amount) / grantedAmount);
    const isOther = amount !== grantedAmount || discount !== grantedDiscount;
    return isWithin && isOther ? { ...line, grantedAmount, grantedDiscount } : line;
  });
  return { ...row, items };
}

/**
 * The invoice with a note in each line of who could buy at its price. One that everybody got stays so while the line keeps
 * it and sells no more, whatever the product costs since: a wrong customer can be corrected.
 */
export function withPriceFor(context: YearContext, row: Invoice, stored: Invoice | null): Invoice {
  // A product's own price is counted at the business's rates: by another one, anything could be sold for nothing.
  const rates = ratesFor(context, row);
  const items = row.items.map((line) => {
    const isListed = () => isProposed(context, line, row, rates);
    const now = isProposed(context, line, row, rates, false)
      ? PriceFor.All
      : isListed()
        ? PriceFor.Lists
        : PriceFor.Contact;
    const before = stored?.currency === row.currency && stored.items.find(({ id }) => id === line.id);
    const isKept =
      before &&
      before.product!.id === line.product!.id &&
      mainPriceOf(before, row.currency) === line.mainPrice &&
      line.mainQuantity <= before.mainQuantity;
    return { ...line, priceFor: isKept ? Math.max(now, priceForOf(before, stored!, rates)) : now };
  });
  return { ...row, items };
}

/** Of an older line, what the editor has noted of its price tells it. */
function priceForOf(line: InvoiceLine, { priceList, currencyRate }: Invoice, rates: number[]): PriceFor {
  if (line.priceFor) return line.priceFor;
  if (line.priceTyped || line.priceAgreed || !rates.includes(currencyRate)) return PriceFor.Contact;
  return ['', 'Sales-Price'].includes(priceList) ? PriceFor.All : PriceFor.Lists;
}

/**
 * The invoice's salesman and his percent, as far as the member may set them; refuses a salesman that he or she may not
 * choose. A return in whose form nobody has chosen one takes that of the sale to which its reference leads, and goes on to
 * the next one's with a corrected reference.
 */
export function allowedSalesman(
  context: YearContext,
  row: Invoice,
  old: Invoice | null,
  sentReturnOf: unknown,
): Pick<Invoice, 'salesman' | 'salesmanPercent'> {
  const { db, can, member } = context;
  const isOwnFixed = member.salesmanCode !== '' && !holds(member, 'admin');
  const isFound = row.returnOf > 0 && ![sentReturnOf, old?.returnOf].includes(row.returnOf);
  const preset = member.limitations.find(({ type }) => type === AccessLimitationType.DefaultSalesman)?.codes ?? [];
  const isPreset = !row.salesman || [member.salesmanCode, ...preset].includes(row.salesman.code);
  const hasSold = (id = 0) => !!db.get('SELECT 1 FROM invoice WHERE id = ? AND salesmanId = ?', id, row.salesman!.id);
  const isOfFormer = () => hasSold(old?.returnOf) && !hasSold(row.returnOf);
  if (isFound && (isOwnFixed || isPreset || !can(Permission.Salesman_Select) || isOfFormer())) {
    const { salesman } = invoice.get({ ...context, member: null, year: null }, row.returnOf);
    return { salesman, salesmanPercent: salesman?.salesReturnPercent ?? 0 };
  }
  const { salesman } = row;
  const isKept = salesman?.id === old?.salesman?.id;
  if (!isKept && !can(Permission.Salesman_Select)) {
    // A copy or a return brings the salesman of its source.
    const sql = 'SELECT 1 FROM invoice WHERE contactId = ? AND +salesmanId = ?';
    const isBrought = ({ id, code }: NonNullable<typeof salesman>) =>
      [member.salesmanCode, ...preset].includes(code) || db.get(sql, row.contact!.id, id);
    if (old || (salesman && !isBrought(salesman))) throw notAllowed();
  }
  if (!salesman) return { salesman, salesmanPercent: 0 };
  if (can(Permission.Salesman_Change_Percent)) return { salesman, salesmanPercent: row.salesmanPercent };
  const usual = row.invoiceType === InvoiceType.Sales ? salesman.salesPercent : salesman.salesReturnPercent;
  return { salesman, salesmanPercent: isKept ? old!.salesmanPercent : usual };
}
