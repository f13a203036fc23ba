/*
 * Adds the demo's goods and services with their categories, prices and codes, then the price lists
 * and a price list page for colleagues. The goods go into demo.cast.products in the order of the
 * word list, and other demo steps rely on that order to pick a category by position. One counter
 * runs through goods, services and extra models, so their codes form a single sequence.
 */
import { CategoryType, ProductType } from '../../common/enums';
import { newSecret, priceListPage } from '../areas/products/price-list-page';
import { product } from '../kinds/product';
import { productSetting } from '../kinds/settings';
import type { Row } from '../records/fields';
import type { Demo } from './demo';
import { products } from './words';

/** Each with its part of the sales price. */
const priceLists = [
  ['قیمت همکار', 0.92],
  ['قیمت عمده', 0.88],
] as const;
const services = [
  ['تعمیر ابزار برقی', 'ساعت', 4_500_000],
  ['تیز کردن مته و تیغه', 'عدد', 350_000],
] as const;

const rounded = (price: number) => Math.round(price / 10_000) * 10_000;

export function addProducts(demo: Demo): void {
  const { books } = demo;
  const { currency, taxRate } = books.business;
  const root = demo.rootCategory(CategoryType.Product);
  const groups = ['ابزار برقی', 'ابزار دستی', 'مصرفی و یراق'].map((name) =>
    demo.category(name, CategoryType.Product, root),
  );
  let count = 0;
  // The fields in more come last and replace the defaults, which is how a service sets its own
  // type and category.
  const add = (name: string, mainUnit: string, salesPrice: number, more: Partial<Row<typeof product.fields>>) =>
    demo.add(product, {
      code: String(++count).padStart(6, '0'),
      name,
      salesInfo: name,
      purchaseInfo: name,
      mainUnit,
      salesPrice,
      salesTax: taxRate,
      purchaseTax: taxRate,
      priceList: priceLists.map(([title, part]) => ({ title, price: rounded(salesPrice * part), currency })),
      ...more,
    });
  const addGoods = (place: number, model = '') => {
    const [name, mainUnit, thousands] = products[place];
    const cost = thousands * 1000;
    // A cost of 100,000 becomes 132,000 and is rounded to 130,000. The lists start from that
    // rounded price: 119,600 gives 120,000 and 114,400 gives 110,000.
    const price = rounded(cost * 1.32);
    // These fields are worked out before add raises the counter, so count + 1 in the barcode is
    // the number that the code is about to get.
    const id = add(name + model, mainUnit, price, {
      category: groups[place < 12 ? 0 : place < 24 ? 1 : 2] as never,
      purchaseCost: cost,
      barcode: `6260000${String(count + 1).padStart(5, '0')}`,
      ...(mainUnit === 'بسته' && { subUnit: 'عدد', conversionFactor: 100 }),
    });
    return { id, name, cost, price };
  };

  demo.cast.products = products.map((_, place) => addGoods(place));
  const category = demo.rootCategory(CategoryType.Service) as never;
  for (const [name, unit, price] of services) {
    add(name, unit, price, { productType: ProductType.Service, category, trackQuantity: false });
  }
  // Extra models go round the word list again under a numbered name. They are left out of the
  // cast, as are the services.
  for (let more = 0; more < (demo.size.moreProducts ?? 0); more++) addGoods(more % products.length, ` مدل ${more + 1}`);

  productSetting.update(books, {
    priceList: priceLists.map(([title]) => ({ title, currency })),
    barcodeTemplates: ['2CCCCCCUQQQqq'],
  });
  // The page refers to its price list by title, so that title must match the one stored with the
  // products. The first twelve products are those of the first category.
  demo.add(priceListPage, {
    name: 'همکاران',
    title: 'فهرست قیمت ابزار برقی برای همکاران',
    startDate: books.year.startDate,
    endDate: books.year.endDate,
    active: true,
    priceList: priceLists[0][0],
    showImage: true,
    showCode: true,
    showPrice: true,
    showAvailable: true,
    secret: newSecret(),
    items: demo.cast.products.slice(0, 12).map(({ id }) => ({ id: 0, product: { id } as never })),
  });
}
