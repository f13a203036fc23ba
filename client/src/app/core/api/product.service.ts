/*
 * Looks up, lists and reprices products for a business and year, and turns most answers into
 * Product models. Calls by method name go through the inherited `page` and `send`, while the
 * fields made with `this.call` spell out their whole path. A scan takes a longer way: `askByKeys`
 * runs a private single-key call, and for a barcode the product found is then checked for others
 * that share it. Failures of a barcode scan are shown as warnings, and those of `findByCode` are
 * left to the caller.
 */
import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';
import { tap, throwError } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { askByKeys } from '../scanned-keys';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Product, ProductListItem, ProductPrice } from '../models/product';
import { toList, toModel, toPage } from './answers';
import { PagedListApi } from './entity-api';

@Injectable({ providedIn: 'root' })
export class ProductService extends PagedListApi<Product> {
  protected readonly area = 'product/';
  protected readonly model = Product;

  activeListWithPriceList(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<Product>> {
    return this.page(business, year, 'activeListWithPriceList', options, Product);
  }

  listWithBarcodeAndPriceList(
    business: Business,
    year: FinancialYear,
    options: LoadOptions,
  ): HttpRequest<Page<ProductListItem>> {
    return this.send(business, year, 'listWithBarcodeAndPriceList', options).pipe(toPage(ProductListItem));
  }

  /**
   * These two ask for one key each. The public methods below wrap them, and take their parameter
   * types from them, so a change to the described call reaches those signatures too.
   */
  private readonly scanned = this.call('product/findByBarCode', toModel(Product));
  private readonly scannedSerial = this.call('product/findBySerialNumber', toModel(Product));
  readonly findByCodesOrBarcodes = this.call('product/findByCodesOrBarcodes', toList(Product));
  /** Sets new prices, or moves prices by a percentage or an amount. */
  readonly changePrice = this.call('product/changePrice');
  /**
   * The same function under a second name, so both post to the same path. It has to stay below
   * `changePrice`, as field initialisers run from top to bottom.
   */
  readonly changePrice2 = this.changePrice;
  readonly getPriceList = this.call('product/getPriceList', toList(ProductPrice));
  /** The price list of each product code. */
  readonly getPriceLists = this.call('product/getPriceLists');
  readonly getListWithPriceList = this.call('product/getListWithPriceList', toList(Product));
  readonly getCogsResult = this.call('product/getCogsResult');
  readonly getAvailableSerialNumbers = this.call('product/getAvailableSerialNumbers');

  findByBarCode(...[business, year, { barcode }]: Parameters<typeof this.scanned>): HttpRequest<Product> {
    // The request carries the code that `askByKeys` hands over, not `barcode` itself, and only
    // that one field of what was asked is used.
    const found = askByKeys(barcode, (code) => this.scanned(business, year, { barcode: code }));
    // Errors go when the invoice is saved, which doesn't mend a scan without a product.
    const warn = (failure: unknown) => this.http.defaultErrorHandler(failure, notifyWarning);
    // `tap` runs on a found product alone, so a failed scan gives the failure warning and never
    // the one about other products. The product itself passes through unchanged.
    return found.toldBy(warn).pipe(tap(warnOfOthers));
  }

  findBySerialNumber(...[business, year, asked]: Parameters<typeof this.scannedSerial>): HttpRequest<Product> {
    return askByKeys(asked.serialNumber, (serialNumber) => this.scannedSerial(business, year, { serialNumber }));
  }

  /** Finds the product of a code that a barcode seems to carry. A failure isn't told, as the barcode may be a plain one. */
  override findByCode(business: Business, year: FinancialYear, code: string): HttpRequest<Product> {
    // Throws the same failure again, so a subscriber still gets it as an error and has to deal
    // with it.
    return super.findByCode(business, year, code).toldBy((failure) => throwError(() => failure));
  }

  readonly find = this.call('product/find', toModel(Product));
  readonly changeCategory = this.call('product/changeCategory');
  readonly activate = this.call('product/activate');
  readonly getUnits = this.call.get('product/getUnits');
  readonly getDuplicateCodes = this.call.get('product/getDuplicateCodes');
  readonly getWithoutTransactionProducts = this.call.get('product/getWithoutTransactionProducts');
}

/** Says which other products a scan may mean. */
function warnOfOthers({ name, sameBarcode }: Product): void {
  if (!sameBarcode) return;
  const others = translator().listed(sameBarcode);
  notifyWarning(madeText(translator().translate('Barcode-Of-Several', name, others)), 8000);
}
