/** The kinds of records and labels that designed templates print. */
export enum PrintFormType {
  Invoice = 'invoice',
  WarehouseReceipt = 'warehouse-receipt',
  ProductBarcode = 'product-barcode',
  Document = 'document',
  InstallmentAgreement = 'installment-agreement',
  Receipt = 'receipt',
  Contact = 'contact',
  Product = 'product',
  Check = 'check',
}
