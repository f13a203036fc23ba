import type { Texts } from './texts';

/** Texts of the area invoices. */
export const invoices = {
  'Added-To-Total': ['به مبلغ کل اضافه می‌شود', 'Added to the total'],
  'Additions-And-Deductions': ['اضافات و کسورات', 'Additions and deductions'],
  'All-Rows': ['همهٔ ردیف‌ها', 'All rows'],
  'Approved-Next': ['تأیید و فاکتور بعدی', 'Approve and start next'],
  'Calculate-Unit-Price': ['محاسبهٔ قیمت', 'Calculate price'],
  Excel: ['اکسل', 'Excel'],
  ImportFromExcel: ['ورود از اکسل', 'Import from Excel'],
  'Discount-Of-Other-Contact': [
    'تخفیف طرف حساب قبلی از فاکتور برداشته شد.',
    'The discount of the earlier contact has been taken off the invoice.',
  ],
  'Invoice-Above-Credit': [
    'این فاکتور از اعتبار مالی مشتری بیشتر است.',
    'This invoice is above the customer’s credit limit.',
  ],
  'Invoice-Currency-Is-Fixed': [
    'این فاکتور دریافت یا پرداخت دارد و واحد پول آن تغییر نمی‌کند.',
    'This invoice has a receipt or payment, so its currency cannot change.',
  ],
  'Invoice-Deductions-Too-Large': [
    'کسورات از مبلغ فاکتور بیشتر است.',
    'The deductions are larger than the amount of the invoice.',
  ],
  'Invoice-Discount-Not-Allowed': ['{0}: مجوز دادن تخفیف را ندارید.', '{0}: you are not allowed to give discounts.'],
  'Invoice-Has-No-Lines': [
    'فاکتور هیچ ردیفی ندارد. دست‌کم یک ردیف وارد کنید.',
    'The invoice has no lines. Enter at least one.',
  ],
  'Invoice-Has-Payment-With-Different-Contact': [
    'این فاکتور پرداختی به نام شخص دیگری دارد. آن را هم اصلاح کنید.',
    'This invoice has a payment to another contact. Correct the payment too.',
  ],
  'Invoice-Number-Is-Taken': [
    'فاکتور دیگری این شماره را دارد. شمارهٔ دیگری وارد کنید.',
    'Another invoice has this number. Enter another one.',
  ],
  'Invoice-Price-Not-Allowed': ['{0}: مجوز تغییر قیمت را ندارید.', '{0}: you are not allowed to change prices.'],
  'Invoice-Tools': ['ابزارهای فاکتور', 'Invoice tools'],
  'Last-Purchase-Cost': ['آخرین خرید', 'Last purchase'],
  'Last-Sales-Price': ['آخرین فروش', 'Last sale'],
  'Last-Sales-Price-To-Contact': ['آخرین فروش به این مشتری', 'Last sale to this customer'],
  'Line-Amount-Below-Zero': [
    'قیمت، تخفیف و مالیات نمی‌توانند منفی باشند.',
    'Price, discount and tax cannot be below 0.',
  ],
  'Line-Discount-Too-Large': ['تخفیف از مبلغ ردیف بیشتر است.', 'The discount is larger than the amount of the line.'],
  'Line-Needs-Quantity': ['تعداد باید بیشتر از صفر باشد.', 'The quantity must be more than 0.'],
  'Never-Sold': ['تاکنون فروخته نشده', 'Never sold'],
  'No-Product-In-Sheet': [
    'هیچ کالایی با کدها یا بارکدهای این فایل پیدا نشد.',
    'No product has the codes or barcodes of this file.',
  ],
  'No-Unit-Price': ['ردیف‌های بدون قیمت', 'Rows without a price'],
  'Percent-Or-Amount': ['درصد یا مبلغ (کلید ٪)', 'Percent or amount (key %)'],
  'Select-From-Category': ['انتخاب از دسته‌بندی', 'From categories'],
  'Selected-Row': ['ردیف انتخاب‌شده', 'Selected row'],
  'Sheet-Rows-Left-Out': [
    'این ردیف‌های فایل وارد نشدند، چون کالایی با کد آن‌ها پیدا نشد: {0}',
    'These rows of the file were left out, as no product has their code: {0}',
  ],
  'Taken-Off-Total': ['از مبلغ کل کم می‌شود', 'Taken off the total'],
} satisfies Texts;
