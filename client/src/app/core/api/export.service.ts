/*
 * Asks the server for files of lists, single records and reports, and sends it a spreadsheet to
 * read. Many operations are fields made by the inherited `file` from a fixed path; the methods are
 * for calls whose path or body must be put together first. Lists of invoices and receipts share
 * `some`, which picks the kind of request by whether ids were given.
 */
import { Injectable } from '@angular/core';
import type { Asked, Path } from '@common/calls/described';
import { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import type { LoadOptions } from '@common/filter';
import type { ExcelFile } from '@common/print/excel-file';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';
import type { Year } from './caller';
import { FileApi, type FurtherReport, type Grid, type ReportQuestion } from './file-api';

/**
 * Both `invoices` and `invoice` look up their path here without a fallback, so a new invoice type
 * needs an entry. `as const` keeps the paths as literal types, which lets them pass as a `Path`.
 */
const invoicePaths = {
  [InvoiceType.Sales]: 'export/sales',
  [InvoiceType.Bill]: 'export/bill',
  [InvoiceType.SalesReturn]: 'export/salesReturn',
  [InvoiceType.PurchaseReturn]: 'export/purchaseReturn',
  [InvoiceType.Wastage]: 'export/wastage',
} as const;

/**
 * The kind matters only for the type `Unknown`, where a payment gives `export/payOther` and any
 * other kind `export/receiveOther`. The other types have one path each, whatever the kind.
 */
const receiptPath = (kind: ReceiptKind, type: ReceiptType) =>
  (
    ({
      [ReceiptType.Unknown]: kind === ReceiptKind.Payment ? 'export/payOther' : 'export/receiveOther',
      [ReceiptType.Pay]: 'export/pay',
      [ReceiptType.Receive]: 'export/receive',
      [ReceiptType.Expense]: 'export/expense',
      [ReceiptType.Revenue]: 'export/revenue',
    }) as const
  )[type];

/** An order of rows as an address names it: "-totalAmount,number". */
const orderOf = (sort: LoadOptions['sort']) =>
  (sort ?? []).map(({ selector, desc }) => `${desc ? '-' : ''}${selector}`).join(',');

/** Asks the server for spreadsheets, and lets it read them. Null in place of ids means the whole list. */
@Injectable({ providedIn: 'root' })
export class ExportService extends FileApi {
  invoices(business: Business, year: Year, type: InvoiceType, ids: number[] | null = null, sort?: LoadOptions['sort']) {
    return this.some(business, year, invoicePaths[type], ids, sort);
  }

  invoice(business: Business, year: Year, type: InvoiceType, id: number) {
    // The word is joined to the path of the list: a sales invoice with id 7 is asked for at
    // `export/salesInvoice/7`.
    return this.read(business, year, `${invoicePaths[type]}Invoice/${id}`);
  }

  receipt(
    business: Business,
    year: Year,
    kind: ReceiptKind,
    type: ReceiptType,
    ids: number[] | null = null,
    sort?: LoadOptions['sort'],
  ) {
    return this.some(business, year, receiptPath(kind, type), ids, sort);
  }

  receiptSingle(business: Business, year: Year, kind: ReceiptKind, receipt: { id: number; receiptType2: ReceiptType }) {
    // The type is read from `receiptType2` of the record, so the caller passes only the kind: id
    // 12 of type `Pay` leads to `export/pay/12`.
    return this.read(business, year, `${receiptPath(kind, receipt.receiptType2)}/${receipt.id}`);
  }

  readonly contacts = this.file('export/contacts');
  readonly products = this.file('export/products');
  readonly receivedChecks = this.file('export/receivedChecks');
  readonly paidChecks = this.file('export/paidChecks');
  readonly capitalStatement = this.file('export/capitalStatement');
  readonly installmentAgreements = this.file('export/installmentAgreements');
  readonly document = this.file('export/document');
  readonly documentAggregation = this.file('export/documentAggregation');
  readonly warehouseReceiptSingle = this.file('export/warehouseReceiptSingle');
  readonly salary = this.file('export/salary');
  readonly installmentAgreement = this.file('export/installmentAgreement');
  readonly documents = this.file('export/documents');
  readonly documentAggregations = this.file('export/documentAggregations');
  readonly transferList = this.file('export/transferList');
  readonly warehouseReceiptList = this.file('export/warehouseReceiptList');
  readonly warehouseInventory = this.file('export/warehouseInventory');

  readonly balanceSheet = this.file('export/balanceSheet');
  readonly profitAndLoss = this.file('export/profitAndLoss');
  readonly journal1 = this.file('export/journal1');
  readonly journal2 = this.file('export/journal2');

  ledger(business: Business, year: Year, asked: Asked<'export/ledger'>) {
    // The default comes before the spread, so a status in `asked` replaces it.
    return this.send(business, year, 'export/ledger', { status: '', ...asked });
  }

  readonly trialBalance = this.file('export/trialBalance');
  readonly debtorsCreditors = this.file('export/debtorsCreditors');
  readonly contactCard = this.file('export/contactCard');
  readonly productCard = this.file('export/productCard');
  readonly taxReport = this.file('export/taxReport');
  /** The zip file of a season for the tax office. */
  readonly ttms = this.file('export/ttms');
  readonly invoiceBySalesman = this.file('export/invoiceBySalesman');
  readonly inventory = this.file('export/inventory');
  readonly userLog = this.file('export/userLog');
  readonly invoiceProductQuantity = this.file('export/invoiceProductQuantity');
  readonly discountItems = this.file('export/discountItems');
  readonly taxCollect = this.file('export/taxCollect');
  readonly smsMessages = this.file('export/smsMessages');
  readonly installmentReport = this.file('export/installmentReport');

  report<Name extends FurtherReport>(
    business: Business,
    year: Year,
    name: Name,
    asked: ReportQuestion<Name>,
    gridOptions: Grid,
  ) {
    // The name is both the end of the path and the key to the type of `asked`, so a question can't
    // be paired with another report. `gridOptions` comes last and wins over a member of the same
    // name.
    return this.send(business, year, `export/${name}`, { ...asked, gridOptions });
  }

  /** A spreadsheet of rows that a screen has; the titles are translated already. */
  readonly createExcelFile = this.file('export/createExcelFile');

  readExcelFile(business: Business, year: Year, file: Blob): HttpRequest<ExcelFile> {
    // The file travels as a form field, not as JSON, and the server's reading of it comes back
    // without being made into a model.
    const form = new FormData();
    form.append('file', file);
    return this.http.post('export/readExcelFile', form, BusinessService.getHeader(business, year), false);
  }

  /**
   * Ids are posted as the body, while null sends a `get` for the whole list. An empty array is not
   * null: it is posted as a choice of no rows, so a caller that means everything must pass null.
   */
  private some(business: Business, year: Year, path: Path, ids: number[] | null, sort: LoadOptions['sort']) {
    const order = orderOf(sort);
    // Without a sort the path stays bare; otherwise it becomes, for example,
    // `export/sales?order=-totalAmount,number`. The cast is needed because a path with a query is
    // not among the described ones.
    const address = (order ? `${path}?order=${order}` : path) as Path;
    return ids ? this.send(business, year, address, ids) : this.read(business, year, address);
  }
}
