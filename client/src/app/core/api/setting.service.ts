/*
 * Reads and changes the settings of a business. Plain reads are fields made with `this.call.get`,
 * some of them turning the answer into a model. Whole settings are written through `save`, which
 * puts the server's new mark on the caller's own object, so that object should be kept for the
 * next save. Shared lists are written through `changing`, which takes a function from the old list
 * to the new one and runs the changes in a queue. The tax lookups answer promises instead of
 * requests.
 */
import { Injectable } from '@angular/core';
import type { PathOf } from '@common/calls/described';
import type { TaxPlace } from '@common/calls/tax-office';
import type { LoadOptions, Page } from '@common/filter';
import { from, lastValueFrom, map, type Observable, tap } from 'rxjs';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { CurrencyConversionTable } from '../models/currency-conversion-table';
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
import { as, toModel } from './answers';
import { businessCaller } from './caller';

/**
 * The key under which the list of descriptions is both read and written; with another value, lists
 * stored before would no longer be found.
 */
const descriptions = 'Repetitive-Description';

/**
 * Lets `save` take only described POST paths that begin with one of these verbs, so a path such as
 * `setting/getSettings` doesn't compile.
 */
type Update = PathOf<'POST'> & `setting/${'set' | 'update' | 'save'}${string}`;

/** The settings of a business. They are the same in all its years, so the calls name the business alone. */
@Injectable({ providedIn: 'root' })
export class SettingService {
  /**
   * Has to stay the first field, as the initialisers below already use it.
   */
  private readonly call = businessCaller();

  readonly getCurrencyTable = this.call.get('setting/getCurrencyTable', toModel(CurrencyConversionTable));
  readonly setCurrencyTable = this.save<CurrencyConversionTable>('setting/setCurrencyTable');
  readonly getInvoiceSetting = this.call.get('setting/getInvoiceSetting', toModel(InvoiceSetting));
  readonly updateInvoiceSetting = this.save<InvoiceSetting>('setting/updateInvoiceSetting', (setting) =>
    setting.toIdObject(),
  );
  readonly getWarehouseSetting = this.call.get('setting/getWarehouseSetting', as<WarehouseSetting>());
  readonly updateWarehouseSetting = this.save<WarehouseSetting>('setting/updateWarehouseSetting');
  readonly getProductSetting = this.call.get('setting/getProductSetting', as<ProductSetting>());
  /**
   * `asksFirst` comes after the spread, so it is sent as true whatever the setting holds. It goes
   * into a copy; the caller's object gets only the new mark.
   */
  readonly updateProductSetting = this.save<ProductSetting>('setting/updateProductSetting', (setting) => ({
    ...setting,
    asksFirst: true,
  }));
  /**
   * Reads the templates out of the whole product setting but writes the list alone, so the other
   * product settings aren't sent back.
   */
  readonly changeBarcodeTemplates = this.changing(
    (business) => this.getProductSetting(business).pipe(map(({ barcodeTemplates }) => barcodeTemplates)),
    this.call('setting/updateBarcodeTemplates'),
  );
  readonly getStocktakingSetting = this.call.get('setting/getStocktakingSetting');
  readonly getInvoiceRepeatedNoteList = this.call.get('setting/getInvoiceRepeatedNoteList');
  /**
   * The read function is handed over as a value here, so its field must be declared above this
   * one.
   */
  readonly changeInvoiceRepeatedNotes = this.changing(
    this.getInvoiceRepeatedNoteList,
    this.call('setting/setInvoiceRepeatedNoteList'),
  );
  readonly getAccountSettings = this.call.get('setting/getAccountSettings', toModel(DefaultAccountsSetting));
  readonly updateAccountSettings = this.save<DefaultAccountsSetting>('setting/updateAccountSettings', (setting) =>
    setting.toObjectId(),
  );
  readonly getDefaultAccountSettings = this.call.get(
    'setting/getDefaultAccountSettings',
    toModel(DefaultAccountsSetting),
  );
  readonly getPrintSetting = this.call.get('setting/getPrintSetting', toModel(PrintSetting));
  readonly updatePrintSetting = this.save<PrintSetting>('setting/updatePrintSetting');
  readonly getSmsSetting2 = this.call.get('setting/getSmsSetting2', toModel(SmsSetting));
  readonly updateSmsSetting2 = this.save<SmsSetting>('setting/updateSmsSetting2');
  readonly changeSmsTemplates = this.changing(
    (business) => this.getSmsSetting2(business).pipe(map(({ templates }) => templates)),
    this.call('setting/saveSmsTemplates'),
  );
  readonly getTaxCollectSetting = this.call.get('setting/getTaxCollectSetting', as<TaxCollectSetting>());
  readonly updateTaxCollectSetting = this.save<TaxCollectSetting>('setting/updateTaxCollectSetting');
  readonly getSettings = this.call('setting/getSettings');
  readonly setSettings = this.call('setting/setSettings');
  /** The descriptions that a business writes again and again. */
  readonly getDescriptions = (business: Business): HttpRequest<string[]> =>
    this.getSettings(business, { keys: [descriptions] }).pipe(
      map(([setting]): string[] => JSON.parse(setting?.value || '[]')),
    );
  /**
   * `keys` and `values` belong together by position, and the list is stored as one JSON text,
   * which `getDescriptions` parses again.
   */
  readonly changeDescriptions = this.changing(this.getDescriptions, (business, list: string[]) =>
    this.setSettings(business, { keys: [descriptions], values: [JSON.stringify(list)] }),
  );
  readonly getApiKey = this.call.get('setting/getApiKey');
  readonly resetApiKey = this.call.get('setting/resetApiKey');

