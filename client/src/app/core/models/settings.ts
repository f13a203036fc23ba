import { AccountType } from '@common/enums';
import { Account } from './account';
import { Bank } from './bank';
import { Contact } from './contact';
import { fill, reduce, type Json } from './model';

const accounts = {
  salesReceiptAccount: Account,
  salesReturnPaymentAccount: Account,
  billPaymentAccount: Account,
  purchaseReturnReceiptAccount: Account,
  contactReceiptAccount: Account,
  contactPaymentAccount: Account,
};

/** The accounts that are booked when invoices are settled and when contacts pay or are paid. */
export class DefaultAccountsSetting {
  salesReceipt: AccountType | null = null;
  salesReturnPayment: AccountType | null = null;
  billPayment: AccountType | null = null;
  purchaseReturnReceipt: AccountType | null = null;
  contactReceipt: AccountType | null = null;
  contactPayment: AccountType | null = null;
  salesReceiptAccount: Account | null = null;
  salesReturnPaymentAccount: Account | null = null;
  billPaymentAccount: Account | null = null;
  purchaseReturnReceiptAccount: Account | null = null;
  contactReceiptAccount: Account | null = null;
  contactPaymentAccount: Account | null = null;

  constructor(json?: Json) {
    fill(this, json, { links: accounts });
  }

  toObjectId() {
    return reduce(this, { ids: Object.keys(accounts) as (keyof typeof accounts)[] });
  }
}

export class InvoiceSetting {
  updateSalesPrice = false;
  updatePurchaseCost = false;
  allowNegativeQuantity = true;
  separateDraftInvoices = false;
  allowSaveWhenNoCredit = true;
  defaultContact: Contact | null = null;
  /** The member's own default contact, which comes before the business's. */
  userDefaultContact: Contact | null = null;
  enableSerialNumber = false;
  serialNumberPlace = 'Description';
  showLowSalesPriceAlert = false;
  showUpdateSalesPrice = false;
  hasSpecialCharactersInBarcodes = false;
  salesmanRequired = false;
  hideZeroOrNegativeQuantity = false;
  allowAddDuplicateRows = true;
  disableTax = false;
  editTime = 0;
  enableOnlineInvoice = false;
  payPingAttached = false;
  onlineInvoiceBank: Bank | null = null;
  onlineInvoiceCredit = 0;
  deleteDraftInvoiceAfterApprove = false;
  showProfit = false;

  constructor(json?: Json) {
    fill(this, json, { links: { defaultContact: Contact, userDefaultContact: Contact, onlineInvoiceBank: Bank } });
  }

  toIdObject() {
    return reduce(this, { ids: ['defaultContact', 'userDefaultContact', 'onlineInvoiceBank'] });
  }
}

export interface WarehouseSetting {
  allowNegativeQuantity: boolean;
}

export interface ProductSetting {
  /** The business's price lists beside the sales price. */
  priceList: {
    title: string;
    currency: string;
    /** The title by which prices and contacts know the list while its title is edited. */
    was?: string;
  }[];
  /** The titles of all lists as they are stored, by which the server knows those that were deleted. */
  titles?: string[];
  barcodeTemplates: string[];
}

/** The details that the tax office's system asks for when invoices are sent to it. */
export interface TaxCollectSetting {
  /** The id of the business's tax memory at the tax office. */
  memoryId: string;
}

/** The tax office's knowledge of the business. */
export class TaxpayerInfo {
  companyNameField = '';
  oldEconomicNoField = '';
  newEconomicNoField = '';
  nationalCodeField = '';
  taxPayerTypeField = '';
  postalCodeField = '';
  telCodeField = '';
  telNoField = '';
  faxNoField = '';
  registrationNoField = '';
  address = '';
  shahrCode = 0;
  edareKolCode = 0;
  userName = '';
  sabteNam = 0;
  moadyName = '';
  tabeiat = 0;
  mobileNo = '';
  year = 0;
  season = 0;

  constructor(json?: Json) {
    fill(this, json);
  }
}
