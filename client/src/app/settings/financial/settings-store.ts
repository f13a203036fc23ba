/*
 * Loads the settings of the open business and year, lends them to the tabs for editing, and saves
 * them part by part. A tab changes the store's objects in place, and the inherited tracker
 * compares them with snapshots to tell what is unsaved. Saves go through run(), and the answer
 * then brings the session's objects up to date where needed and ends in saved(), which renews the
 * snapshots. load() must have answered before the settings fields are read. A change of the basis
 * also makes the page open afresh, once nothing unsaved is left.
 */
import { Injectable, inject } from '@angular/core';
import { NavigationEnd, Router } from '@angular/router';
import { type Observable, concat, filter, first, forkJoin, of, tap, toArray } from 'rxjs';
import { openAfresh } from '@app/frame/open-afresh';
import { BusinessService } from '@core/api/business.service';
import { FinancialYearService } from '@core/api/financial-year.service';
import { SettingService } from '@core/api/setting.service';
import { CurrentBusiness } from '@core/current-business';
import { DateHelper } from '@core/date-helper';
import type { HttpRequest } from '@core/http-request';
import type {
  DefaultAccountsSetting,
  InvoiceSetting,
  ProductSetting,
  TaxCollectSetting,
  WarehouseSetting,
} from '@core/models/settings';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { notifySuccess } from '@kit/layers/notify';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';

/** Holds the settings that the tabs edit: copies, of which the session learns only what the server has taken. */
@Injectable()
export class SettingsStore extends UnsavedChangesTracker {
  private readonly session = inject(SessionService);
  private readonly router = inject(Router);
  private readonly uiHelperService = inject(UiHelperService);
  private readonly businessService = inject(BusinessService);
  private readonly current = inject(CurrentBusiness);
  private readonly yearService = inject(FinancialYearService);
  private readonly settingService = inject(SettingService);

  /**
   * The assertions require that a business and a year are already open in the session when this
   * store is created. Both objects are shared with the session and changed in place after a save,
   * never replaced here.
   */
  readonly businessUser = this.session.getCurrentBusinessUser().value!;
  readonly year = this.session.getCurrentFinancialYear().value!;
  readonly business = this.businessUser.business;
  initializing = true;
  failed = false;
  loading = false;
  /**
   * Whether the app must be opened afresh, as menus and formats follow the basis. That waits until no tab has changes
   * to lose.
   */
  private refreshDue = false;

  /**
   * An editable copy, so that typing doesn't touch business and year before the server has agreed.
   * It needs both fields above to be set.
   */
  basis = this.readBasis();
  /**
   * Comes with current.renew(), goes out as stateMark with the next save, and is replaced by the
   * one in the answer.
   */
  private basisMark?: string;
  /** Whether the last save was to change the tax of products, and nothing was heard of it. */
  private taxesProducts = false;
  yearData = this.readYear();
  /**
   * This and the five settings below are undefined until load() has succeeded, which initializing
   * tells.
   */
  documents!: { min: Date | null; max: Date | null };
  invoiceSetting!: InvoiceSetting;
  accountSetting!: DefaultAccountsSetting;
  warehouseSetting!: WarehouseSetting;
  productSetting!: ProductSetting;
  taxCollectSetting!: TaxCollectSetting;

  load(): void {
    const { business, year, settingService } = this;
    this.failed = false;
    const settings = {
      documents: this.yearService.getDocumentsDateRange(business, year),
      invoiceSetting: settingService.getInvoiceSetting(business),
      accountSetting: settingService.getAccountSettings(business),
      warehouseSetting: settingService.getWarehouseSetting(business),
      productSetting: settingService.getProductSetting(business),
      taxCollectSetting: settingService.getTaxCollectSetting(business),
    };
    // All or nothing: if one request fails, forkJoin fails, none of the answers is assigned and
    // failed is set. The requests run side by side; none waits for renew().
    forkJoin([this.current.renew(), forkJoin(settings)]).subscribe({
      next: ([{ basisMark }, loaded]) => {
        // The copies are made again here because those from construction may be older than what
        // business and year hold after renew().
        Object.assign(this, loaded, { basisMark, basis: this.readBasis(), yearData: this.readYear() });
        this.rememberTitles();
        // The year itself doesn't carry this flag, so readYear() starts it as false and the true
        // value comes from the documents. It must be set before the snapshot is taken, or it would
        // look like an edit; the same goes for the titles above.
        this.yearData.allowEditOpeningBalance = loaded.documents.allowEditOpeningBalance;
        this.resetSnapshot(this.basis, this.yearData, ...Object.values(loaded));
        this.initializing = false;
      },
      error: () => (this.failed = true),
    });
  }

