import { Injectable } from '@angular/core';
import { InvoiceType } from '@common/enums';
import type { TableSettingRecord } from '@common/print/table-setting';
import type { Business } from '../models/business';
import { type Choice, FileApi, type FurtherReport, type Grid, type Load, type Range, type Year } from './file-api';

type Table = TableSettingRecord | null;

const invoicePaths = {
  [InvoiceType.Sales]: 'saleInvoice',
  [InvoiceType.Bill]: 'billInvoice',
  [InvoiceType.SalesReturn]: 'salesReturnInvoice',
  [InvoiceType.PurchaseReturn]: 'purchaseReturnInvoice',
};

/** Asks the server for PDFs. A project, warehouse or salesman of 0 means all; no ids in a list mean all that match. */
@Injectable({ providedIn: 'root' })
export class PrintService extends FileApi {
  protected readonly area = 'print/';

  /** Of wastage invoices only the first is printed, and without options. */
  invoice(
    business: Business,
    year: Year,
    idList: number[],
    type: InvoiceType,
    paperSize: string,
    showReceipt: boolean,
    showSellerInfo: boolean,
    showContactBalance: boolean,
    showDueDate: boolean,
    showDateTime: boolean,
    paymentMethod: number,
    showCount: boolean,
    showCode: boolean,
  ) {
    if (type === InvoiceType.Wastage) return this.send(business, year, `wastageInvoice/${idList[0]}`, null);
    const shown = { showReceipt, showSellerInfo, showContactBalance, showDueDate, showDateTime, showCount, showCode };
    return this.send(business, year, invoicePaths[type], { id: 0, idList, paperSize, paymentMethod, ...shown });
  }

  /** Records by a designed template; as `labels` they follow one another on the page. */
  template(business: Business, year: Year, templateId: number, idList: number[], labels: boolean) {
    return this.send(business, year, 'template', { templateId, idList, labels });
  }

  warehouseReceipt(
    business: Business,
    year: Year,
    idList: number[],
    paperSize = '',
    showDateTime = false,
    showInventory = false,
    templateId = 0,
  ) {
    return this.send(business, year, 'warehouseReceipt', {
      idList,
      paperSize,
      showDateTime,
      showInventory,
      templateId,
    });
  }

  document(
    business: Business,
    year: Year,
    idList: number[],
    paperSize: string,
    showDateTime: boolean,
    templateId: number,
  ) {
    return this.send(business, year, 'document', { idList, paperSize, showDateTime, templateId });
  }

  documentAggregation(
    business: Business,
    year: Year,
    idList: number[],
    paperSize: string,
    showDateTime: boolean,
    templateId: number,
  ) {
    return this.send(business, year, 'documentAggregation', { idList, paperSize, showDateTime, templateId });
  }

  receipt2(business: Business, year: Year, idList: number[], paperSize: string, templateId: number) {
    return this.send(business, year, 'receipt2', { idList, paperSize, templateId });
  }

  payment2(business: Business, year: Year, idList: number[], paperSize: string, templateId: number) {
    return this.send(business, year, 'payment2', { idList, paperSize, templateId });
  }

  installmentAgreement(
    business: Business,
    year: Year,
    idList: number[],
    paperSize: string,
    showDateTime: boolean,
    templateId: number,
    agreementType: Choice,
  ) {
    return this.send(business, year, 'installmentAgreement', {
      idList,
      paperSize,
      showDateTime,
      templateId,
      agreementType,
    });
  }

  transfer(business: Business, year: Year, idList: number[]) {
    return this.send(business, year, 'transfer', { idList });
  }

  stockTaking(business: Business, year: Year, id: number) {
    return this.send(business, year, 'stockTaking', { id });
  }

  salary(business: Business, year: Year, salary: { id: number }, tableSetting: Table) {
    return this.send(business, year, 'salary', { salary, tableSetting });
  }

  payroll(
    business: Business,
    year: Year,
    salary: { id: number },
    idList: number[],
    paperSize: string,
    title: string,
    showNote: boolean,
  ) {
    return this.send(business, year, 'payroll', { salary, idList, paperSize, title, showNote });
  }

