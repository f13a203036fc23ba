import { InvoiceStatus } from '../../../common/enums';
import { lineAmounts, lineValues } from '../../../common/invoice-arithmetic';
import { invoiceKinds } from '../../../common/invoice-kinds';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import {
  bookedFactor,
  numberedPieces,
  piecesInLine,
  piecesInUnit,
  settled,
  subFactorToKeep,
  unitFactor,
  type WrittenUnits,
} from '../../../common/quantities';
import { rowFault, type RowKey } from '../../http/refusal';
import type { Invoice, InvoiceLine } from './invoice';

type Counted = Pick<InvoiceLine, 'product' | 'unit'>;

/**
 * The stored line from which one that was sent with this id goes on; 0 is that of a line which is typed anew. Whoever
 * sends no ids, or those from before another save, means the line of the same product and unit.
 */
export function lineBefore<L extends Counted & { id: number }>(
  { product, unit }: Counted,
  id: number | undefined,
  stored: L[] = [],
): L | undefined {
  const alike = id === 0 ? [] : stored.filter((one) => one.product!.id === product!.id);
  return alike.find((one) => one.id === id) ?? alike.find((one) => one.unit === unit);
}

/**
 * The line with its unit named and counted; its factor is 0 when the product has no such unit. In an approved invoice
 * both units count as they did then, whatever became of the product since; in a return they count as they did in what is
 * taken back (`traded`). What is booked keeps its quantity until somebody types another, and
 * so does a line that was written while its product had no unit.
 */
export function withUnit(
  line: InvoiceLine,
  id: number | undefined,
  old: Invoice | null,
  traded: (productId: number, unit: string, lineId?: number) => WrittenUnits | undefined,
): InvoiceLine {
  const { product } = line;
  if (!product) return line;
  const unit = line.unit || product.mainUnit;
  const before = lineBefore({ ...line, unit }, id, old?.items);
  const booked = old?.status === InvoiceStatus.Approved ? before : undefined;
  const written = booked?.unit === unit ? booked : (traded(product.id, unit, id) ?? booked);
  const counted = {
    unitFactor: (written && bookedFactor(product, unit, written)) || unitFactor(product, unit, before),
    subFactor: subFactorToKeep(product, unit, written),
  };
  const isKept = booked?.quantity === line.quantity && booked.unitFactor === counted.unitFactor;
  const kept = isKept && { mainQuantity: booked.mainQuantity, unit: booked.unit && unit };
  return { ...line, id: before?.id ?? 0, unit, ...counted, mainQuantity: 0, ...kept };
}

/** The first fault of a line that goes on from a `stored` one, if any, as the code that the editors understand. */
export function lineFault(
  line: InvoiceLine,
  stored: InvoiceLine | undefined,
  row: number,
  currency: string,
): Message | null {
  const fault = (key: RowKey) => rowFault(key, row);
  if (!line.product) return fault('Transaction--Product-Required');
  if (!line.unitFactor) return fault('InvoiceItem--Invalid-Unit');
  if (settled(line.quantity / line.unitFactor) <= 0) return fault('Transaction--Quantity-Must-Be-Greater-Than-0');
  if (Math.max(line.quantity, line.quantity / line.unitFactor) >= 1e12) return 'Amounts-Too-Large';
  // There may be pieces without a serial number, but a number without a piece would stay in stock for ever.
  // An invoice keeps the factor that its unit had then, which may be larger than today's.
  const today = Math.max(line.unitFactor, piecesInUnit(line.product)) / line.unitFactor;
  const pieces = numberedPieces(line.quantity, piecesInLine(today, line.unit, stored));
  if (new Set(line.serialNumbers).size > pieces) return fault('InvoiceItem--Too-Many-Serial-Numbers');
  const { net } = lineAmounts(line, currencyPrecision(currency));
  const isPriced = [line.unitPrice, line.discount, line.tax, net].every((amount) => amount >= 0);
  return isPriced ? null : fault('InvoiceItem--Invalid-UnitPrice');
}

/**
 * The first reason against saving this invoice, or against changing the stored one into it. The amounts must be worked
 * out already.
 */
export function invoiceFault(row: Invoice, old: Invoice | null, home: string): Message | null {
  const fits = (amount: number, currency: string) =>
    Number.isSafeInteger(Math.round(amount * 10 ** currencyPrecision(currency)));
  const sizes = [row.amount, row.totalAmount].map((amount) => fits(amount, row.currency));
  if (sizes.includes(false) || !fits(row.homeAmount, home) || !fits(row.homeTotal, home)) return 'Amounts-Too-Large';
  const values = invoiceKinds[row.invoiceType].withCustomer ? [] : lineValues(row, currencyPrecision(row.currency));
  if ([row.totalAmount, ...values].some((amount) => amount < 0)) return 'Invoice-Deductions-Too-Large';
  if (!old) return null;
  if (old.paidAmount > 0 && row.currency !== old.currency) return 'Invoice-Currency-Is-Fixed';
  const isSameDebt =
    row.contact?.id === old.contact?.id && row.totalAmount === old.totalAmount && row.currency === old.currency;
  return old.covered && !isSameDebt ? 'Invoice-In-Installment-Agreement' : null;
}
