import { currencyPrecision } from '../../../common/localization/currency-precision';
import { round } from '../../../common/money';
import { mayUseCosts } from '../../../common/rights';
import { yearQuery } from '../../http/calls';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { product } from '../../kinds/product';
import { costNow } from '../../stock/layers';
import { knownSpelling, productOfSerial, serialsInStock } from '../../stock/serials';

/** What the given quantities of some products would cost if they were sold now, by the layers of their stock. */
yearQuery('product/getCogsResult', null, (context, { idList: ids, quantityList }) => {
  const { business, member } = context;
  if (!mayUseCosts(member)) throw notAllowed();
  refuse(ids.length !== quantityList.length && 'Invalid-Data');
  const products = product.rows(context, ids);
  const unit = 10 ** currencyPrecision(business.currency);
  return ids.map((productId, place) => {
    if (!products.has(productId)) throw notFound(product.description.notFound);
    const cogs = costNow(context, productId, quantityList[place]).map(({ quantity, value }) => ({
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
