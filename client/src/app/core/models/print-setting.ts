import { fill, type Json } from './model';

/**
 * The settings with which the business prints each kind of record. An empty paper size is none chosen; margins are top,
 * right, bottom and left in millimetres, "10,10,10,10"; signatures are the captions of up to five boxes.
 */
export class PrintSetting {
  // The paper sizes are message keys too.
  static readonly A4_Portrait = 'A4-Portrait';
  static readonly A4_Landscape = 'A4-Landscape';
  static readonly A5_Portrait = 'A5-Portrait';
  static readonly A5_Landscape = 'A5-Landscape';
  static readonly Thermal_8cm = '8cm-Thermal-Paper';

  documentTitle = '';
  documentPaperSize = '';
  showDocumentDateTime = false;
  showDocumentSignatures = false;
  documentSignatures: string[] = [];
  documentMargins = '';
  documentFooter = '';

  receiptTitle = '';
  receiptPaperSize = '';
  showReceiptDateTime = false;
  showReceiptSignatures = false;
  receiptSignatures: string[] = [];
  receiptMargins = '';
  receiptFooter = '';
  showContactBalanceInReceipt = false;

  paymentTitle = '';
  paymentPaperSize = '';
  showPaymentDateTime = false;
  showPaymentSignatures = false;
  paymentSignatures: string[] = [];
  paymentMargins = '';
  paymentFooter = '';
  showContactBalanceInPayment = false;

  invoiceTitle = '';
  invoicePaperSize = '';
  showInvoiceSignatures = false;
  invoiceSignatures: string[] = [];
  invoiceMargins = '';
  invoiceFooter = '';

  draftInvoiceTitle = '';
  draftInvoicePaperSize = '';
  showDraftInvoiceSignatures = false;
  draftInvoiceSignatures: string[] = [];
  draftInvoiceMargins = '';
  draftInvoiceFooter = '';

  warehouseReceiptInTitle = '';
  warehouseReceiptOutTitle = '';
  showWarehouseReceiptSignatures = false;
  warehouseReceiptSignatures: string[] = [];
  warehouseReceiptMargins = '';
  warehouseReceiptFooter = '';

  stockTakingTitle = '';
  stockTakingPaperSize = '';
  showStockTakingDateTime = false;
  showStockTakingSignatures = false;
  stockTakingSignatures: string[] = [];
  stockTakingMargins = '';
  stockTakingFooter = '';

  complexScript = false;
  showDateTime = true;
  showFinancialYear = true;

  constructor(json?: Json) {
    fill(this, json);
  }
}
