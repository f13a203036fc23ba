import { inject, Injectable } from '@angular/core';
import type { LoadOptions, Page } from '@common/filter';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import type { Business } from '../models/business';
import { CurrencyConversionTable } from '../models/currency-conversion-table';
import type { FinancialYear } from '../models/financial-year';
import { PrintSetting } from '../models/print-setting';
import {
  DefaultAccountsSetting,
  InvoiceSetting,
  TaxpayerInfo,
  type ProductSetting,
  type TaxCollectSetting,
  type WarehouseSetting,
} from '../models/settings';
import { SmsSetting } from '../models/sms-setting';
import { tap } from 'rxjs';
import { toModel } from './answers';
import { BusinessService } from './business.service';

/** A note that invoices offer again. */
export interface RepeatedNote {
  title: string;
  value: string;
}

/** With both of them a program of somebody else's reaches the business. */
export interface ApiKeys {
  apiKey: string;
  loginToken: string;
}

/** A province, city or office of the tax office. */
export interface TaxPlace {
  id: number;
  name: string;
}

/** The settings of a business. They are the same in all its years, so the calls name the business alone. */
@Injectable({ providedIn: 'root' })
export class SettingService {
  private readonly http = inject(HttpService);

  setCurrencyTable(business: Business, table: CurrencyConversionTable) {
    return this.save(business, 'setCurrencyTable', table);
  }

  getCurrencyTable(business: Business): HttpRequest<CurrencyConversionTable> {
    return this.read(business, 'getCurrencyTable').pipe(toModel(CurrencyConversionTable));
  }

  /** Settings kept as texts under keys of the client's own; lists are written as JSON. */
  setSettings(business: Business, keys: string[], values: string[]) {
    return this.send(business, 'setSettings', { keys, values });
  }

  /** An entry for each key, in their order. */
  getSettings(business: Business, keys: string[]): HttpRequest<{ value: string }[]> {
    return this.send(business, 'getSettings', { keys });
  }

  updateInvoiceSetting(business: Business, setting: InvoiceSetting) {
    return this.save(business, 'updateInvoiceSetting', setting, setting.toIdObject());
  }

  getInvoiceSetting(business: Business, _year: FinancialYear): HttpRequest<InvoiceSetting> {
    return this.read(business, 'getInvoiceSetting').pipe(toModel(InvoiceSetting));
  }

  updateWarehouseSetting(business: Business, setting: WarehouseSetting) {
    return this.save(business, 'updateWarehouseSetting', setting);
  }

  getWarehouseSetting(business: Business): HttpRequest<WarehouseSetting> {
    return this.read(business, 'getWarehouseSetting');
  }

  updateProductSetting(business: Business, setting: ProductSetting) {
    return this.save(business, 'updateProductSetting', setting);
  }

  getProductSetting(business: Business): HttpRequest<ProductSetting> {
    return this.read(business, 'getProductSetting');
  }

  updateBarcodeTemplates(business: Business, templates: string[]) {
    return this.send(business, 'updateBarcodeTemplates', templates);
  }

  getStocktakingSetting(
    business: Business,
    _year: FinancialYear,
  ): HttpRequest<{ hasSpecialCharactersInBarcodes: boolean }> {
    return this.read(business, 'getStocktakingSetting');
  }

  getInvoiceRepeatedNoteList(business: Business): HttpRequest<RepeatedNote[]> {
    return this.read(business, 'getInvoiceRepeatedNoteList');
  }

  setInvoiceRepeatedNoteList(business: Business, notes: RepeatedNote[]) {
    return this.send(business, 'setInvoiceRepeatedNoteList', notes);
  }

  updateAccountSettings(business: Business, setting: DefaultAccountsSetting) {
    return this.save(business, 'updateAccountSettings', setting, setting.toObjectId());
  }

  getAccountSettings(business: Business): HttpRequest<DefaultAccountsSetting> {
    return this.read(business, 'getAccountSettings').pipe(toModel(DefaultAccountsSetting));
  }

  /** What the accounts are until the business chooses others. */
  getDefaultAccountSettings(business: Business): HttpRequest<DefaultAccountsSetting> {
    return this.read(business, 'getDefaultAccountSettings').pipe(toModel(DefaultAccountsSetting));
  }

  updatePrintSetting(business: Business, setting: PrintSetting) {
    return this.save(business, 'updatePrintSetting', setting);
  }

  getPrintSetting(business: Business): HttpRequest<PrintSetting> {
    return this.read(business, 'getPrintSetting').pipe(toModel(PrintSetting));
  }

  getSmsSetting2(business: Business): HttpRequest<SmsSetting> {
    return this.read(business, 'getSmsSetting2').pipe(toModel(SmsSetting));
  }

  updateSmsSetting2(business: Business, setting: SmsSetting) {
    return this.save(business, 'updateSmsSetting2', setting);
  }

  saveSmsTemplates(business: Business, setting: SmsSetting) {
    return this.save(business, 'saveSmsTemplates', setting, setting.templates);
  }

  getApiKey(business: Business): HttpRequest<ApiKeys> {
    return this.read(business, 'getApiKey');
  }

  resetApiKey(business: Business): HttpRequest<ApiKeys> {
    return this.read(business, 'resetApiKey');
  }

  getTaxCollectSetting(business: Business): HttpRequest<TaxCollectSetting> {
    return this.read(business, 'getTaxCollectSetting');
  }

  updateTaxCollectSetting(business: Business, setting: TaxCollectSetting) {
    return this.save(business, 'updateTaxCollectSetting', setting);
  }

  getTaxDetail(business: Business): HttpRequest<TaxpayerInfo> {
    return this.read(business, 'getTaxDetail').pipe(toModel(TaxpayerInfo));
  }

  getTaxProvinces(business: Business, options: LoadOptions): Promise<Page<TaxPlace>> {
    return this.send(business, 'getTaxProvinces', options).toPromise();
  }

  getTaxCities(business: Business, options: LoadOptions): Promise<Page<TaxPlace>> {
    return this.send(business, 'getTaxCities', options).toPromise();
  }

  /** The cities of one province. */
  getTaxCities2(business: Business, provinceCode: number, loadOptions: LoadOptions): Promise<Page<TaxPlace>> {
    return this.send(business, 'getTaxCities2', { provinceCode, loadOptions }).toPromise();
  }

  getTaxOffices(business: Business, options: LoadOptions): Promise<Page<TaxPlace>> {
    return this.send(business, 'getTaxOffices', options).toPromise();
  }

  getTaxProvince(business: Business, code: number): Promise<TaxPlace> {
    return this.read(business, `getTaxProvince/${code}`).toPromise();
  }

  getTaxCity(business: Business, code: number): Promise<TaxPlace> {
    return this.read(business, `getTaxCity/${code}`).toPromise();
  }

  getTaxOffice(business: Business, code: number): Promise<TaxPlace> {
    return this.read(business, `getTaxOffice/${code}`).toPromise();
  }

  /** The server's mark of their state is that of what was saved now, so that the next save is not taken for an old one. */
  private save(business: Business, path: string, setting: object, body: object = setting): HttpRequest<any> {
    return this.send(business, path, body).pipe(
      tap((saved) => Object.assign(setting, { stateMark: saved?.stateMark })),
    );
  }

  private read(business: Business, path: string): HttpRequest<any> {
    return this.http.get(`setting/${path}`, BusinessService.getHeader(business));
  }

  private send(business: Business, path: string, body: unknown): HttpRequest<any> {
    return this.http.post2(`setting/${path}`, body, BusinessService.getHeader(business));
  }
}
