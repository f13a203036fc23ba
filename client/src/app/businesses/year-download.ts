/*
 * Turns the books of one financial year and the master data into sheets and writes them as one
 * Excel file. First steps() gives a list of loads that request nothing until they are called, so
 * the caller decides on order and progress. Each load reads its records and turns them into rows
 * under translated titles. The caller then hands the collected sheets to save(), which formats
 * them and passes the file to the shell.
 */
import { inject, Injectable } from '@angular/core';
import { TransactionType } from '@common/enums';
import { moneyTitle } from '@common/localization/currency-name';
import { toLatinDigits } from '@common/localization/digits';
import { Translator, translator } from '@common/localization/translator';
import { type PackedRows, unpackRows } from '@common/reports/packed-rows';
import { fromWireDate, toWireDate } from '@common/wire-date';
import { BankService } from '@core/api/bank.service';
import { BusinessService } from '@core/api/business.service';
import { CashService } from '@core/api/cash.service';
import { ContactService } from '@core/api/contact.service';
import { PettyCashService } from '@core/api/petty-cash.service';
import { ProductService } from '@core/api/product.service';
import { everyPage } from '@core/every-page';
import { HttpService } from '@core/http.service';
import { untilThere } from '@core/later-parts';
import { LocalizationManager } from '@core/localization/localization-manager';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { shell } from '@core/shell-bridge';
import { firstValueFrom, type Observable } from 'rxjs';

/**
 * A column may also give null, but table() turns that into an empty text, so a sheet holds only
 * these three kinds.
 */
type Cell = string | number | Date;

/** One sheet of the workbook: its title, then rows of which the first names the columns. */
export interface DownloadedSheet {
  title: Message;
  rows: Cell[][];
}

export interface DownloadStep {
  title: Message;
  load(): Promise<DownloadedSheet>;
}

/** The values that the columns show of a record, by the message keys of their names. */
type Columns<T> = Record<string, (record: T) => Cell | null>;

/** The columns with amounts. Whoever reads the workbook elsewhere must know of what money they are. */
const amounts = ['Debit', 'Credit', 'Balance', 'Sales-Price', 'Purchase-Cost'];

/** Gathers a year's books and the master data into one workbook, as far as accountants read them elsewhere. */
@Injectable({ providedIn: 'root' })
export class YearDownload {
  private readonly http = inject(HttpService);
  private readonly contacts = inject(ContactService);
  private readonly products = inject(ProductService);
  private readonly banks = inject(BankService);
  private readonly cashes = inject(CashService);
  private readonly pettyCashes = inject(PettyCashService);

  steps(business: Business, year: FinancialYear): DownloadStep[] {
    // Ties a read to its columns through the same record type. The currency of the business goes
    // along for the titles of the amounts.
    const step = <T>(title: Message, read: () => Promise<T[]>, columns: Columns<T>): DownloadStep => ({
      title,
      load: async () => ({ title, rows: table(await read(), columns, business.currency) }),
    });
    // Takes the first value of the request and ends there, which suits lists that come whole
    // rather than in pages.
    const all = <T>(request: Observable<T[]>) => firstValueFrom(request);
    // Shared by the journal and the trial balance, so that both cover the same days and the same
    // documents.
    const period = {
      start: toWireDate(year.startDate),
      end: toWireDate(year.endDate),
      projectId: 0,
      includeOpeningDocument: true,
      includeClosingDocument: true,
      afterClosingTemporaryAccounts: true,
    };
    // The header is built from the business and year passed in, so the report does not depend on
    // which business the app has open.
    const report = <T = any[]>(name: string, body: object) =>
      firstValueFrom<T>(
        this.http.post2(`report/${name}`, body, BusinessService.getHeader(business, year)).asObservable(),
      );
    // The answer comes packed and must be unpacked before the columns can read its fields.
    const journal = async () =>
      unpackRows<any>(
        await report<PackedRows>('getTransactions', { ...period, accountId: 0, detailId: 0, isDownload: true }),
      );
    // No business is open here, so the window has the calendar of its language.
    const dates = new Translator(translator().language, business.calendar);
    // The same three columns serve banks, cash and petty cash, whose records all have a code, a
    // name and a balance.
    const money = { Code: codeOf, Name: (one: any) => one.name, Balance: (one: any) => one.balance };
    return [
      step('Journal', journal, {
        // Only the first ten characters count: "2026-04-01T00:00:00" becomes midnight UTC of 1
        // April. Read as local time, the day could shift by the time zone.
        Date: ({ document }) => {
          // Spreadsheets know no other calendar than the Gregorian, and no time zone.
          if (dates.calendar === 'Gregorian') return new Date(`${document.dateTime.slice(0, 10)}T00:00Z`);
          // In other calendars the day is text, so save() gives it no date format. Latin digits
          // are used whatever the language writes.
          return toLatinDigits(dates.formatDate(fromWireDate(document.dateTime)));
        },
        Number: ({ document }) => document.number,
        Account: ({ name }) => name,
        'Sub-Account': ({ detail }) => detail,
        Description: ({ description }) => description,
        // Each line fills one side and puts 0 on the other, so both columns can be summed: a debit
        // of 5 gives 5 here and 0 under credit.
        Debit: ({ type, amount }) => (type === TransactionType.Debit ? amount : 0),
        Credit: ({ type, amount }) => (type === TransactionType.Credit ? amount : 0),
      }),
      step('Trial-Balance', () => report('getTrialBalance', period), {
        // The level tells groups apart, which hold the sums of the accounts behind them.
        Level: ({ account }) => account.level,
        Account: ({ account }) => account.name,
        Debit: ({ debit }) => debit,
        Credit: ({ credit }) => credit,
      }),
      step('Contacts', () => everyPage((options) => this.contacts.list(business, year, options)), {
        Code: codeOf,
        Name: ({ displayName }) => displayName,
        Mobile: ({ mobile }) => mobile,
        Phone: ({ phone }) => phone,
        'National-Code': ({ nationalCode }) => nationalCode,
        City: ({ city }) => city,
        Address: ({ address }) => address,
        Balance: ({ balance }) => balance,
      }),
      step('Products-And-Services', () => everyPage((options) => this.products.list(business, year, options)), {
        Code: codeOf,
        Name: ({ name }) => name,
        Unit: ({ mainUnit }) => mainUnit,
        'Sales-Price': ({ salesPrice }) => salesPrice,
        'Purchase-Cost': ({ purchaseCost }) => purchaseCost,
        Quantity: ({ quantity }) => quantity,
      }),
      step('Banks', () => all(this.banks.list(business, year).asObservable()), money),
      step('Cash-On-Hand', () => all(this.cashes.list(business, year).asObservable()), money),
      step('Petty-Cashes', () => all(this.pettyCashes.list(business, year).asObservable()), money),
    ];
  }

