import { fill, type Json, reduce } from './model';
import { Product } from './product';
import { Warehouse } from './warehouse';

/** A web page on which outsiders see chosen products, with the details that the business shows of them. */
export class PriceListPage {
  id = 0;
  /** The name in the list of pages; outsiders see the `title`. */
  name = '';
  startDate: Date | null = null;
  endDate: Date | null = null;
  active = false;
  title = '';
  note = '';
  productCount = 0;
  codes: string[] = [];
  /** The field that stands as the product's name: "Name", "Description" or "SalesInfo". */
  productNameField = '';
  showImage = false;
  showCode = false;
  showProductCode = false;
  showCategory = false;
  showPrice = false;
  showAvailable = false;
  showQuantity = false;
  showDescription = false;
  /** The title of the price list; empty for the sales price. */
  priceList = '';
  /** The warehouse whose stock is shown. */
  warehouse: Warehouse | null = null;
  products: Product[] = [];
  key = '';
  /** The page's address; empty where the server leaves it to the client, which knows where its pages are. */
  link = '';

  constructor(json?: Json) {
    fill(this, json, {
      dates: ['startDate', 'endDate'],
      links: { warehouse: Warehouse },
      lists: { products: Product },
    });
    this.products ??= [];
  }

  toIdObject() {
    return reduce(this, { ids: ['warehouse'], lists: ['products'] });
  }
}
