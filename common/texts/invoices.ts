import type { Texts } from './texts';

/** Texts of the area invoices. */
export const invoices = {
  'Additions-And-Deductions': ['اضافات و کسورات', 'Additions and deductions'],
  'All-Rows': ['همهٔ ردیف‌ها', 'All lines'],
  'Approved-Next': ['تأیید و فاکتور بعدی', 'Approve and start next'],
  'Calculate-Unit-Price': ['محاسبهٔ قیمت', 'Calculate price'],
  Excel: ['اکسل', 'Excel'],
  ImportFromExcel: ['ورود از اکسل', 'Import from Excel'],
  'Invoice-Has-Payment-With-Different-Contact': [
    'این فاکتور پرداختی به نام شخص دیگری دارد. آن را هم اصلاح کنید.',
    'This invoice has a payment to another contact. Correct the payment too.',
  ],
  'InvoiceItem--Invalid-Unit': [
    'ردیف {0}: این واحد برای کالا تعریف نشده است.',
    'Row {0}: the product does not have this unit.',
  ],
  'InvoiceItem--Invalid-UnitPrice': ['ردیف {0}: قیمت واحد درست نیست.', 'Row {0}: the unit price is not valid.'],
  'Last-Purchase-Cost': ['آخرین خرید', 'Last purchase'],
  'Last-Sales-Price': ['آخرین فروش', 'Last sale'],
  'Last-Sales-Price-To-Contact': ['آخرین فروش به این مشتری', 'Last sale to this customer'],
  'No-Unit-Price': ['ردیف‌های بدون قیمت', 'Lines without a price'],
  'Selected-Row': ['ردیف انتخاب‌شده', 'Selected line'],
  'StockTakingItem--UnitPrice-Must-Be-Greater-Than-0': [
    'ردیف {0}: قیمت واحد باید بیشتر از صفر باشد.',
    'Row {0}: the unit price must be more than 0.',
  ],
  'Transaction--Amount-Must-Be-Greater-Than-0': [
    'ردیف {0}: مبلغ باید بیشتر از صفر باشد.',
    'Row {0}: the amount must be more than 0.',
  ],
  'Transaction--Bank-Not-Allowed': [
    'ردیف {0}: این حساب بانک نمی‌گیرد. بانک را پاک کنید.',
    'Row {0}: this account does not take a bank. Clear the bank.',
  ],
  'Transaction--Bank-Required': ['ردیف {0}: بانک را انتخاب کنید.', 'Row {0}: select a bank.'],
  'Transaction--Cash-Not-Allowed': [
    'ردیف {0}: این حساب صندوق نمی‌گیرد. صندوق را پاک کنید.',
    'Row {0}: this account does not take a cash desk. Clear the cash desk.',
  ],
  'Transaction--Cash-Required': ['ردیف {0}: صندوق را انتخاب کنید.', 'Row {0}: select a cash desk.'],
  'Transaction--Contact-Not-Allowed': [
    'ردیف {0}: این حساب شخص نمی‌گیرد. شخص را پاک کنید.',
    'Row {0}: this account does not take a contact. Clear the contact.',
  ],
  'Transaction--Contact-Required': ['ردیف {0}: شخص را انتخاب کنید.', 'Row {0}: select a contact.'],
  'Transaction--CurrencyAmount-Must-Be-Greater-Than-0': [
    'ردیف {0}: مبلغ ارزی باید بیشتر از صفر باشد.',
    'Row {0}: the currency amount must be more than 0.',
  ],
  'Transaction--Invalid-Account': [
    'ردیف {0}: حساب درست نیست. حساب دیگری انتخاب کنید.',
    'Row {0}: this account cannot be used. Select another one.',
  ],
  'Transaction--Invalid-Currency': [
    'ردیف {0}: واحد پول با حساب هم‌خوان نیست.',
    'Row {0}: the currency does not fit the account.',
  ],
  'Transaction--PettyCash-Not-Allowed': [
    'ردیف {0}: این حساب تنخواه نمی‌گیرد. تنخواه را پاک کنید.',
    'Row {0}: this account does not take a petty cash. Clear the petty cash.',
  ],
  'Transaction--PettyCash-Required': ['ردیف {0}: تنخواه را انتخاب کنید.', 'Row {0}: select a petty cash.'],
  'Transaction--Product-Not-Allowed': [
    'ردیف {0}: این حساب کالا نمی‌گیرد. کالا را پاک کنید.',
    'Row {0}: this account does not take a product. Clear the product.',
  ],
  'Transaction--Product-Required': ['ردیف {0}: کالا را انتخاب کنید.', 'Row {0}: select a product.'],
  'Transaction--Quantity-Must-Be-Greater-Than-0': [
    'ردیف {0}: تعداد باید بیشتر از صفر باشد.',
    'Row {0}: the quantity must be more than 0.',
  ],
} satisfies Texts;