  private readBasis() {
    const { accountingMethod, supportMultiCurrency, otherCurrencies, calendar, taxRate } = this.business;
    const { inventoryMethod, useInventorySystem } = this.year;
    // The currencies are stored as one text: 'USD,EUR' becomes two entries, and an empty text
    // none, since the filter drops the empty piece that split() returns. sendBasis() joins them
    // again.
    return {
      accountingMethod,
      inventoryMethod,
      supportMultiCurrency,
      useInventorySystem,
      calendar,
      taxRate,
      otherCurrencies: otherCurrencies.split(',').filter(Boolean),
    };
  }

  private readYear() {
    const { startDate, endDate, name, stateMark } = this.year;
    return { startDate, endDate, name, stateMark, allowEditOpeningBalance: false };
  }

  /** Sends a request while the page shows that it is busy. */
  run<T>(request: HttpRequest<T> | Observable<T>, done: (answer: T) => void): void {
    // One flag serves all requests of the store. Nothing in this method refuses a second request,
    // so callers that must not send twice test loading themselves.
    runRequest(this.follow(request), (on) => (this.loading = on), done);
  }

  /** Saves the basis. Products have a tax of their own, so a changed rate asks whether those with the old one follow. */
  saveBasis(): void {
    const { business, basis } = this;
    // After a lost answer the products may have another rate by now than the page knows.
    if (basis.taxRate === business.taxRate) return this.sendBasis(this.taxesProducts);
    // With a stored rate of 9 and a typed 10, the question names both. Either answer saves the
    // rate; Yes also has the products changed.
    this.messageBox.show({
      title: 'Tax-Rate',
      text: 'Tax-Rate-For-Products',
      textParams: [business.taxRate, basis.taxRate],
      type: 3,
      onYes: () => this.sendBasis(true),
      onNo: () => this.sendBasis(false),
    });
  }

  private sendBasis(taxProducts: boolean): void {
    // Set before sending and cleared by the answer. If a change from 9 to 10 with Yes gets no
    // answer and 9 is typed again, the rate equals the stored one, so saveBasis() asks nothing but
    // still sends true.
    this.taxesProducts = taxProducts;
    const { business, year, basis } = this;
    const { useInventorySystem, inventoryMethod, accountingMethod } = basis;
    // formerTax is still the old rate here, since business changes only with the answer.
    const request = this.businessService.updateSetting(business, year, {
      calendar: basis.calendar,
      tax: basis.taxRate,
      useInventorySystem,
      inventoryMethod,
      accountingMethod,
      supportMultiCurrency: basis.supportMultiCurrency,
      otherCurrencies: basis.otherCurrencies.join(','),
      taxProducts,
      formerTax: business.taxRate,
      stateMark: this.basisMark,
    });
    this.run(request, ({ undelivered = 0, ...answer }) => {
      const { calendar, taxRate, supportMultiCurrency, currency, otherCurrencies, stateMark } = answer;
      this.basisMark = stateMark;
      this.taxesProducts = false;
      // Most values are taken from the answer, but the accounting method, and the two year values
      // below, are those that were sent, read before the request.
      Object.assign(business, { calendar, taxRate, supportMultiCurrency, currency, otherCurrencies, accountingMethod });
      business.calcCurrencyPrecision();
      Object.assign(year, { useInventorySystem, inventoryMethod });
      this.session.setCurrentBusinessUser(this.businessUser, year);
      this.uiHelperService.setCalendar(calendar);
      this.refreshDue = true;
      if (!undelivered) return this.saved(basis);
      this.messageBox.show({
        title: 'Enable-Warehouse-System',
        text: 'Undelivered-Invoices-Of-Before',
        textParams: [undelivered],
        // saved() may open the page afresh, which would take this message away, so it waits until
        // the message is closed.
        onClose: () => this.saved(basis),
      });
    });
  }

  /** Saves the year. Who lets one that is over go on, rather than close it, is told that there is no way back. */
  saveYear(): void {
    const { year, yearData } = this;
    // year keeps the stored end date until the answer comes, so this compares typed with stored.
    // An equal or earlier end is sent without a question.
    const goesOn = year.endedHint(true) && DateHelper.compare(yearData.endDate, year.endDate) > 0;
    if (!goesOn) return this.sendYear();
    this.messageBox.show({ title: 'End-Date', text: 'New-Days-Stay-In-Year', type: 2, onYes: () => this.sendYear() });
  }

  private sendYear(): void {
    const { business, year, yearData } = this;
    this.run(this.yearService.updateSetting(business, year, { ...yearData }), (saved) => {
      // The new mark must be in yearData before the next line copies it, so that year gets it too.
      // The opening balance flag is left out, as it is no field of the year.
      yearData.stateMark = saved?.stateMark;
      const { allowEditOpeningBalance: _, ...stored } = yearData;
      Object.assign(year, stored);
      this.session.setCurrentBusinessUser(this.businessUser, year);
      this.saved(yearData);
    });
  }