  readonly getTaxDetail = this.call.get('setting/getTaxDetail', toModel(TaxpayerInfo));
  readonly getTaxProvinces = this.places('setting/getTaxProvinces');
  readonly getTaxProvince = this.place('setting/getTaxProvince/:id');
  readonly getTaxCities = this.places('setting/getTaxCities');
  readonly getTaxCity = this.place('setting/getTaxCity/:id');
  readonly getTaxOffices = this.places('setting/getTaxOffices');
  readonly getTaxOffice = this.place('setting/getTaxOffice/:id');

  /** The cities of one province. */
  getTaxCities2(business: Business, provinceCode: number, loadOptions: LoadOptions): Promise<Page<TaxPlace>> {
    return this.call('setting/getTaxCities2')(business, { provinceCode, loadOptions }).toPromise();
  }

  /**
   * Saves settings and gives them the server's mark of what was saved now, so that the next save is not taken for an
   * old one.
   */
  private save<S extends object>(path: Update, bodyOf: (setting: S) => object = (setting) => setting) {
    // The mark is set only once the request succeeds; after a failure the setting keeps its old
    // one. An answer without a mark sets it to undefined.
    return (business: Business, setting: S) =>
      this.call(path)(business, bodyOf(setting) as any).pipe(
        tap((saved: any) => Object.assign(setting, { stateMark: saved?.stateMark })),
      );
  }

  /**
   * Changes a list that everybody has and that is stored whole: each change begins with what the server has now, one
   * after the other. Answers the list as it is then.
   */
  private changing<T>(
    read: (business: Business) => HttpRequest<T[]>,
    write: (business: Business, list: T[]) => HttpRequest<unknown>,
  ) {
    // The end of the queue. Each call of `changing` makes its own, so changes to different lists
    // don't wait for each other, but those to one list do, even across businesses.
    let last: Promise<unknown> = Promise.resolve();
    return (business: Business, change: (list: T[]) => T[]): Observable<T[]> => {
      // Reading waits for the change before it. If the server has [a] and two calls add b and c at
      // once, the second reads [a, b] and writes [a, b, c]; had both read [a], the later write
      // would drop b.
      const changed = last.then(async () => {
        const list = change(await lastValueFrom(read(business)));
        // `lastValueFrom` rejects when a request completes without a value; the default lets such
        // a write count as done. The read has no default, so it must give a list.
        await lastValueFrom(write(business, list), { defaultValue: null });
        return list;
      });
      // A failure is swallowed for the queue alone, so the next change still runs. The caller gets
      // it through `changed`.
      last = changed.catch(() => {});
      // The work is queued when the function is called, not on subscribing. Unsubscribing doesn't
      // stop it, and a second subscriber gets the same list without another write.
      return from(changed);
    };
  }

  private places(path: `setting/getTax${'Provinces' | 'Cities' | 'Offices'}`) {
    return (business: Business, options: LoadOptions) => this.call(path)(business, options).toPromise();
  }

  private place(path: `setting/getTax${'Province' | 'City' | 'Office'}/:id`) {
    return (business: Business, id: number) => this.call.get(path)(business, { id }).toPromise();
  }
}
