/*
 * Answers a published price list to anybody who has its key. The key leads to a business and to a
 * page that is active today. The page's products are joined with their stock and prices, and its
 * switches decide which of these figures are filled in and which stay blank.
 */
import { round } from '../../../common/money';
import { toDay } from '../../../common/wire-date';
import { openRead } from '../../http/calls';
import { category } from '../../kinds/category';
import { isTracked } from '../../kinds/tracking';
import { keyLength } from '../../store/businesses';
import { clock } from '../../store/clock';
import { priceListPage } from '../products/price-list-page';
import { pricesIn } from '../products/price-list-titles';
import { booksOf, invalidKey, shown } from './outsider';

openRead('public/priceList/:key', null, (context) => {
  // The first keyLength characters name the business, and the rest is the secret of the page
  // within its book.
  const { key } = context.params;
  const books = booksOf(context, key.slice(0, keyLength));
  // Both the first and the last day count. Dates are cut to the day because they are compared as
  // text: a start with a time behind it sorts after the bare day, and the list would be missing on
  // its first day.
  const found = books.db.get<{ id: number }>(
    'SELECT id FROM priceListPage WHERE secret = ?1 AND active AND ?2 BETWEEN substr(startDate, 1, 10) AND substr(endDate, 1, 10)',
    key.slice(keyLength),
    toDay(clock.now()),
  );
  if (!found) throw invalidKey();
  const page = priceListPage.get(books, found.id);
  // Drops items whose product is gone or no longer active, so the steps below can rely on a
  // product.
  const listed = page.items.flatMap(({ product }) => (product?.active ? [product] : []));
  const sums = 'SELECT productId, quantity FROM stockSum WHERE year = ? AND warehouseId = ?';
  // A page without a warehouse reads the sums kept under warehouse 0. A product without a row
  // counts as 0 further down.
  const rows = books.db.all<{ productId: number; quantity: number }>(sums, books.year.number, page.warehouse?.id ?? 0);
  const stock = new Map(rows.map(({ productId, quantity }) => [productId, round(quantity, 4)]));

  const findListed = pricesIn(books, page.priceList);
  const products = listed.map((product) => {
    const quantity = stock.get(product.id) ?? 0;
    const tracked = isTracked(product);
    const offer = page.priceList ? findListed(product) : { price: product.salesPrice, currency: '' };
    // Any other setting than these two finds nothing here, and the product's own name is used, as
    // it is when the chosen text is empty.
    const other = { Description: product.description, SalesInfo: product.salesInfo }[page.productNameField];
    // Switched-off fields are blanked, not left out, so each product has the same shape. With
    // quantities shown, a tracked product with a stock of -3 is told as 0 and not available, while
    // an untracked one is available with -1.
    return {
      name: (typeof other === 'string' && other) || product.name,
      code: page.showCode ? product.code : '',
      productCode: page.showProductCode ? product.productCode : '',
      category: (page.showCategory && product.category?.path) || '',
      available: (page.showAvailable || page.showQuantity) && (!tracked || quantity > 0),
      // A product whose stock isn't kept has -1, for 0 would say that there is none.
      quantity: !page.showQuantity ? 0 : tracked ? Math.max(quantity, 0) : -1,
      unit: page.showQuantity ? product.mainUnit : '',
      price: (page.showPrice && offer?.price) || 0,
      currency: (page.showPrice && offer?.currency) || '',
      description: page.showDescription ? product.description : '',
      imageKey: page.showImage ? product.imageKey : '',
    };
  });
  // The categories of the listed products, and those above them.
  const paths = [...new Set(products.map((product) => `${product.category} : `))];
  // The separator at the end of both texts makes whole names match: a product in "A : Bc" brings
  // in "A" and "A : Bc", but not "A : B".
  const used = category
    .all(books, null, [{ selector: 'id' }])
    .filter(({ path }) => paths.some((one) => one.startsWith(`${path} : `)));
  return {
    business: shown(books.business, 'key', 'currency'),
    page: {
      ...shown(page, 'title', 'note', 'showImage', 'showCode', 'showProductCode', 'showCategory', 'showDescription'),
      ...shown(page, 'showPrice', 'showAvailable', 'showQuantity'),
      products,
      categories: page.showCategory ? used.map((one) => shown(one, 'id', 'name', 'parentId', 'path')) : null,
    },
  };
});
