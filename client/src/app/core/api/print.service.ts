/*
 * Asks the server for printed files, each under a path of its own. The fields are functions made
 * by the inherited `file`, which keeps the path and takes the business, the year and the members
 * named for that path. The methods stand where more is needed: a path chosen by type or name, or a
 * default value. Both ways end in the inherited `send`, which adds the header and `asksFirst` and
 * gives null for an empty file.
 */
import { Injectable } from '@angular/core';
import type { Asked } from '@common/calls/described';
import { InvoiceType } from '@common/enums';
import type { TableSettingRecord } from '@common/print/table-setting';
import type { Business } from '../models/business';
import type { Year } from './caller';
import { FileApi, type FurtherReport, type Grid, type ReportQuestion } from './file-api';

/**
 * `as const` keeps each path a literal, which `send` needs for its `Path` parameter; as plain
 * strings they wouldn't compile. `invoice` looks the path up by type, so a new type of invoice
 * needs an entry here.
 */
const invoicePaths = {
  [InvoiceType.Sales]: 'print/saleInvoice',
  [InvoiceType.Bill]: 'print/billInvoice',
  [InvoiceType.SalesReturn]: 'print/salesReturnInvoice',
  [InvoiceType.PurchaseReturn]: 'print/purchaseReturnInvoice',
  [InvoiceType.Wastage]: 'print/wastageInvoice',
} as const;

/** Asks the server for PDFs. No ids in a list mean all that match. */
@Injectable({ providedIn: 'root' })
export class PrintService extends FileApi {
  /**
   * The default stands before the spread, so an id that is given wins: `{ id: 7 }` goes out with
   * id 7, and a question without an id goes out with 0. An id that is present but undefined would
   * replace the 0 as well.
   */
  invoice(business: Business, year: Year, type: InvoiceType, asked: Asked<'print/saleInvoice'>) {
    return this.send(business, year, invoicePaths[type], { id: 0, ...asked });
  }

  /** Prints records by a designed template; as `labels` they follow one another on the page. */
  readonly template = this.file('print/template');
  /**
   * Nothing is sent while these fields are set. The path is checked against `Path` at compile
   * time, and it decides which members the function takes.
   */
  readonly warehouseReceipt = this.file('print/warehouseReceipt');
  readonly document = this.file('print/document');
  readonly documentAggregation = this.file('print/documentAggregation');
  readonly receipt2 = this.file('print/receipt2');
  readonly payment2 = this.file('print/payment2');
  readonly installmentAgreement = this.file('print/installmentAgreement');
  readonly transfer = this.file('print/transfer');
  readonly stockTaking = this.file('print/stockTaking');
  readonly salary = this.file('print/salary');
  readonly payroll = this.file('print/payroll');
  readonly addressLabel = this.file('print/addressLabel');
  readonly barcode = this.file('print/barcode');
  readonly quantityBarcode = this.file('print/quantityBarcode');

  /**
   * From here on the calls print lists of records rather than single ones.
   */
  readonly salesList = this.file('print/salesList');
  readonly billList = this.file('print/billList');
  readonly salesReturnList = this.file('print/salesReturnList');
  readonly purchaseReturnList = this.file('print/purchaseReturnList');
  readonly wastageList = this.file('print/wastageList');
  readonly contacts = this.file('print/contacts');
  readonly documentList = this.file('print/documentList');
  readonly documentAggregationList = this.file('print/documentAggregationList');
  readonly receiveList = this.file('print/receiveList');
  readonly payList = this.file('print/payList');
  readonly transferList = this.file('print/transferList');
  readonly warehouseReceiptList = this.file('print/warehouseReceiptList');
  readonly products = this.file('print/products');
  readonly stockTakingList = this.file('print/stockTakingList');
  readonly receiveItemsList = this.file('print/receiveItemsList');
  readonly payItemsList = this.file('print/payItemsList');
  readonly receivedChecksList = this.file('print/receivedChecksList');
  readonly paidChecksList = this.file('print/paidChecksList');
  readonly warehouseInventory = this.file('print/warehouseInventory');

  /**
   * The names `journal1` and `journal2` are those of the paths, so the two can't be swapped or
   * renamed here without changing what is asked for.
   */
  readonly balanceSheet = this.file('print/balanceSheet');
  readonly profitAndLoss = this.file('print/profitAndLoss');
  readonly capitalStatement = this.file('print/capitalStatement');
  readonly journal1 = this.file('print/journal1');
  readonly journal2 = this.file('print/journal2');

  /**
   * The status is an empty string unless the question brings one, by the same order of default and
   * spread as in `invoice`.
   */
  ledger(business: Business, year: Year, asked: Asked<'print/ledger'>) {
    return this.send(business, year, 'print/ledger', { status: '', ...asked });
  }

  /**
   * A report that is exported under the same name can be printed by `report` too; these fields are
   * for callers that use the name directly.
   */
  readonly trialBalance = this.file('print/trialBalance');
  readonly debtorsCreditors = this.file('print/debtorsCreditors');
  readonly contactCard = this.file('print/contactCard');
  readonly contactCardCheck = this.file('print/contactCardCheck');
  readonly productCard = this.file('print/productCard');
  readonly taxReport = this.file('print/taxReport');
  readonly invoiceBySalesman = this.file('print/invoiceBySalesman');
  readonly inventory = this.file('print/inventory');
  readonly invoiceProductQuantity = this.file('print/invoiceProductQuantity');
  readonly taxCollect = this.file('print/taxCollect');
  readonly installmentAgreementList = this.file('print/installmentAgreementList');
  readonly installmentReport = this.file('print/installmentReport');

  /**
   * `Name` ties the question to the report, so the members of one report can't be sent with the
   * name of another. Only names that have both a print and an export path are accepted.
   */
  report<Name extends FurtherReport>(
    business: Business,
    year: Year,
    name: Name,
    asked: ReportQuestion<Name>,
    gridOptions: Grid,
    tableSetting: TableSettingRecord | null,
  ) {
    // The grid's state and the table setting come after the spread, so they win over members of
    // the same name in the question. Either may be null and is then sent as null, not left out.
    return this.send(business, year, `print/${name}`, { ...asked, gridOptions, tableSetting });
  }
}
