import { Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import type { FinancialYear } from '../models/financial-year';
import { Product, ProductListItem, ProductPrice } from '../models/product';
import { toList, toModel, toPage } from './answers';
import { PagedListApi } from './entity-api';

/** What the stock of a product has cost, layer by layer. */
export interface CogsResult {
  productId: number;
  cogs: { price: number; quantity: number }[];
}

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

  findByBarCode(business: Business, year: FinancialYear, barcode: string): HttpRequest<Product> {
    return this.send(business, year, 'findByBarCode', { barcode }).pipe(toModel(Product));
  }

  /** Fails with status 404 when no product has the value. */
  find(business: Business, year: FinancialYear, field: string, value: unknown): HttpRequest<Product> {
    return this.send(business, year, 'find', { field, value }).pipe(toModel(Product));
  }

  findByCodesOrBarcodes(business: Business, year: FinancialYear, codes: string[], barcodes: string[]) {
    return this.send(business, year, 'findByCodesOrBarcodes', { codes, barcodes }).pipe(toList(Product));
  }

  findBySerialNumber(business: Business, year: FinancialYear, serialNumber: string): HttpRequest<Product> {
    return this.send(business, year, 'findBySerialNumber', { serialNumber }).pipe(toModel(Product));
  }

  changeCategory(business: Business, year: FinancialYear, idList: number[], categoryId: number) {
    return this.send(business, year, 'changeCategory', { idList, categoryId });
  }

  activate(business: Business, year: FinancialYear, idList: number[], active: boolean) {
    return this.send(business, year, 'activate', { idList, active });
  }

  /** New prices in the order of the ids; null for price lists that stay as they are. */
  changePrice(
    business: Business,
    year: FinancialYear,
    idList: number[],
    salesPrices: number[],
    purchaseCosts: number[],
    priceLists: (ProductPrice[] | null)[],
  ) {
    return this.send(business, year, 'changePrice', { idList, salesPrices, purchaseCosts, priceLists });
  }

  /** Moves sales prices, or purchase costs, by a percentage or by an amount; the other one is 0. */
  changePrice2(
    business: Business,
    year: FinancialYear,
    sales: boolean,
    idList: number[],
    percent: number,
    amount: number,
    rounding: number,
  ) {
    return this.send(business, year, 'changePrice', { idList, sales, percent, amount, rounding });
  }

  getUnits(business: Business, year: FinancialYear): HttpRequest<string[]> {
    return this.read(business, year, 'getUnits');
  }

  getPriceList(business: Business, year: FinancialYear, productCode: string): HttpRequest<ProductPrice[]> {
    return this.send(business, year, 'getPriceList', { productCode }).pipe(toList(ProductPrice));
  }

  /** The price list of each product code. */
  getPriceLists(
    business: Business,
    year: FinancialYear,
    codes: string[],
  ): HttpRequest<{ key: string; value: ProductPrice[] }[]> {
    return this.send(business, year, 'getPriceLists', { codes });
  }

  getListWithPriceList(business: Business, year: FinancialYear, idList: number[]): HttpRequest<Product[]> {
    return this.send(business, year, 'getListWithPriceList', { idList }).pipe(toList(Product));
  }

  /** Quantities in the order of the ids. */
  getCogsResult(
    business: Business,
    year: FinancialYear,
    idList: number[],
    quantityList: number[],
  ): HttpRequest<CogsResult[]> {
    return this.send(business, year, 'getCogsResult', { idList, quantityList });
  }

  getAvailableSerialNumbers(business: Business, year: FinancialYear, productId: number): HttpRequest<string[]> {
    return this.send(business, year, 'getAvailableSerialNumbers', { productId });
  }

  getDuplicateCodes(business: Business, year: FinancialYear): HttpRequest<string[]> {
    return this.read(business, year, 'getDuplicateCodes');
  }

  /** Their ids. */
  getWithoutTransactionProducts(business: Business, year: FinancialYear): HttpRequest<number[]> {
    return this.read(business, year, 'getWithoutTransactionProducts');
  }
}
