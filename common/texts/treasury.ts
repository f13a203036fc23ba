import type { Texts } from './texts';

/** Texts of the area treasury. */
export const treasury = {
  'Add-Item': ['افزودن ردیف', 'Add line'],
  'Add-Payment-Item': ['افزودن پرداخت', 'Add payment'],
  'Average-Due-Date-Message': ['سررسید میانگین، از تاریخ شروع:', 'Average due date, from the start date:'],
  'Bank-Of-Check': ['بانک چک', 'Check’s bank'],
  'Check-Delete-Documents-Confirm': [
    'سندهای وصول، واگذاری یا برگشت این چک حذف می‌شود و چک به حالت عادی برمی‌گردد. ادامه می‌دهید؟',
    'The documents for clearing, depositing or returning this check will be deleted, and the check will be open again. Do you want to go on?',
  ],
  'Clear-Date': ['تاریخ وصول', 'Clearing date'],
  'Contact-Card2': ['کارت حساب', 'Statement'],
  'Due-Date-Passed': ['سررسید گذشته', 'Overdue'],
  'Payment-Date': ['تاریخ پرداخت', 'Payment date'],
  'Print-Receipt': ['چاپ رسید', 'Print forms'],
  'Refund-Date': ['تاریخ برگشت', 'Return date'],
  'Refund-Spent-Check': ['برگشت چک خرج‌شده', 'Take back endorsed check'],
  'Spend-Bank-Check': ['خرج چک دریافتی', 'Endorsed check'],
  'View-Receipts': ['نمایش دریافت و پرداخت', 'View receipts and payments'],
} satisfies Texts;