  addressLabel(business: Business, year: Year, setting: object, idList: number[]) {
    return this.send(business, year, 'addressLabel', { setting, idList });
  }

  barcode(
    business: Business,
    year: Year,
    setting: object,
    productIds: number[],
    quantities: number[],
    barcodes: string[],
    priceList: string,
  ) {
    return this.send(business, year, 'barcode', { setting, productIds, quantities, barcodes, priceList });
  }

  quantityBarcode(business: Business, year: Year, setting: object, items: object[]) {
    return this.send(business, year, 'quantityBarcode', { setting, items });
  }

  readonly salesList = this.list('salesList');
  readonly billList = this.list('billList');
  readonly salesReturnList = this.list('salesReturnList');
  readonly purchaseReturnList = this.list('purchaseReturnList');
  readonly wastageList = this.list('wastageList');
  readonly contacts = this.list('contacts');
  readonly documentList = this.list('documentList');
  readonly documentAggregationList = this.list('documentAggregationList');
  readonly receiveList = this.list('receiveList');
  readonly payList = this.list('payList');
  readonly transferList = this.list('transferList');
  readonly warehouseReceiptList = this.list('warehouseReceiptList');

  products(business: Business, year: Year, loadOptions: Load, tableSetting: Table, idList: number[]) {
    return this.send(business, year, 'products', { loadOptions, tableSetting, idList });
  }

  stockTakingList(business: Business, year: Year, loadOptions: Load, tableSetting: Table, idList: number[]) {
    return this.send(business, year, 'stockTakingList', { loadOptions, tableSetting, idList });
  }

  receiveItemsList(business: Business, year: Year, title: string, loadOptions: Load, tableSetting: Table) {
    return this.send(business, year, 'receiveItemsList', { title, loadOptions, tableSetting });
  }

  payItemsList(business: Business, year: Year, title: string, loadOptions: Load, tableSetting: Table) {
    return this.send(business, year, 'payItemsList', { title, loadOptions, tableSetting });
  }

  receivedChecksList(
    business: Business,
    year: Year,
    tab: number,
    gridOptions: Grid,
    tableSetting: Table,
    idList: number[],
  ) {
    return this.send(business, year, 'receivedChecksList', { tab, gridOptions, tableSetting, idList });
  }

  paidChecksList(
    business: Business,
    year: Year,
    tab: number,
    gridOptions: Grid,
    tableSetting: Table,
    idList: number[],
  ) {
    return this.send(business, year, 'paidChecksList', { tab, gridOptions, tableSetting, idList });
  }

  warehouseInventory(
    business: Business,
    year: Year,
    warehouseId: number,
    tab: number,
    loadOptions: Load,
    gridOptions: Grid,
    start: Date | null,
    end: Date | null,
    showSubUnit: boolean,
  ) {
    return this.send(business, year, 'warehouseInventory', {
      warehouseId,
      tab,
      loadOptions,
      gridOptions,
      start,
      end,
      showSubUnit,
    });
  }

  balanceSheet(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    expanded: number[],
    tableSetting: Table,
  ) {
    return this.send(business, year, 'balanceSheet', { start, end, projectId, expanded, tableSetting });
  }

  profitAndLoss(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    projectId: number,
    expanded: number[],
    tableSetting: Table,
  ) {
    return this.send(business, year, 'profitAndLoss', { start, end, projectId, expanded, tableSetting });
  }

  capitalStatement(business: Business, year: Year, tableSetting: Table) {
    return this.send(business, year, 'capitalStatement', { tableSetting });
  }

