import { CategoryType, ProductType } from '../../common/enums';
import { product } from '../areas/products/product';
import type { Demo } from './demo';
import { products } from './words';

export function addProducts(demo: Demo): void {
  const root = demo.rootCategory(CategoryType.Product);
  const groups = ['ابزار برقی', 'ابزار دستی', 'مصرفی و یراق'].map((name) =>
    demo.category(name, CategoryType.Product, root),
  );
  demo.cast.products = products.map(([name, mainUnit, thousands], place) => {
    const cost = thousands * 1000;
    const price = Math.round((cost * 1.32) / 10_000) * 10_000;
    const id = demo.add(product, {
      code: String(place + 1).padStart(6, '0'),
      name,
      productType: ProductType.Product,
      category: groups[place < 12 ? 0 : place < 24 ? 1 : 2] as never,
      mainUnit,
      purchaseCost: cost,
      salesPrice: price,
      barcode: `6260000${String(place + 1).padStart(5, '0')}`,
      active: true,
    });
    return { id, name, cost, price };
  });
}
