import type { Texts } from './texts';

/** Texts of the area warehouse. */
export const warehouse = {
  'Accounting-Quantity': ['موجودی حسابداری', 'Quantity in the books'],
  'All-Inventory': ['موجودی همهٔ انبارها', 'Inventory of all warehouses'],
  Consumption: ['مصرف', 'Consumption'],
  'Delete-Old-Receipts': ['حذف رسیدهای قبلی این فاکتور', 'Delete this invoice’s earlier receipts'],
  'DestinationWarehouse-Must-Be-Different-From-Warehouse': [
    'انبار مقصد باید با انبار مبدأ فرق داشته باشد.',
    'The destination must be another warehouse.',
  ],
  'Final-Quantity': ['موجودی نهایی', 'Final quantity'],
  Finished: ['پایان‌یافته', 'Finished'],
  'First-Count': ['شمارش اول', 'First count'],
  'Initial-Quantity': ['موجودی اولیه', 'Initial quantity'],
  Person: ['مسئول شمارش', 'Counted by'],
  'Print-Warehouse-Receipt': ['چاپ رسید انبار', 'Print warehouse receipts'],
  Production: ['تولید', 'Production'],
  'Second-Count': ['شمارش دوم', 'Second count'],
  'Select-Warehouse-Receipt-Type': ['رسید انبار جدید', 'New warehouse receipt'],
  'Start-Over': ['بازگشایی', 'Reopen'],
  'Third-Count': ['شمارش سوم', 'Third count'],
  'Update-Initial-Quantity': ['به‌روزرسانی موجودی اولیه', 'Update initial quantities'],
  'Update-Initial-Quantity-Are-You-Sure': [
    'موجودی اولیه با موجودی کنونی انبار جایگزین شود؟',
    'Replace the initial quantities with the present stock?',
  ],
  'Warehouse-Amount-Hint': ['(ارزش موجودی این انبار)', '(value of the stock in this warehouse)'],
  'Warehouse-Quantity': ['موجودی انبار', 'Quantity in the warehouse'],
  'Warehouse-Receipt-Saved': ['رسید انبار ذخیره شد.', 'Warehouse receipt saved.'],
  'Warehouse-Receipt-Type': ['نوع رسید انبار', 'Warehouse receipt type'],
  'Warehouse-Saved': ['انبار ذخیره شد.', 'Warehouse saved.'],
} satisfies Texts;