  journal1(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    status: Choice,
    projectId: number,
    loadOptions: Load,
    tableSetting: Table,
    rowCount: number,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'journal1', {
      start,
      end,
      status,
      projectId,
      loadOptions,
      tableSetting,
      rowCount,
      documentRange,
    });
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
    tableSetting: Table,
    rowCount: number,
    documentTemplate: boolean,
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
      tableSetting,
      rowCount,
      documentTemplate,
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
    suppressBeginningBalance: boolean,
    tableSetting: Table,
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
      suppressBeginningBalance,
      tableSetting,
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
    viewType: Choice,
    columns: number,
    level: number,
    projectId: number,
    includeClosingDocument: boolean,
    includeOpeningDocument: boolean,
    afterClosingTemporaryAccounts: boolean,
    expanded: number[],
    gridOptions: Grid,
    tableSetting: Table,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'trialBalance', {
      start,
      end,
      viewType,
      columns,
      level,
      projectId,
      includeClosingDocument,
      includeOpeningDocument,
      afterClosingTemporaryAccounts,
      expanded,
      gridOptions,
      tableSetting,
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
    tableSetting: Table,
    documentRange: Range = null,
  ) {
    return this.send(business, year, 'debtorsCreditors', {
      start,
      end,
      projectId,
      type,
      gridOptions,
      tableSetting,
      documentRange,
    });
  }

  contactCard(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    contactId: number,
    projectId: number,
    tab: number,
    tableSetting: Table,
    loadOptions: Grid,
    currency: string,
  ) {
    return this.send(business, year, 'contactCard', {
      start,
      end,
      contactId,
      projectId,
      tab,
      tableSetting,
      loadOptions,
      currency,
    });
  }

  contactCardCheck(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    contactId: number,
    projectId: number,
    tableSetting: Table,
    loadOptions: Grid,
  ) {
    return this.send(business, year, 'contactCardCheck', {
      start,
      end,
      contactId,
      projectId,
      tableSetting,
      loadOptions,
    });
  }

  productCard(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    productId: number,
    projectId: number,
    tab: number,
    showSubUnit: boolean,
    tableSetting: Table,
  ) {
    return this.send(business, year, 'productCard', {
      start,
      end,
      productId,
      projectId,
      tab,
      showSubUnit,
      tableSetting,
    });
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
    tableSetting: Table,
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
      tableSetting,
    });
  }

  invoiceBySalesman(
    business: Business,
    year: Year,
    kind: number,
    start: Date,
    end: Date,
    invoiceType: Choice,
    projectId: number,
    salesmanId: number,
    loadOptions: Load,
    tableSetting: Table,
  ) {
    return this.send(business, year, 'invoiceBySalesman', {
      kind,
      start,
      end,
      invoiceType,
      projectId,
      salesmanId,
      loadOptions,
      tableSetting,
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
    tableSetting: Table,
  ) {
    return this.send(business, year, 'inventory', { start, end, projectId, type, gridOptions, tableSetting });
  }

  invoiceProductQuantity(business: Business, year: Year, idList: number[], gridOptions: Grid, tableSetting: Table) {
    return this.send(business, year, 'invoiceProductQuantity', { idList, gridOptions, tableSetting });
  }

  taxCollect(business: Business, year: Year, tableSetting: Table, loadOptions: Load) {
    return this.send(business, year, 'taxCollect', { tableSetting, loadOptions });
  }

  installmentAgreementList(business: Business, year: Year, loadOptions: Load, tableSetting: Table) {
    return this.send(business, year, 'installmentAgreementList', { loadOptions, tableSetting });
  }

  installmentReport(
    business: Business,
    year: Year,
    start: Date,
    end: Date,
    report: number,
    gridOptions: Grid,
    tableSetting: Table,
  ) {
    return this.send(business, year, 'installmentReport', { start, end, report, gridOptions, tableSetting });
  }

  /** `asked` is the body of the report's own read. */
  report(business: Business, year: Year, name: FurtherReport, asked: object, gridOptions: Grid, tableSetting: Table) {
    return this.send(business, year, name, { ...asked, gridOptions, tableSetting });
  }

  /** The title is the message key of the list's tab. */
  private list(path: string) {
    return (business: Business, year: Year, title: string, loadOptions: Load, tableSetting: Table, idList: number[]) =>
      this.send(business, year, path, { title, loadOptions, tableSetting, idList });
  }
}
