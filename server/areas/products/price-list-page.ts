import { randomBytes } from 'node:crypto';
import { Type } from '../../../common/calls/schema';
import { Permission } from '../../../common/permission';
import { businessAction, businessRead } from '../../http/calls';
import { followPriceList } from '../../kinds/former-price-lists';
import { product } from '../../kinds/product';
import { warehouse } from '../../kinds/warehouse';
import { defineRecord, inClosedYear } from '../../records/define-record';
import { fieldFault } from '../../records/faults';
import { day, figure, flag, lines, link, text, type ReadScope, type Row } from '../../records/fields';
import { tappable } from '../../store/public-links';

const right = Permission.Product_Save;

/** Pages on which outsiders see the prices of chosen products. */
export const priceListPage = defineRecord('priceListPage', {
  rights: { view: right, save: right, delete: right },
  notFound: 'Price-List-Page-Not-Found',
  fields: {
    name: text(100, { required: true }),
    title: text(500, { required: true }),
    note: text(2000),
    active: flag(),
    startDate: day({ required: true }),
    endDate: day({ required: true }),
    /** The field that stands as a product's name: "Description", "SalesInfo", or anything else for the name itself. */
    productNameField: text(20),
    showImage: flag(),
    showCode: flag(),
    showProductCode: flag(),
    showCategory: flag(),
    showPrice: flag(),
    showAvailable: flag(),
    showQuantity: flag(),
    showDescription: flag(),
    /** The title of the price list that the page shows; empty for the sales prices. */
    priceList: text(100),
    warehouse: link(warehouse, { loose: true }),
    items: lines({ product: link(product, { loose: true }) }),
    productCount: figure({
      sql: (id) => `(SELECT count(productId) FROM "priceListPage.items" WHERE ownerId = ${id})`,
      values: () => [],
    }),
    /** The page's key is the business's key followed by this, and stays for the page's life. */
    secret: text(50, { own: true }),
  },
  check: (row, scope) => {
    row.secret ||= newSecret();
    if (row.endDate! < row.startDate!) return fieldFault(scope.language, 'Validation-Custom', 'End-Date').text;
    return followPriceList(row, scope);
  },
  calls: { lists: 'whole', except: ['get', 'list', 'activeList', 'save'] },
});

export const newSecret = () => tappable(randomBytes(18).toString('base64url'));

/** The page's address is left out: the client builds it, for it knows where its pages are. */
function answer({ business }: ReadScope, { items, secret, ...page }: Row<typeof priceListPage.fields>) {
  const products = items.flatMap((item) => item.product ?? []);
  return { ...page, products, key: business.key + secret, link: '' };
}

businessRead('priceListPage/list', right, (context) =>
  priceListPage.all(context, null, [{ selector: 'name' }]).map((row) => answer(context, row)),
);
businessRead('priceListPage/get/:id', right, (context) =>
  answer(context, priceListPage.get(context, Number(context.params['id']))),
);
businessAction(
  'priceListPage/save',
  right,
  Type.Object({ products: Type.Array(Type.Object({ id: Type.Integer() })) }),
  (context, body) => {
    const items = [...new Set(body.products.map(({ id }) => id))].map((id) => ({ product: { id } }));
    return answer(context, priceListPage.save(context, { ...body, items }));
  },
  inClosedYear,
);
