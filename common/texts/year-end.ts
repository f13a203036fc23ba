import type { Texts } from './texts';

/** Texts of the area year-end. */
export const yearEnd = {
  'Accounting-Amount': ['ارزش دفتری', 'Book value'],
  'Accounts-Not-Adding-Up': [
    'ماندهٔ این حساب‌ها روی هم صفر نیست: {0}',
    'The balances of these accounts do not add up to zero: {0}',
  ],
  'Actual-Amount': ['ارزش واقعی', 'Actual value'],
  'Balance-Sheet-Is-Not-Balance': ['ترازنامه تراز نیست.', 'The balance sheet does not balance.'],
  'Bank-Balance-Is-Credit': ['ماندهٔ یکی از حساب‌های بانکی بستانکار است.', 'A bank account has a credit balance.'],
  Capital: ['سرمایه', 'Capital'],
  'Cash-Balance-Is-Credit': ['ماندهٔ یکی از صندوق‌ها بستانکار است.', 'A cash desk has a credit balance.'],
  ChecksInCollection: ['اسناد در جریان وصول', 'Checks in collection'],
  'Close-Are-You-Sure': [
    'سال مالی بسته شود؟ پس از آن اسناد این سال را نمی‌توان تغییر داد.',
    'Close the fiscal year? Its documents cannot be changed afterwards.',
  ],
  'Close-Year-Info': [
    'با بستن سال مالی، سود یا زیان محاسبه می‌شود، حساب‌ها بسته می‌شوند و مانده‌ها به سال بعد می‌روند.<br><b>پیش از این کار نسخهٔ پشتیبان بگیرید.</b>',
    'Closing the fiscal year works out the profit or loss, closes the accounts and carries their balances over to the next year.<br><b>Create a backup first.</b>',
  ],
  'Close-Year-Tax-Info': [
    'مالیات عملکرد این سال را وارد کنید. اگر هنوز مشخص نیست، صفر بگذارید.',
    'Enter the income tax for this year. Leave it at zero if it is not known yet.',
  ],
  'Closing-Document': ['سند اختتامیه', 'Closing document'],
  'Closing-Documents-Exist': [
    'سند اختتامیه از قبل وجود دارد. آن را حذف کنید: {0}',
    'Closing documents already exist. Delete them: {0}',
  ],
  'Create-Contact-Balance-Document': ['ساخت سند ماندهٔ اشخاص', 'Create a contact balance document'],
  'Create-For-All': ['ساخت سند برای همه', 'Create for all'],
  'Create-For-Selected-Rows': ['ساخت سند برای انتخاب‌شده‌ها', 'Create for selected'],
  'Currency-Amount': ['مبلغ ارزی', 'Currency amount'],
  'Currency-Balance': ['ماندهٔ ارزی', 'Currency balance'],
  'Division-Exceeds-Result': [
    'مالیات و مبلغ تقسیم با سود یا زیان کنونی سال نمی‌خواند. صفحه را دوباره باز کنید.',
    'The tax and the divided amount do not fit the year’s present result. Open the page again.',
  ],
  'Exchange-Rates-Saved': ['نرخ ارز ذخیره شد.', 'Exchange rates saved.'],
  'Exchange-Rate-May-Be-Old': [
    'نرخ {0} تازه نشد. نرخ پیشین به کار رفت: {1}',
    'The rate for {0} could not be renewed. The earlier one is used: {1}',
  ],
  'Exchange-Rate-Is-Missing': [
    'نرخ {0} ثبت نشده است. ابتدا آن را در جدول نرخ ارز وارد کنید.',
    'There is no rate for {0}. Enter it in the exchange rates first.',
  ],
  'Exchange-Rate-Taken': [
    'نرخ {0} اکنون {1} است. مبلغ‌ها را بررسی کنید و دوباره ذخیره کنید.',
    'The rate for {0} is {1} now. Check the amounts, and save again.',
  ],
  'Financial-Year-Closed-Before': [
    'این سال مالی بسته شده است؛ به احتمال زیاد با درخواست پیشین شما که پاسخ آن نرسید. آنچه پس از آن تغییر داده‌اید در آن نیست.',
    'This fiscal year is closed, probably by your earlier request, whose answer was lost. What you changed since then is not in it.',
  ],
  'Financial-Year-Closed-Successfully': [
    'سال مالی بسته شد و سال جدید آماده است.',
    'The fiscal year is closed and the new one is ready.',
  ],
  'In-Credit': [
    'حساب‌های با ماندهٔ بستانکار: {0}. دریافت‌های ثبت‌نشده را ثبت کنید؛ اضافه‌برداشت از بانک را با یک سند به حساب بدهی ببرید.',
    'Accounts with a credit balance: {0}. Enter the money that is missing; move an overdraft to a liability account with a document.',
  ],
  'Inventory-Differs-From-Stock': [
    'ماندهٔ حساب موجودی کالا با ارزش کالاها برابر نیست. «سند اصلاح موجودی کالا» را بسازید.',
    'The inventory account differs from the value of the stock. Create an inventory adjustment.',
  ],
  LegalReserve: ['اندوختهٔ قانونی', 'Legal reserve'],
  'Net-Profit-After-Tax': ['سود خالص پس از مالیات', 'Net profit after tax'],
  'New-Financial-Year-Information': ['سال مالی جدید', 'New fiscal year'],
  NotesPayable: ['اسناد پرداختنی', 'Notes payable'],
  NotesReceivable: ['اسناد دریافتنی', 'Notes receivable'],
  'Opening-Balance-Is-Fixed': [
    'ماندهٔ افتتاحیهٔ این سال از سال قبل آمده است. برای تغییر آن، ویرایشش را در تنظیمات مالی مجاز کنید.',
    'This opening balance came from the year before. To change it, allow that in the financial settings.',
  ],
  'Opening-Balance-Is-Locked': [
    'سند افتتاحیه قفل است. برای تغییر ماندهٔ افتتاحیه، قفل آن را در رایانه، در صفحهٔ «اسناد» باز کنید.',
    'The opening document is locked. To change the opening balance, unlock it on a computer, on the page “Documents”.',
  ],
  'Opening-Balance-Not-Found': ['ماندهٔ افتتاحیه هنوز ثبت نشده است.', 'The opening balance has not been entered yet.'],
  'Opening-Balance-Has-Twice': [
    'این موارد در چند ردیف آمده‌اند و همهٔ آن ردیف‌ها با هم جمع می‌شوند: {0}. با این حال ذخیره شود؟',
    'These stand in several rows, which are added up: {0}. Save all the same?',
  ],
  'Opening-Balance-Partly-Closed': [
    'به بخشی از ماندهٔ افتتاحیه دسترسی ندارید، پس این جمع‌ها با هم برابر نیستند.',
    'You have no access to a part of the opening balance, so these sums do not balance.',
  ],
  'Opening-Document': ['سند افتتاحیه', 'Opening document'],
  'Opening-Is-On-Balance-Sheet': [
    'ماندهٔ افتتاحیه فقط حساب‌های ترازنامه را دارد. حسابی از دارایی‌ها، بدهی‌ها یا حقوق صاحبان سهام انتخاب کنید.',
    'The opening balance holds accounts of the balance sheet only. Select one of the assets, liabilities or equity.',
  ],
  OtherAssets: ['سایر دارایی‌ها', 'Other assets'],
  OtherLiabilities: ['سایر بدهی‌ها', 'Other liabilities'],
  'Petty-Cash-Balance-Is-Credit': ['ماندهٔ یکی از تنخواه‌ها بستانکار است.', 'A petty cash fund has a credit balance.'],
  'Product-Is-Not-Tracked': [
    'موجودی «{0}» کنترل نمی‌شود. ردیف آن را حذف کنید.',
    'The inventory of “{0}” is not tracked. Delete its row.',
  ],
  'Product-Quantity-Is-Negative': ['موجودی یکی از کالاها منفی است.', 'A product has negative stock.'],
  'Profit-Division-Document': ['مالیات و تقسیم سود یا زیان سال', 'Tax and division of the year’s result'],
  'Profit-Loss-Account-Error': [
    'تفصیلی این حساب باید «شخص» باشد. حساب دیگری انتخاب کنید.',
    'This account must have contacts as sub-accounts. Select another one.',
  ],
  'Profit-Loss-Account-Info': [
    'سهم هر سهامدار به کدام حساب برود؟',
    'To which account does each shareholder’s part go?',
  ],
  ProfitAndLoss: ['سود و زیان', 'Profit and loss'],
  'Result-Closing-Document': ['بستن حساب‌های سود و زیان', 'Closing of revenue and expense accounts'],
  'Renewed-Meanwhile': [
    'آنچه این صفحه نشان می‌دهد در این میان تغییر کرده و اکنون تازه شده است. آن را بررسی کنید و دوباره ادامه دهید.',
    'What this page shows has changed meanwhile, and is up to date now. Check it, then go on.',
  ],
  'Revalue-Before-Closing': [
    'ارزش دفتری این حساب‌های ارزی با موجودی آن‌ها نمی‌خواند: {0}. ابتدا «سند تسعیر ارز» را ثبت کنید (منوی حسابداری).',
    'The book value of these accounts in foreign currency does not fit the money in them: {0}. First create the “Currency revaluation” (menu Accounting).',
  ],
  'Rows-Have-Several-Rates': ['ردیف‌ها با چند نرخ ثبت شده‌اند.', 'The rows were booked at several rates.'],
  RetainedEarnings: ['سود (زیان) انباشته', 'Retained earnings'],
  'Unable-To-Close-Financial-Year': [
    'سال مالی بسته نشد. ابتدا این موارد را اصلاح کنید:',
    'The fiscal year was not closed. Correct the following first:',
  ],
  'Stock-Below-Zero-Of': ['کالاهای با موجودی منفی: {0}', 'Products whose stock is below zero: {0}'],
  'Unbalanced-Documents': ['سندهای ناتراز: شمارهٔ {0}', 'Documents that do not balance: no. {0}'],
  'Draft-Invoices': ['فاکتورهای پیش‌نویس', 'Draft invoices'],
  'Draft-Invoices-Info': [
    'پس از بستن سال نمی‌توان آن‌ها را تأیید کرد و در حساب هیچ سالی نمی‌آیند.',
    'Once the year is closed, nobody can approve them, and the books of no year will have them.',
  ],
  'Open-Stock-Takings': ['انبارگردانی‌های تمام‌نشده', 'Stock counts that are not finished'],
  'Open-Stock-Takings-Info': [
    'پس از بستن سال نمی‌توان آن‌ها را پایان داد و مغایرت‌هایشان در هیچ سالی ثبت نمی‌شود.',
    'Once the year is closed, nobody can finish them, and no year will have their differences.',
  ],
  'Undelivered-Invoices': ['فاکتورهای بدون رسید کامل انبار', 'Invoices without a complete warehouse receipt'],
  'Undelivered-Invoices-Info': [
    'کالاهای این فاکتورها در سال جدید تحویل‌شده به حساب می‌آید و دیگر نمی‌توان برایشان رسید انبار ثبت کرد.',
    'In the new year their goods count as delivered, and no warehouse receipt can be written for them any more.',
  ],
  'Unsent-Tax-Invoices': ['فاکتورهای ارسال‌نشده به سامانهٔ مودیان', 'Invoices not yet sent to the tax office'],
  'Unsent-Tax-Invoices-Info': [
    'در فهرست سال جدید نمی‌آیند. پس از بستن سال هم می‌توانید آن‌ها را از همین سال بفرستید.',
    'The new year’s list will not show them. Once this year is closed, you can still send them from its list.',
  ],
  'Year-Not-Over': [
    'این سال مالی تا {0} ادامه دارد و پس از بستن، تا آن روز چیزی ثبت نمی‌شود.',
    'This fiscal year runs until {0}: once it is closed, nothing can be booked up to that day.',
  ],
} satisfies Texts;