  deleteYear(): void {
    this.run(this.yearService.deleteYear(this.business, this.year), (next) => {
      notifySuccess('Delete-Year-Successful');
      // Done before leaving, so that the objects of the deleted year are no longer followed as
      // possible unsaved changes.
      this.resetSnapshot();
      void openAfresh(this.router, PageUrl.getAppUrl(next, PageUrl.Dashboard));
    });
  }

  saveInvoiceSetting(): void {
    const { business, invoiceSetting } = this;
    this.run(this.settingService.updateInvoiceSetting(business, invoiceSetting), () => this.saved(invoiceSetting));
  }

  /** Takes over what the gateway has set, and keeps what was typed. */
  reloadInvoiceSetting(): void {
    const { business, invoiceSetting } = this;
    this.run(this.settingService.getInvoiceSetting(business), ({ payPingAttached, onlineInvoiceCredit }) => {
      // Asked before the assignment, which would itself count as a difference. If something was
      // typed, the snapshot stays old and the typing still counts as unsaved.
      const typed = this.differs(invoiceSetting);
      Object.assign(invoiceSetting, { payPingAttached, onlineInvoiceCredit });
      if (!typed) this.renewSnapshot(invoiceSetting);
      this.session.getMessageBroadCast().next('Show-Business-Notifications');
    });
  }

  saveAccounts(): void {
    const { business, accountSetting } = this;
    this.run(this.settingService.updateAccountSettings(business, accountSetting), () => this.saved(accountSetting));
  }

  /** Saves what this tab shows of three settings: those that were changed, one after the other. */
  saveOther(): void {
    const { business, settingService, warehouseSetting, invoiceSetting, productSetting } = this;
    // A Map keeps the order of insertion, which is thus the order of sending. For the products,
    // the titles are remembered before the snapshot is renewed, so the snapshot contains them.
    const saves = new Map<object, Observable<unknown>>([
      [warehouseSetting, settingService.updateWarehouseSetting(business, warehouseSetting)],
      [invoiceSetting, settingService.updateInvoiceSetting(business, invoiceSetting)],
      [
        productSetting,
        settingService.updateProductSetting(business, productSetting).pipe(tap(() => this.rememberTitles())),
      ],
    ]);
    const changed = [...saves].filter(([setting]) => this.differs(setting));
    // Each snapshot is renewed as soon as its own save succeeds. If the second of three fails,
    // concat stops there, and the next try sends only the second and third.
    const requests = changed.map(([setting, save]) => save.pipe(tap(() => this.renewSnapshot(setting))));
    // toArray() turns the answers into a single one, so success is told once. With nothing changed
    // it gives an empty array, and success is told all the same.
    this.run(concat(...requests).pipe(toArray()), () => this.saved());
  }

  /**
   * Keeps beside each list the title it was last loaded or saved with. Renaming 'Retail' to 'Shop'
   * sends title 'Shop' with was 'Retail'; after the save both are 'Shop'. A list added since then
   * has no was.
   */
  private rememberTitles(): void {
    const { priceList } = this.productSetting;
    for (const list of priceList) list.was = list.title;
    this.productSetting.titles = priceList.map(({ title }) => title);
  }

  saveTaxCollect(): void {
    const { business, taxCollectSetting } = this;
    this.run(this.settingService.updateTaxCollectSetting(business, taxCollectSetting), () =>
      this.saved(taxCollectSetting),
    );
  }

  private saved(...parts: object[]): void {
    parts.forEach((part) => this.renewSnapshot(part));
    // Tested after the snapshots are renewed, so the part just saved no longer counts. Returning
    // here leaves refreshDue set, and a later save that leaves nothing unsaved does the reopening.
    if (this.hasChangedDiscardTime()) return notifySuccess('Save-Successful-This-Tab', 5000);
    notifySuccess('Save-Successful', 2000);
    if (this.refreshDue) setTimeout(() => this.openAfresh(), 100);
  }

  /** Opens the page afresh, or that to which somebody has gone on meanwhile. */
  private openAfresh(): void {
    const { router } = this;
    const ends = router.events.pipe(filter((event) => event instanceof NavigationEnd));
    // Without a navigation under way, of(null) lets it go on at once. Otherwise it waits for one
    // that ends; a cancelled one doesn't count.
    const arrived: Observable<unknown> = router.currentNavigation() ? ends : of(null);
    arrived.pipe(first()).subscribe(() => {
      // Somebody who has meanwhile left the pages of this year is left where they are.
      if (router.url.startsWith(PageUrl.getAppUrl(this.year, ''))) void openAfresh(router, router.url);
    });
  }
}
