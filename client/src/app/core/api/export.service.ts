import { Injectable } from '@angular/core';
import { InvoiceType, ReceiptKind, ReceiptType } from '@common/enums';
import type { ExcelFile, ExcelFormat } from '@common/print/excel-file';
import type { HttpRequest } from '../http-request';
import type { Business } from '../models/business';
import { BusinessService } from './business.service';
import { type Choice, FileApi, type FurtherReport, type Grid, type Load, type Range, type Year } from './file-api';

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

  contacts(business: Business, year: Year) {
    return this.send(business, year, 'contacts');
  }

  products(business: Business, year: Year) {
    return this.send(business, year, 'products');
  }

  receivedChecks(business: Business, year: Year) {
    return this.send(business, year, 'receivedChecks');
  }

  paidChecks(business: Business, year: Year) {
    return this.send(business, year, 'paidChecks');
  }

  capitalStatement(business: Business, year: Year) {
    return this.send(business, year, 'capitalStatement');
  }

  installmentAgreements(business: Business, year: Year) {
    return this.send(business, year, 'installmentAgreements');
  }

  document(business: Business, year: Year, id: number) {
    return this.send(business, year, 'document', { id });
  }

  documentAggregation(business: Business, year: Year, id: number) {
    return this.send(business, year, 'documentAggregation', { id });
  }

  warehouseReceiptSingle(business: Business, year: Year, id: number) {
    return this.send(business, year, 'warehouseReceiptSingle', { id });
  }

  salary(business: Business, year: Year, salary: { id: number }) {
    return this.send(business, year, 'salary', { salary });
  }

  installmentAgreement(business: Business, year: Year, id: number) {
    return this.send(business, year, 'installmentAgreement', { id });
  }

  documents(business: Business, year: Year, idList: number[] | null) {
    return this.send(business, year, 'documents', { idList });
  }

  documentAggregations(business: Business, year: Year, idList: number[] | null) {
    return this.send(business, year, 'documentAggregations', { idList });
  }

  transferList(business: Business, year: Year, loadOptions: Load, idList: number[] | null) {
    return this.send(business, year, 'transferList', { loadOptions, idList });
  }

  warehouseReceiptList(business: Business, year: Year, loadOptions: Load, idList: number[] | null) {
    return this.send(business, year, 'warehouseReceiptList', { loadOptions, idList });
  }

  warehouseInventory(
    business: Business,
    year: Year,
    warehouseId: number,
    tab: number,
    start: Date | null,
    end: Date | null,
    showSubUnit: boolean,
  ) {
    return this.send(business, year, 'warehouseInventory', { warehouseId, tab, start, end, showSubUnit });
  }

  balanceSheet(business: Business, year: Year, start: Date, end: Date, projectId: number, expanded: number[]) {
    return this.send(business, year, 'balanceSheet', { start, end, projectId, expanded });
  }

  profitAndLoss(business: Business, year: Year, start: Date, end: Date, projectId: number, expanded: number[]) {
    return this.send(business, year, 'profitAndLoss', { start, end, projectId, expanded });
  }

  journal1(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    status: Choice,
    projectId: number,
    loadOptions: Load,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'journal1', { start, end, status, projectId, loadOptions, documentRange });
  }

  journal2(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    status: Choice,
    projectId: number,
    type: Choice,
    level: number,
    gridOptions: Grid,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'journal2', {
      start,
      end,
      status,
      projectId,
      type,
      level,
      gridOptions,
      documentRange,
    });
  }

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

  trialBalance(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    viewType: Choice,
    level: number,
    includeClosingDocument: boolean,
    includeOpeningDocument: boolean,
    afterClosingTemporaryAccounts: boolean,
    expanded: number[],
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'trialBalance', {
      start,
      end,
      projectId,
      viewType,
      level,
      includeClosingDocument,
      includeOpeningDocument,
      afterClosingTemporaryAccounts,
      expanded,
      documentRange,
    });
  }

  debtorsCreditors(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    type: Choice,
    gridOptions: Grid,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'debtorsCreditors', { start, end, projectId, type, gridOptions, documentRange });
  }

  contactCard(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    contactId: number,
    projectId: number,
    tab: number,
  ) {
    return this.send(business, year, 'contactCard', { start, end, contactId, projectId, tab });
  }

  productCard(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    productId: number,
    projectId: number,
    showSubUnit: boolean,
  ) {
    return this.send(business, year, 'productCard', { start, end, productId, projectId, showSubUnit });
  }

  taxReport(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    invoiceType: Choice,
    contactType: Choice,
    taxType: Choice,
    aggregation: number,
    projectId: number,
    gridOptions: Grid,
  ) {
    return this.send(business, year, 'taxReport', {
      start,
      end,
      invoiceType,
      contactType,
      taxType,
      aggregation,
      projectId,
      gridOptions,
    });
  }

  /** The season's file for the tax office: a zip. */
  ttms(business: Business, year: Year, detail: object, contactType: Choice, taxType: Choice, projectId: number) {
    return this.send(business, year, 'ttms', { detail, contactType, taxType, projectId });
  }

  invoiceBySalesman(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    invoiceType: Choice,
    projectId: number,
    salesmanId: number,
    loadOptions: Load,
  ) {
    return this.send(business, year, 'invoiceBySalesman', {
      start,
      end,
      invoiceType,
      projectId,
      salesmanId,
      loadOptions,
    });
  }

  inventory(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    type: Choice,
    gridOptions: Grid,
  ) {
    return this.send(business, year, 'inventory', { start, end, projectId, type, gridOptions });
  }

  userLog(business: Business, year: Year, start: Date, end: Date, userId: string, loadOptions: Load) {
    return this.send(business, year, 'userLog', { start, end, userId, loadOptions });
  }

  invoiceProductQuantity(business: Business, year: Year, idList: number[], gridOptions: Grid) {
    return this.send(business, year, 'invoiceProductQuantity', { idList, gridOptions });
  }

  discountItems(business: Business, year: Year, gridOptions: Grid) {
    return this.send(business, year, 'discountItems', { gridOptions });
  }

  taxCollect(business: Business, year: Year, loadOptions: Load) {
    return this.send(business, year, 'taxCollect', { loadOptions });
  }

  smsMessages(business: Business, year: Year, loadOptions: Load) {
    return this.send(business, year, 'smsMessages', { loadOptions });
  }

  installmentReport(business: Business, year: Year, start: Date, end: Date, report: number, gridOptions: Grid) {
    return this.send(business, year, 'installmentReport', { start, end, report, gridOptions });
  }

  /** `asked` is the body of the report's own read. */
  report(business: Business, year: Year, name: FurtherReport, asked: object, gridOptions: Grid) {
    return this.send(business, year, name, { ...asked, gridOptions });
  }

  /** A spreadsheet of rows that a screen has; the titles are translated already. */
  createExcelFile(business: Business, year: Year, titles: string[], rows: unknown[][], formats?: ExcelFormat[] | null) {
    return this.send(business, year, 'createExcelFile', { titles, rows, formats });
  }

  readExcelFile(business: Business, year: Year, file: Blob): HttpRequest<ExcelFile> {
    const form = new FormData();
    form.append('file', file);
    return this.http.post('export/readExcelFile', form, BusinessService.getHeader(business, year), false);
  }

  private some(business: Business, year: Year, path: string, ids: number[] | null) {
    return ids ? this.send(business, year, path, ids) : this.read(business, year, path);
  }
}
