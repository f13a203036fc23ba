import { ExcelMapping } from '@app/printing/excel-mapping';
import { InvoiceType } from '@common/enums';
import { groupBy } from '@common/group-by';
import { invoiceKinds } from '@common/invoice-kinds';
import { currencyPrecision } from '@common/localization/currency-precision';
import { translator } from '@common/localization/translator';
import { round } from '@common/money';
import { amountInCell, moneyInCell, priceInCell, quantityInCell, textInCell } from '@common/print/excel-file';
import { namesPayable } from '@common/print/sheet-sums';
import { CurrencyHelper } from '@core/currency-helper';
import { Utils } from '@core/utils';
import { TakenRules } from '../discounts/discount-rules';
import type { ExcelExportRequest } from '../entry/import-excel-button.component';
import { isFilled, linesBefore, type SheetLine, type SheetProducts } from '../entry/sheet-products';
import type { InvoiceItemRow } from './invoice-item-row';
import type { InvoiceLines } from './invoice-lines';

/** The columns that a sheet of invoice lines may have. */
export function invoiceMapping(type: InvoiceType): ExcelMapping {
  const mapping = new ExcelMapping();
  mapping.addField('code', 'Code', true);
  mapping.addField('barcode', 'Barcode');
  mapping.addField('description', 'Description', false, textInCell);
  mapping.addField('unit', 'Unit');
  mapping.addField('quantity', 'Quantity', true, quantityInCell);
  mapping.addField('unitPrice', 'Unit-Price', true, priceInCell);
  if (invoiceKinds[type].isTraded) {
    mapping.addField('discount', 'Discount', false, amountInCell);
    mapping.addField('tax', 'Tax', false, amountInCell);
  }
  return mapping;
}

/**
 * The unit of a row that was the line `old` before. Where the sheet names none, the line keeps its own, unless the price
 * is rather that of a main unit.
 */
function unitFrom(old: InvoiceItemRow, { row, lacksUnit }: SheetLine): string {
  const unit = String(row['unit']);
  const distance = (one: string) => Math.abs(Math.log(Number(row['unitPrice']) / old.priceOf(one)));
  return lacksUnit && !(distance(unit) < distance(old.unit)) ? old.unit : unit;
}

/**
 * What a row of a sheet has in common with a line of its product, to tell from which of several it comes. People correct
 * quantities more often than prices.
 */
function likeness(old: InvoiceItemRow, line: SheetLine): number {
  const { row: cells } = line;
  const unit = unitFrom(old, line);
  const isIn = (field: string, amount: number) => isFilled(cells[field]) && Number(cells[field]) === amount;
  const common = [
    old.description === cells['description'],
    old.unit === unit,
    old.mainQuantity === Number(cells['quantity']) / old.getConvertFactor(unit),
    isIn('discount', old.discount),
    isIn('tax', old.tax),
  ];
  const isSamePrice = old.priceOf(unit) === Number(cells['unitPrice']);
  return common.filter(Boolean).length + (isSamePrice ? 1.5 : 0);
}

/** The rows whose amount becomes another as their price is rounded to the currency. */
export const roundedRows = (found: SheetLine[], currency: string) =>
  found.filter(({ row }) => {
    const [price, quantity] = [row['unitPrice'], row['quantity']].map(Number);
    const [exact, rounded] = [price, CurrencyHelper.fixAmount(price, currency)].map((one) =>
      CurrencyHelper.fixAmount(one * quantity, currency),
    );
    return exact !== rounded;
  });

/**
 * Replaces all lines by those of a sheet. For an empty cell the product's own value stays, and what no sheet holds stays
 * with the line that the product had before. Answers the rows whose price or discount is `refused`, for want of the right
 * to change it, and those that are `taxed` otherwise than their product.
 */
export function importLines(
  lines: InvoiceLines,
  found: SheetLine[],
  { allowChangePrice, allowDiscount }: { allowChangePrice: boolean; allowDiscount: boolean },
): { refused: SheetLine[]; taxed: SheetLine[] } {
  const money = (cell: unknown) => CurrencyHelper.fixAmount(Utils.toNumber(cell, 0), lines.invoice.currency);
  // In a currency without decimals, a part of one is a share that has lost its percent sign.
  const isWhole = currencyPrecision(lines.invoice.currency) === 0;
  const formula = (cell: unknown) =>
    isWhole && typeof cell === 'number' && cell !== 0 && Math.abs(cell) < 1
      ? `${round(cell * 100, 8)}%`
      : String(typeof cell === 'string' ? cell : money(cell));
  const isInSheet = (field: string) => found.some(({ row }) => isFilled(row[field]));
  const [hasPrices, hasDiscounts, hasTaxes] = ['unitPrice', 'discount', 'tax'].map(isInSheet);
  // Where a sheet adds its columns up, what is taken off stands below zero. A share is taken off however it is written.
  const isBelowZero = !found.some(({ row }) => parseFloat(String(row['discount'])) > 0);
  const discountIn = (cell: unknown) => {
    const written = formula(cell);
    if (written.endsWith('%')) return written.replace('-', '');
    return isBelowZero ? formula(Math.abs(Number(cell))) : written;
  };
  const sharesAmount = lines.rules instanceof TakenRules && lines.rules.shareAmount(lines);
  const before = linesBefore(lines.items.splice(0), found, likeness);
  const refused = new Set<SheetLine>();
  const taxed: SheetLine[] = [];
  for (const line of found) {
    const { row: cells, product } = line;
    const has = (field: string) => isFilled(cells[field]);
    const fresh = Object.assign(lines.newRow(), { product });
    // The line that stood there goes on, with all that no sheet holds.
    const row = before.get(line) ?? fresh;
    const [oldDiscount, oldTax] = row === fresh ? [] : [String(row.discount), String(row.tax)];
    lines.items.push(Object.assign(row, { product }));
    if (has('description')) row.description = String(cells['description']);
    fresh.unit = row.unit = row === fresh ? String(cells['unit']) : unitFrom(row, line);
    const price = money(cells['unitPrice']);
    if (!has('unitPrice')) {
      if (hasPrices) row.takePriceOf(fresh);
    } else if (allowChangePrice && (row === fresh || price !== row.unitPrice)) row.unitPrice = price;
    else if (price !== row.unitPrice) refused.add(line);
    row.quantity = Utils.toNumber(cells['quantity'], 0);
    const [discount, tax] = [discountIn(cells['discount']), formula(cells['tax'])];
    if (!has('discount')) {
      if (hasDiscounts) row.takeDiscountOf(fresh);
    } else if (discount !== oldDiscount && allowDiscount) {
      row.setDiscount(discount);
      // The figures of the sheet hold: what is taken off one line must not go to the others.
      if (sharesAmount) lines.rules = null;
    } else if (discount !== oldDiscount && (parseFloat(discount) || row.discount)) refused.add(line);
    if (!has('tax')) {
      if (hasTaxes) row.takeTax(fresh);
    } else if (tax !== oldTax && tax.endsWith('%')) row.taxPercent = parseFloat(tax);
    else if (tax !== oldTax) {
      row.giveTax(Number(tax));
      if (row.isTaxedOtherwise) taxed.push(line);
    }
  }
  lines.calcTotals();
  // Where nothing is taxed, that is meant.
  return { refused: [...refused], taxed: lines.totals.tax ? taxed : [] };
}

