import { ActionType } from './enums';
import type { Translator } from './localization/translator';

/** The records whose names in actions differ from those on the screen. */
const objects: Record<string, string> = {
  OpeningBalance: 'Opening-Balance',
  Sales: 'Sales-Invoice',
  Bill: 'Bill-Invoice',
  SalesReturn: 'Sales-Return-Invoice',
  PurchaseReturn: 'Purchase-Return-Invoice',
  Shareholders: 'Share-Holders',
  Document: 'Document-Title',
  MoneyTransfer: 'Transfer',
  WarehouseReceipt: 'Warehouse-Receipt',
  StockTaking: 'Stock-Taking',
  Payment: 'Log-Payment',
  Receipt: 'Log-Receipt',
  InstallmentAgreement: 'Installment-Agreement',
  DocumentAggregation: 'Document-Aggregation-Title',
  DiscountItems: 'Discount-Items',
  PriceListPage: 'Price-List-Page',
  Sms: 'SMS',
};

/** Actions whose texts are not put together from a verb and a record. */
const whole: Partial<Record<keyof typeof ActionType, string>> = {
  StockTakingStart: 'Stock-Taking-Start-Over',
  StockTakingFinish: 'Stock-Taking-Finish',
  CloseFinancialYear: 'Close-Fiscal-Year',
  DeleteFinancialYear: 'Delete-Fiscal-Year',
  ReceivedCheckClear: 'Clear-Received-Check',
  ReceivedCheckDeposit: 'Deposit-Check',
  ReceivedCheckRefund: 'Refund-Received-Check',
  ReceivedCheckDeleteDocuments: 'Change-To-Normal',
  PaidCheckClear: 'Clear-Paid-Check',
  PaidCheckRefund: 'Refund-Paid-Check',
  PaidCheckDeleteDocuments: 'Change-To-Normal',
  SmsDeleteAll: 'SMS-Delete-All',
  SmsSend: 'SMS-Send',
  SmsSetting: 'SMS-Panel',
  OnlineInvoicePayment: 'Online-Payment',
  OnlinePayment: 'Online-Payment',
  ChangePassword: 'Change-Password',
  FinancialSetting: 'Financial-Settings',
  PrintSetting: 'Print-Settings',
  BusinessSetting: 'Business-Information',
  Login: 'Login',
  Logout: 'Logout',
  CreateBusiness: 'Create-Business-Log',
  ContactMerge: 'Merge-Transaction',
  ProductTaxRate: 'Tax-Rate',
  ArchiveUpload: 'ArchiveUpload',
  ArchiveDelete: 'ArchiveDelete',
  JoinBusiness: 'Join-Business-Log',
  QuitBusiness: 'Quit-Business-Log',
  TaxCollectAddInvoice: 'Tax-Collect-Add-Invoice',
  TaxCollectDeleteInvoice: 'Tax-Collect-Delete-Invoice',
  TaxCollectSend: 'Send-To-Tax-Office',
  TaxCollectChangeStatus: 'Tax-Collect-Change-Status',
  InstallmentAgreementAction: 'Installment-Agreement-Action',
  Inquiry: 'Inquiry',
  AccountMerge: 'Merge-Account',
};

/** All other actions are named by a verb and a record: "ContactSave", "AddUser". */
const verbs: [pattern: RegExp, verb: string][] = [
  [/ChangeStatus$/, 'Log-Change-Status'],
  [/^Import/, 'Import'],
  [/^Export/, 'Export'],
  [/Delete$|^Remove/, 'Delete'],
  [/^Add/, 'Add'],
  [/Edit$/, 'Edit'],
  [/Save$/, 'Log-Save'],
];

/** What an entry of the action log says was done. */
export function actionName(action: ActionType, translator: Translator): string {
  const name = ActionType[action] as keyof typeof ActionType | undefined;
  if (!name) return translator.convertDigits(String(action));
  if (whole[name]) return translator.translate(whole[name]);
  const found = verbs.find(([pattern]) => pattern.test(name));
  if (!found) return name;
  const key = name.replace(found[0], '');
  // Within the line a name needs no capital letter, unless it is all capitals like "SMS".
  const record = translator.translate(objects[key] ?? key).replace(/^[A-Z](?![A-Z])/, (first) => first.toLowerCase());
  return `${translator.translate(found[1])} ${record}`;
}
