import { Injectable } from '@angular/core';
import { InvoiceType } from '@common/enums';
import type { Business } from '../models/business';
import { FileApi, type FurtherReport, type Grid, type Range, type Table, type Year } from './file-api';

const invoicePaths = {
  [InvoiceType.Sales]: 'saleInvoice',
  [InvoiceType.Bill]: 'billInvoice',
  [InvoiceType.SalesReturn]: 'salesReturnInvoice',
  [InvoiceType.PurchaseReturn]: 'purchaseReturnInvoice',
  [InvoiceType.Wastage]: 'wastageInvoice',
};

/** Asks the server for PDFs. No ids in a list mean all that match. */
@Injectable({ providedIn: 'root' })
export class PrintService extends FileApi {
  protected readonly area = 'print/';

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
    const shown = { showReceipt, showSellerInfo, showContactBalance, showDueDate, showDateTime, showCount, showCode };
    return this.send(business, year, invoicePaths[type], { id: 0, idList, paperSize, paymentMethod, ...shown });
  }

  /** Records by a designed template; as `labels` they follow one another on the page. */
  readonly template = this.operation('template', 'templateId', 'idList', 'labels');
  readonly warehouseReceipt = this.operation(
    'warehouseReceipt',
    'idList',
    'paperSize',
    'showDateTime',
    'showInventory',
    'templateId',
  );
  readonly document = this.operation('document', 'idList', 'paperSize', 'showDateTime', 'templateId');
  readonly documentAggregation = this.operation(
    'documentAggregation',
    'idList',
    'paperSize',
    'showDateTime',
    'templateId',
  );
  readonly receipt2 = this.operation('receipt2', 'idList', 'paperSize', 'templateId');
  readonly payment2 = this.operation('payment2', 'idList', 'paperSize', 'templateId');
  readonly installmentAgreement = this.operation(
    'installmentAgreement',
    'idList',
    'paperSize',
    'showDateTime',
    'templateId',
    'agreementType',
  );
  readonly transfer = this.operation('transfer', 'idList');
  readonly stockTaking = this.operation('stockTaking', 'id');
  readonly salary = this.operation('salary', 'salary', 'tableSetting');
  readonly payroll = this.operation('payroll', 'salary', 'idList', 'paperSize', 'title', 'showNote');
  readonly addressLabel = this.operation('addressLabel', 'setting', 'idList');
  readonly barcode = this.operation('barcode', 'setting', 'productIds', 'quantities', 'barcodes', 'priceList');
  readonly quantityBarcode = this.operation('quantityBarcode', 'setting', 'items');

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
  readonly products = this.operation('products', 'loadOptions', 'tableSetting', 'idList');
  readonly stockTakingList = this.operation('stockTakingList', 'loadOptions', 'tableSetting', 'idList');
  readonly receiveItemsList = this.operation('receiveItemsList', 'title', 'loadOptions', 'tableSetting');
  readonly payItemsList = this.operation('payItemsList', 'title', 'loadOptions', 'tableSetting');
  readonly receivedChecksList = this.operation('receivedChecksList', 'tab', 'gridOptions', 'tableSetting', 'idList');
  readonly paidChecksList = this.operation('paidChecksList', 'tab', 'gridOptions', 'tableSetting', 'idList');
  readonly warehouseInventory = this.operation(
    'warehouseInventory',
    'warehouseId',
    'tab',
    'loadOptions',
    'gridOptions',
    'start',
    'end',
    'showSubUnit',
  );

  readonly balanceSheet = this.operation('balanceSheet', 'start', 'end', 'projectId', 'expanded', 'tableSetting');
  readonly profitAndLoss = this.operation('profitAndLoss', 'start', 'end', 'projectId', 'expanded', 'tableSetting');
  readonly capitalStatement = this.operation('capitalStatement', 'tableSetting');
  readonly journal1 = this.operation(
    'journal1',
    'start',
    'end',
    'status',
    'projectId',
    'loadOptions',
    'tableSetting',
    'rowCount',
    'documentRange',
  );
  readonly journal2 = this.operation(
    'journal2',
    'start',
    'end',
    'status',
    'projectId',
    'type',
    'level',
    'gridOptions',
    'tableSetting',
    'rowCount',
    'documentTemplate',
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

  readonly trialBalance = this.operation(
    'trialBalance',
    'start',
    'end',
    'viewType',
    'columns',
    'level',
    'projectId',
    'includeClosingDocument',
    'includeOpeningDocument',
    'afterClosingTemporaryAccounts',
    'expanded',
    'gridOptions',
    'tableSetting',
    'documentRange',
  );
  readonly debtorsCreditors = this.operation(
    'debtorsCreditors',
    'start',
    'end',
    'projectId',
    'type',
    'gridOptions',
    'tableSetting',
    'documentRange',
  );
  readonly contactCard = this.operation(
    'contactCard',
    'start',
    'end',
    'contactId',
    'projectId',
    'tab',
    'tableSetting',
    'loadOptions',
    'currency',
  );
  readonly contactCardCheck = this.operation(
    'contactCardCheck',
    'start',
    'end',
    'contactId',
    'projectId',
    'tableSetting',
    'loadOptions',
  );
  readonly productCard = this.operation(
    'productCard',
    'start',
    'end',
    'productId',
    'projectId',
    'tab',
    'showSubUnit',
    'tableSetting',
  );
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
    'tableSetting',
  );
  readonly invoiceBySalesman = this.operation(
    'invoiceBySalesman',
    'kind',
    'start',
    'end',
    'invoiceType',
    'projectId',
    'salesmanId',
    'loadOptions',
    'tableSetting',
  );
  readonly inventory = this.operation('inventory', 'start', 'end', 'projectId', 'type', 'gridOptions', 'tableSetting');
  readonly invoiceProductQuantity = this.operation('invoiceProductQuantity', 'idList', 'gridOptions', 'tableSetting');
  readonly taxCollect = this.operation('taxCollect', 'tableSetting', 'loadOptions');
  readonly installmentAgreementList = this.operation('installmentAgreementList', 'loadOptions', 'tableSetting');
  readonly installmentReport = this.operation(
    'installmentReport',
    'start',
    'end',
    'report',
    'gridOptions',
    'tableSetting',
  );

  /** `asked` is the body of the report's own read. */
  report(business: Business, year: Year, name: FurtherReport, asked: object, gridOptions: Grid, tableSetting: Table) {
    return this.send(business, year, name, { ...asked, gridOptions, tableSetting });
  }

  private list(path: string) {
    return this.operation(path, 'title', 'loadOptions', 'tableSetting', 'idList');
  }
}