  /**
   * Each sheet needs at least its row of titles, which is taken off as the head and would
   * otherwise be undefined. Rows from table() have it even without records.
   */
  async save(business: Business, year: FinancialYear, sheets: DownloadedSheet[]): Promise<void> {
    // The library is loaded only when a file is saved, so it does not burden the start of the app.
    const { default: writeXlsx } = await untilThere(() => import('write-excel-file/browser'));
    const { rtl } = LocalizationManager.instance;
    // A sheet called "A/B" becomes "A B", and longer names are cut to 31 characters. A column is
    // four characters wider than its title but at least 14: a title of 7 gives 14, one of 20 gives
    // 24. Dates get a format, for without one they would show as plain numbers; texts and numbers
    // pass as they are.
    const book = writeXlsx(
      sheets.map(({ title, rows: [head, ...rows] }) => ({
        // Excel takes these marks in no name of a sheet.
        sheet: translator()
          .translate(title)
          .replace(/[\\/?*[\]:]/g, ' ')
          .slice(0, 31),
        rightToLeft: rtl,
        stickyRowsCount: 1,
        columns: head.map((name) => ({ width: Math.max(14, String(name).length + 4) })),
        data: [
          head.map((value) => ({ value, fontWeight: 'bold' as const, backgroundColor: '#e8edf3' })),
          ...rows.map((row) =>
            row.map((cell) => (cell instanceof Date ? { value: cell, format: 'yyyy-mm-dd' } : cell)),
          ),
        ],
      })),
    );
    // Characters that file systems refuse become hyphens, over the whole name: a business "A/B"
    // gives a file that begins with "A-B".
    await shell().openFile(await book.toBlob(), `${business.name} - ${year.name}.xlsx`.replace(/[\\/:*?"<>|]/g, '-'));
  }
}

/**
 * Codes are written as text. As a number, "000001" would lose its zeros.
 */
const codeOf = ({ code }: { code: string | number }) => String(code);

/**
 * Titles and cells come from the same object in the same order, which keeps them aligned. Without
 * records only the titles remain. Null and undefined become an empty text, while 0 stays 0.
 */
function table<T>(records: T[], columns: Columns<T>, currency: string): Cell[][] {
  const cells = Object.values(columns);
  const titleOf = (name: string) => {
    const title = translator().translate(name);
    // The amounts are recognised by the message key, not by the translated title, so this works in
    // any language.
    return amounts.includes(name) ? moneyTitle(translator(), title, currency) : title;
  };
  return [Object.keys(columns).map(titleOf), ...records.map((record) => cells.map((cell) => cell(record) ?? ''))];
}
