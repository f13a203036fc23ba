import type { Texts } from './texts';

/** Texts of the area invoice-views. */
export const invoiceViews = {
  'Account-Balance': ['ماندهٔ حساب', 'Account balance'],
  'After-Discount': ['مبلغ پس از تخفیف', 'After discount'],
  'Ask-For-Price': ['تماس بگیرید', 'Ask for the price'],
  'Buyer-Signature': ['مهر و امضای خریدار', 'Buyer’s stamp and signature'],
  'By-Installments': ['به‌صورت اقساط', 'By installments'],
  'Draw-Invoice-Number': ['چاپ شمارهٔ فاکتور', 'Print invoice number'],
  'Draw-Receiver': ['چاپ گیرنده', 'Print recipient'],
  'Draw-Sender': ['چاپ فرستنده', 'Print sender'],
  Filter: ['فیلتر', 'Filter'],
  'Form-Buyer': ['مشخصات خریدار', 'Buyer'],
  'Form-Seller': ['مشخصات فروشنده', 'Seller'],
  'Invalid-Invoice-Status': [
    'این فاکتور پیش‌نویس است. ابتدا آن را تأیید کنید.',
    'This invoice is a draft. Approve it first.',
  ],
  'Invoice-Has-Payment': [
    'این فاکتور دریافت یا پرداخت دارد. ابتدا آن را حذف کنید.',
    'This invoice has a receipt or payment. Delete that first.',
  ],
  'Invoice-Has-WarehouseReceipt': [
    'این فاکتور رسید انبار دارد. ابتدا رسید را حذف کنید.',
    'This invoice has a warehouse receipt. Delete the receipt first.',
  ],
  'Invoice-In-Installment-Agreement': [
    'این فاکتور در قرارداد اقساط است. ابتدا آن را از قرارداد بردارید.',
    'This invoice is part of an installment agreement. Take it out of the agreement first.',
  ],
  'Invoice-In-Tax-Collect': [
    'این فاکتور در سامانهٔ مودیان ثبت شده است. ابتدا آن را از فهرست سامانه حذف کنید.',
    'This invoice is among the tax invoices. Remove it from there first.',
  ],
  'Invoice-Settled-By-Receipts': [
    'فاکتور {0} با دریافت یا پرداخت تسویه شده است و علامت آن را تغییر نمی‌دهد. ابتدا دریافت یا پرداخت را حذف کنید.',
    'Invoice {0} is settled by its receipts or payments, whatever its mark. Delete those first.',
  ],
  'Invoice-Is-Draft': [
    'این فاکتور پیش‌نویس است. ابتدا آن را تأیید کنید.',
    'This invoice is a draft. Approve it first.',
  ],
  'Invoice-Return': ['فاکتور برگشت', 'Create return'],
  'Label-Receiver': ['گیرنده', 'To'],
  'Label-Sender': ['فرستنده', 'From'],
  'Mark-As-Not-Paid': ['علامت پرداخت‌نشده', 'Mark as not paid'],
  'Mark-As-Not-Returned': ['علامت برگشت‌نشده', 'Mark as not returned'],
  'Mark-As-Not-Sent': ['علامت ارسال‌نشده', 'Mark as not sent'],
  'Mark-As-Paid': ['علامت پرداخت‌شده', 'Mark as paid'],
  'Mark-As-Returned': ['علامت برگشت‌شده', 'Mark as returned'],
  'Mark-As-Sent': ['علامت ارسال‌شده', 'Mark as sent'],
  'No-Receipt': ['بدون رسید', 'No receipt'],
  'Online-Payment-Canceled': ['از پرداخت انصراف دادید.', 'You canceled the payment.'],
  'Online-Payment-Error-Info': [
    'اگر مبلغ از حسابتان کم شده باشد، بانک آن را <b>حداکثر تا 72 ساعت</b> برمی‌گرداند.',
    'If the money has left your account, the bank will return it <b>within 72 hours</b>.',
  ],
  'Online-Payment-Not-Offered': ['پرداخت آنلاین اکنون ممکن نیست.', 'Online payment is not possible now.'],
  'Paid-Amount': ['مبلغ پرداخت‌شده', 'Amount paid'],
  'Paid-Count': ['تعداد پرداخت‌شده', 'Number paid'],
  'Print-Address': ['چاپ برچسب نشانی', 'Print address labels'],
  'Print-Invoice': ['چاپ فاکتور', 'Print invoices'],
  'Product-Quantity': ['تعداد کالا در فاکتورها', 'Product quantities'],
  Returned: ['برگشت‌شده', 'Returned'],
  'Seller-Signature': ['مهر و امضای فروشنده', 'Seller’s stamp and signature'],
  'Show-Available-Products': ['فقط کالاهای موجود', 'Only products in stock'],
  'Tax-Office-Short': ['مودیان', 'Tax office'],
  'Total-Paid': ['جمع پرداختی', 'Total paid'],
  'Total-Payable': ['مبلغ قابل پرداخت', 'Total payable'],
  'Total-Received': ['جمع دریافتی', 'Total received'],
  'Unable-To-Delete-Because-Invoice-Has-WarehouseReceipt': [
    'این فاکتور رسید انبار دارد. ابتدا رسید را حذف کنید.',
    'This invoice has a warehouse receipt. Delete the receipt first.',
  ],
  'Unable-To-Delete-Because-Invoice-In-Tax-Collect': [
    'این فاکتور در سامانهٔ مودیان ثبت شده است. ابتدا آن را از فهرست سامانه حذف کنید.',
    'This invoice is among the tax invoices. Remove it from there first.',
  ],
  'Unable-To-Delete-Invoice-In-Installment-Agreement': [
    'این فاکتور در قرارداد اقساط است. ابتدا آن را از قرارداد بردارید.',
    'This invoice is part of an installment agreement. Take it out of the agreement first.',
  ],
} satisfies Texts;
