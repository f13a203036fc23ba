import type { Texts } from './texts';

/** Texts of the area documents. */
export const documents = {
  'Account-Are-You-Sure': ['این حساب حذف شود؟', 'Delete this account?'],
  'Account-Delete-Title': ['حذف حساب', 'Delete account'],
  'Account-Edit-Title': ['ویرایش حساب', 'Edit account'],
  'Account-Group': ['گروه حساب', 'Account group'],
  'Account-New-Title': ['حساب جدید', 'New account'],
  'Account-With-Transaction': ['حساب‌های دارای گردش', 'Accounts with transactions'],
  'Can-Not-Delete-Automatic-Documents': [
    'سند خودکار را نمی‌توان حذف کرد. فاکتور یا دریافت و پرداخت آن را حذف کنید.',
    'An automatic document cannot be deleted. Delete its invoice, receipt or payment instead.',
  ],
  'Chart-Of-Accounts': ['کدینگ حساب‌ها', 'Chart of accounts'],
  'Document-Aggregation': ['اسناد تجمیعی', 'Aggregated documents'],
  'Lock-Documents': ['قفل کردن اسناد', 'Lock documents'],
  'Main-Account': ['حساب کل', 'Parent account'],
  'Merge-Account-In': ['ادغام در حساب', 'Merge into'],
  OtherAccounts: ['سایر حساب‌ها', 'Other accounts'],
  'Print-Document': ['چاپ سند', 'Print documents'],
  'Select-Account': ['انتخاب حساب', 'Select account'],
  SelectNone: ['هیچ‌کدام', 'None'],
  'Sort-Documents-Are-You-Sure': [
    'اسناد به ترتیب تاریخ دوباره شماره‌گذاری شوند؟',
    'Renumber all documents in the order of their dates?',
  ],
  'Unlock-Documents': ['باز کردن قفل اسناد', 'Unlock documents'],
} satisfies Texts;
