/*
 * Keeps the amounts of wastage invoices equal to the cost booked for them in `stockMove`. It runs
 * whenever the moves of a wastage are restated, and once for a whole book.
 */
import { InvoiceType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { theBooks } from '../../kinds/warehouse';
import { MoveKind } from '../../stock/moves';
import { moveRestated } from '../../stock/replay';
import { bookOnce } from '../../store/book';
import type { Database } from '../../store/database';
import './invoice';

/**
 * Gives wastage the amounts that its goods cost, whatever price was typed; without an `id`, all wastage whose amounts
 * differ. Nobody pays for it, so it has neither discounts nor taxes.
 */
export function priceWastage(db: Database, id = 0): void {
  const home = db.get<{ currency: string }>('SELECT currency FROM business')?.currency;
  // Without a business there is no currency, and so no precision to reckon with.
  if (!home) return;
  const precision = currencyPrecision(home);
  // Turns booked costs into amounts: with a precision of 2, a cost of 12345 is 123.45.
  const unit = 10 ** precision;
  const booked = `(SELECT total(cost) / ${unit} FROM stockMove WHERE sourceId = invoice.id AND warehouseId = ${theBooks})`;
  // The tolerance is a tenth of the smallest unit, 0.001 at a precision of 2, so that mere
  // rounding noise isn't rewritten. With an `id` the amounts aren't compared.
  const found = db.all<{ id: number }>(
    `SELECT id FROM invoice WHERE ${id ? 'id = ?1' : `abs(totalAmount - ${booked}) > ${0.1 / unit}`}
     AND invoiceType = ${InvoiceType.Wastage} AND year IN (SELECT number FROM financialYear)`,
    ...(id ? [id] : []),
  );
  for (const { id: wasted } of found) {
    // Each line finds its moves by its position. Three pieces that cost 10 get an amount of 10 and
    // an unrounded unit price of 3.33…
    db.run(
      `UPDATE "invoice.items" SET (unitPrice, amount, totalAmount, homeAmount) = (
         SELECT total(cost) / ${unit} / "invoice.items".quantity, total(cost) / ${unit}, total(cost) / ${unit}, total(cost) / ${unit}
         FROM stockMove WHERE sourceId = ownerId AND line = position AND warehouseId = ${theBooks}),
         discount = 0, discountFormula = '', discountFormulaFolded = '', tax = 0, homeDiscount = 0, homeTax = 0
       WHERE ownerId = ?`,
      wasted,
    );
    // The total is taken from the moves again, not from the lines, and rounded once.
    db.run(
      `UPDATE invoice SET (amount, totalAmount, homeAmount, homeTotal) = (
         SELECT total, total, total, total FROM (SELECT round(${booked}, ${precision}) AS total)),
         discount = 0, tax = 0, freight = 0, others = '[]', homeDiscount = 0, homeTax = 0, homeOther = 0
       WHERE id = ?`,
      wasted,
    );
  }
}

moveRestated.push(({ db }, { kind, sourceId }) => kind === MoveKind.Wastage && priceWastage(db, sourceId));
// Older files have the prices that were typed.
bookOnce('price wastage at cost', (db) => priceWastage(db));
