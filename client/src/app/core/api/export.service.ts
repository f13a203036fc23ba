import { Injectable } from '@angular/core';
import { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import type { ExcelFile } from '@common/print/excel-file';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';
import { FileApi, type FurtherReport, type Grid, type Range, type Year } from './file-api';

const invoicePaths = {
  [InvoiceType.Sales]: 'sales',
  [InvoiceType.Bill]: 'bill',
  [InvoiceType.SalesReturn]: 'salesReturn',
  [InvoiceType.PurchaseReturn]: 'purchaseReturn',
  [InvoiceType.Wastage]: 'wastage',
};

const receiptPath = (kind: ReceiptKind, type: ReceiptType) =>
  ({
    [ReceiptType.Unknown]: kind === ReceiptKind.Payment ? 'payOther' : 'receiveOther',
    [ReceiptType.Pay]: 'pay',
    [ReceiptType.Receive]: 'receive',
    [ReceiptType.Expense]: 'expense',
    [ReceiptType.Revenue]: 'revenue',
  })[type];

/** Asks the server for spreadsheets, and has it read them. Null in place of ids means the whole list. */
@Injectable({ providedIn: 'root' })
export class ExportService extends FileApi {
  protected readonly area = 'export/';

  invoices(business: Business, year: Year, type: InvoiceType, ids: number[] | null = null) {
    return this.some(business, year, invoicePaths[type], ids);
  }

  invoice(business: Business, year: Year, type: InvoiceType, id: number) {
    return this.read(business, year, `${invoicePaths[type]}Invoice/${id}`);
  }

  receipt(business: Business, year: Year, kind: ReceiptKind, type: ReceiptType, ids: number[] | null = null) {
    return this.some(business, year, receiptPath(kind, type), ids);
  }

  receiptSingle(business: Business, year: Year, kind: ReceiptKind, receipt: { id: number; receiptType2: ReceiptType }) {
    return this.read(business, year, `${receiptPath(kind, receipt.receiptType2)}/${receipt.id}`);
  }

  readonly contacts = this.operation('contacts');
  readonly products = this.operation('products');
  readonly receivedChecks = this.operation('receivedChecks');
  readonly paidChecks = this.operation('paidChecks');
  readonly capitalStatement = this.operation('capitalStatement');
  readonly installmentAgreements = this.operation('installmentAgreements');
  readonly document = this.operation('document', 'id');
  readonly documentAggregation = this.operation('documentAggregation', 'id');
  readonly warehouseReceiptSingle = this.operation('warehouseReceiptSingle', 'id');
  readonly salary = this.operation('salary', 'salary');
  readonly installmentAgreement = this.operation('installmentAgreement', 'id');
  readonly documents = this.operation('documents', 'idList');
  readonly documentAggregations = this.operation('documentAggregations', 'idList');
  readonly transferList = this.operation('transferList', 'loadOptions', 'idList');
  readonly warehouseReceiptList = this.operation('warehouseReceiptList', 'loadOptions', 'idList');
  readonly warehouseInventory = this.operation(
    'warehouseInventory',
    'warehouseId',
    'tab',
    'start',
    'end',
    'showSubUnit',
  );

  readonly balanceSheet = this.operation('balanceSheet', 'start', 'end', 'projectId', 'expanded');
  readonly profitAndLoss = this.operation('profitAndLoss', 'start', 'end', 'projectId', 'expanded');
  readonly journal1 = this.operation('journal1', 'start', 'end', 'status', 'projectId', 'loadOptions', 'documentRange');
  readonly journal2 = this.operation(
    'journal2',
    'start',
    'end',
    'status',
    'projectId',
    'type',
    'level',
    'gridOptions',
    'documentRange',
  );

  ledger(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    accountId: number,
    detailId: number,
    includeOpeningDocument = true,
    includeClosingDocument = true,
    afterClosingTemporaryAccounts = false,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'ledger', {
      start,
      end,
      projectId,
      accountId,
      detailId,
      includeOpeningDocument,
      includeClosingDocument,
      afterClosingTemporaryAccounts,
      documentRange,
      status: '',
    });
  }

  readonly trialBalance = this.operation(
    'trialBalance',
    'start',
    'end',
    'projectId',
    'viewType',
    'level',
    'includeClosingDocument',
    'includeOpeningDocument',
    'afterClosingTemporaryAccounts',
    'expanded',
    'documentRange',
  );
  readonly debtorsCreditors = this.operation(
    'debtorsCreditors',
    'start',
    'end',
    'projectId',
    'type',
    'gridOptions',
    'documentRange',
  );
  readonly contactCard = this.operation('contactCard', 'start', 'end', 'contactId', 'projectId', 'tab');
  readonly productCard = this.operation('productCard', 'start', 'end', 'productId', 'projectId', 'showSubUnit');
  readonly taxReport = this.operation(
    'taxReport',
    'start',
    'end',
    'invoiceType',
    'contactType',
    'taxType',
    'aggregation',
    'projectId',
    'gridOptions',
  );
  /** The season's file for the tax office: a zip. */
  readonly ttms = this.operation('ttms', 'detail', 'contactType', 'taxType', 'projectId');
  readonly invoiceBySalesman = this.operation(
    'invoiceBySalesman',
    'start',
    'end',
    'invoiceType',
    'projectId',
    'salesmanId',
    'loadOptions',
  );
  readonly inventory = this.operation('inventory', 'start', 'end', 'projectId', 'type', 'gridOptions');
  readonly userLog = this.operation('userLog', 'start', 'end', 'userId', 'loadOptions');
  readonly invoiceProductQuantity = this.operation('invoiceProductQuantity', 'idList', 'gridOptions');
  readonly discountItems = this.operation('discountItems', 'gridOptions');
  readonly taxCollect = this.operation('taxCollect', 'loadOptions');
  readonly smsMessages = this.operation('smsMessages', 'loadOptions');
  readonly installmentReport = this.operation('installmentReport', 'start', 'end', 'report', 'gridOptions');

  /** `asked` is the body of the report's own read. */
  report(business: Business, year: Year, name: FurtherReport, asked: object, gridOptions: Grid) {
    return this.send(business, year, name, { ...asked, gridOptions });
  }

  /** A spreadsheet of rows that a screen has; the titles are translated already. */
  readonly createExcelFile = this.operation('createExcelFile', 'titles', 'rows', 'formats');

  readExcelFile(business: Business, year: Year, file: Blob): HttpRequest<ExcelFile> {
    const form = new FormData();
    form.append('file', file);
    return this.http.post('export/readExcelFile', form, BusinessService.getHeader(business, year), false);
  }

  private some(business: Business, year: Year, path: string, ids: number[] | null) {
    return ids ? this.send(business, year, path, ids) : this.read(business, year, path);
  }
}