/**
 * Names the rows of a sheet, and its sums below them, whose amount is none of those to which its lines would come here, so
 * that something was misread. Answers the last sum that is right, too: the taxes and costs above it are in the lines.
 */
export function compareSums(lines: InvoiceLines, { lines: found, sums }: Pick<SheetProducts, 'lines' | 'sums'>) {
  const t = translator();
  const { currency } = lines.invoice;
  const trial = lines.copy();
  importLines(trial, found, { allowChangePrice: true, allowDiscount: true });
  const olds = groupBy(
    lines.filled.map(({ product, totalAmount }) => ({ id: product!.id, totalAmount })),
    ({ id }) => id,
  );
  const shown = (amount: number) => t.formatCurrency(amount, { currency });
  /** Tells that an amount of the sheet is none of its own here, nor one of the `others`. Its prices may be rounded. */
  const differs = (said: number, own: number[], others: number[], quantity: number) => {
    const apart = (one: number) => Math.abs(one - said);
    const rounded = (quantity / 2 + 1) * 10 ** -currencyPrecision(currency);
    if (!said || [...own, ...others].some((one) => apart(one) <= rounded)) return '';
    return t.translate('x-Here-y', shown(said), shown(own.sort((a, b) => apart(a) - apart(b))[0]));
  };
  const compared = found.map(({ sums: cells = [], product }, place) => {
    const { amount, net, tax, totalAmount, quantity } = trial.items[place];
    // Who changes a row of this editor's own sheet leaves the old amount beside it.
    const before = (olds.get(product.id) ?? []).map(({ totalAmount: old }) => old);
    return cells.map(([title, cell]) => {
      const said = moneyInCell(cell, currency) || 0;
      const told = differs(said, [net, totalAmount], [amount, amount + tax, ...before], quantity);
      // A little less is left after a further discount, and a little more with a cost or tax that isn't read.
      return { title, said, told, isFar: !said || (!!told && (said > totalAmount * 2 || said * 2 < net)) };
    });
  });
  const [first = []] = compared;
  const agrees = first.some(
    (_, column) => compared.some((row) => row[column].said) && compared.every((row) => !row[column].told),
  );
  // Beside a column that agrees throughout, one that is far off in each row holds something else.
  const isSum = first.map((_, column) => !agrees || !compared.every((row) => row[column].isFar));
  const rows = compared.flatMap((cells, place) => {
    const wrong = cells.find(({ told }, column) => told && isSum[column]);
    return wrong ? `${found[place].number} (${wrong.title}: ${wrong.told})` : [];
  });
  const { amount, discount, tax, quantity } = trial.totals;
  const net = amount - discount;
  const below = sums.map(({ number, name, amount: said }) => {
    // Where the sheet has no tax, its sum is that without: but not the one that is to be paid.
    const isPayable = namesPayable(name);
    const told = isPayable
      ? differs(said, [net + tax], [], quantity)
      : differs(said, [net, net + tax], [amount, amount + tax], quantity);
    return { number, told: told && `${number} (${name}: ${told})` };
  });
  const rightSum = below.findLast(({ told }) => !told)?.number ?? 0;
  // Those above it may be of single groups.
  const differing = [...rows, ...below.filter(({ number }) => number > rightSum).map(({ told }) => told)];
  return {
    doubts: differing.length ? [t.translate('Sheet-Amounts-Differ', differing.length, t.listed(differing))] : [],
    rightSum,
  };
}

export function exportLines({ filled }: InvoiceLines, request: ExcelExportRequest): void {
  request.columns = [
    'Code',
    'Product-Name',
    'Description',
    'Unit',
    'Quantity',
    'Unit-Price',
    'Discount',
    'Tax',
    'Total-Amount',
  ];
  request.format = ['', '', '', '', 'N', 'C', 'C', 'C', 'C'];
  request.rows = filled.map(({ product, description, unit, quantity, unitPrice, discount, tax, totalAmount }) => [
    product!.code,
    product!.name,
    description,
    unit,
    quantity,
    unitPrice,
    discount,
    tax,
    totalAmount,
  ]);
  request.handled = true;
}
