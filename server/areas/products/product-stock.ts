import { InvoiceType } from '../../../common/enums';
import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { mayUseCosts, seesAllInvoices } from '../../../common/rights';
import { type YearContext, yearQuery } from '../../http/calls';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { product } from '../../kinds/product';
import type { Row } from '../../records/fields';
import type { Goods } from '../../stock/costing';
import { costNow } from '../../stock/layers';
import { knownSpelling, productOfSerial, serialsInStock } from '../../stock/serials';
import { unitsOf } from '../../store/units';

/**
 * What so many pieces of a product would cost if they were sold now, in whole units. To whom bills are closed, the usual
 * price is told in place of theirs.
 */
export function toldCost(
  context: YearContext,
  { id, purchaseCost }: Row<typeof product.fields>,
  quantity: number,
): Goods[] {
  if (seesAllInvoices(context.member, InvoiceType.Bill)) return costNow(context, id, quantity);
  return quantity > 0 ? [{ quantity, value: unitsOf(purchaseCost * quantity, context.business.currency) }] : [];
}

/** What the given quantities of some products would cost if they were sold now, by the layers of their stock. */
yearQuery('product/getCogsResult', null, (context, { idList: ids, quantityList }) => {
  const { business, member } = context;
  if (!mayUseCosts(member)) throw notAllowed();
  refuse(ids.length !== quantityList.length && 'Invalid-Data');
  const products = product.rows(context, ids);
  const unit = 10 ** currencyPrecision(business.currency);
  return ids.map((productId, place) => {
    const row = products.get(productId);
    if (!row) throw notFound(product.description.notFound);
    const cogs = toldCost(context, row, quantityList[place]).map(({ quantity, value }) => ({
      quantity: round(quantity, 4),
      price: value / quantity / unit,
    }));
    return { productId, cogs };
  });
});

yearQuery('product/getAvailableSerialNumbers', null, ({ db, year }, { productId }) =>
  serialsInStock(db, year.number, productId).map(({ serial }) => serial),
);

yearQuery('product/findBySerialNumber', null, (context, { serialNumber }) => {
  const serial = serialNumber.trim();
  const productId = productOfSerial(context.db, context.year.number, serial);
  if (!productId) throw notFound('No-Product-With-Serial-Number');
  return { ...product.get(context, productId), serialNumber: knownSpelling(context.db, { productId, serial }) };
});
