import { ProductType } from '../../common/enums';
import { Permission } from '../../common/permission';
import { attachable } from '../records/attachable';
import { defineRecord } from '../records/define-record';
import { choice, code, flag, link, list, number, picture, text, type FieldOptions } from '../records/fields';
import { category } from './category';
import { stockQuantity, trackingFault } from './tracking';

const percent = () => number(0, { range: [0, 100] });
const atLeast0 = (more: FieldOptions = {}) => number(0, { range: [0, 1e15], ...more });

/** Products and services. */
export const product = defineRecord('product', {
  rights: { view: null, save: Permission.Product_Save, delete: Permission.Product_Delete },
  notFound: 'Product-Not-Found',
  fields: {
    productType: choice(ProductType, ProductType.Product, { fixed: true }),
    code: code(6),
    name: text(200, { required: true, label: 'Product-Name' }),
    productCode: text(100),
    /** One or more, joined by ";". */
    barcode: text(1000),
    category: link(category, { required: true }),
    active: flag(true),
    description: text(1000, { label: 'Note' }),
    mainUnit: text(30),
    subUnit: text(30),
    /** How many sub units make a main unit. */
    conversionFactor: number(1, { range: [0.0001, 1e9] }),
    salesPrice: atLeast0({ moving: true }),
    salesInfo: text(1000),
    purchaseCost: atLeast0({ moving: true }),
    purchaseInfo: text(1000),
    priceList: list({ title: text(100), price: atLeast0({ label: 'Sales-Price' }), currency: text(3) }, 100),
    // Those of the latest invoices.
    lastSalesPrice: number(0, { own: true }),
    lastPurchaseCost: number(0, { own: true }),
    trackQuantity: flag(true),
    reorderPoint: atLeast0(),
    minimumOrder: atLeast0(),
    leadTime: atLeast0(),
    salesTaxable: flag(true),
    salesTax: percent(),
    purchaseTaxable: flag(true),
    purchaseTax: percent(),
    taxType: number(12, { range: [1, 12] }),
    taxId: text(50),
    taxUnit: text(50),
    imageKey: picture(),
    quantity: stockQuantity,
  },
  indexes: [
    ['imageKey'],
    ['code', 'name', 'productCode', 'barcode', 'productType', 'active', 'category'],
    ['name', 'code', 'productCode', 'barcode', 'productType', 'active', 'category'],
  ],
  // A product stands among the products, a service among the services.
  check: (row, { db }, old) =>
    (row.category!.type as number) === row.productType ? trackingFault(db, row, old) : 'Category-Not-Found',
  calls: { lists: 'paged' },
});
attachable(product, { type: 'Product', noteKey: 'product-', by: 'code' });
