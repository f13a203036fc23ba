import type { Texts } from './texts';

/** Texts of the tax office. */
export const taxOffice = {
  'Change-Invoice-Pattern': ['تغییر الگو', 'Change pattern'],
  'Change-Invoice-Subject': ['تغییر موضوع', 'Change subject'],
  'Change-Invoice-Type': ['تغییر نوع', 'Change type'],
  'Change-Reference': ['تغییر مرجع', 'Change reference'],
  'Change-Serial': ['تغییر سریال', 'Change serial'],
  'Change-Settlement-Method': ['تغییر روش تسویه', 'Change settlement'],
  'Tax-Acceptor-Number': ['شمارهٔ پذیرنده', 'Merchant number'],
  'Tax-Additional-Data': ['اطلاعات اضافی صورت‌حساب', 'Additional invoice data'],
  'Tax-Collect-Is-Empty': [
    'فاکتوری اینجا نیست. در رایانه، فاکتورها را در فهرست فاکتورهای فروش انتخاب کنید و «بیشتر»، «ارسال به سامانهٔ مودیان» را بزنید.',
    'No invoices here. On a computer, select them in the list of sales invoices, then choose “More” and “Send to tax office”.',
  ],
  'Tax-Collect-Of-Earlier-Years': [
    'فاکتورهای سال‌های پیش در فهرست همان سال می‌مانند.',
    'Invoices of earlier years stay in the list of their year.',
  ],
  'Tax-Contract-Id': ['شناسهٔ یکتای ثبت قرارداد فروشنده', 'Seller’s contract registration ID'],
  'Tax-Correction-Deleted': [
    'سازمان مالیاتی این فروش‌ها را به صورت پیشین دارد: {0}. بدون صورت‌حساب اصلاحی همان می‌ماند. حذف شود؟',
    'The tax office has these sales as they were: {0}. Without the correction they stay so. Delete it?',
  ],
  'Tax-Correction-Waits': [
    'این فروش نزد سازمان مالیاتی است. صورت‌حساب اصلاحی آن را از «سامانهٔ مودیان» ارسال کنید.',
    'The tax office has this sale as it was. Send its correction from “Tax invoices”.',
  ],
  'Tax-Errors': ['{0} خطا', 'Errors: {0}'],
  'Tax-Fault-Awaits-Result': [
    'نتیجهٔ ارسال قبلی این فاکتور فروش هنوز نیامده است. ابتدا نتیجهٔ آن را استعلام کنید و سپس این را بفرستید.',
    'The result of what was sent of this sale before has not come yet. Check that result first, then send this.',
  ],
  'Tax-Fault-Buyer': [
    'صورت‌حساب نوع 1 کد اقتصادی یا کد/شناسهٔ ملی خریدار را لازم دارد.',
    'An invoice of type 1 needs the buyer’s economic code or national ID.',
  ],
  'Tax-Fault-Contract': [
    'الگوی پیمانکاری شناسهٔ ثبت قرارداد را لازم دارد.',
    'A contracting invoice needs the contract’s registration ID.',
  ],
  'Tax-Fault-Duplicate': [
    'این فاکتور قبلاً پذیرفته شده است. آن را اصلاحی یا ابطالی بفرستید.',
    'This invoice was accepted before. Send it as a correction or a cancellation.',
  ],
  'Tax-Fault-Memory': [
    'شناسهٔ حافظهٔ مالیاتی در تنظیمات وارد نشده است.',
    'The tax memory ID is missing in the settings.',
  ],
  'Tax-Fault-Payment': [
    'صورت‌حساب نوع 3 شمارهٔ پایانه و شمارهٔ پیگیری را لازم دارد.',
    'An invoice of type 3 needs the terminal number and the tracking number.',
  ],
  'Tax-Fault-Reference': [
    'صورت‌حساب اصلاحی یا ابطالی شمارهٔ مالیاتی مرجع را لازم دارد. ابتدا باید خود فاکتور فروش پذیرفته شود.',
    'A correction or cancellation needs the reference tax ID. The sale itself has to be accepted first.',
  ],
  'Tax-Fault-Return-Subject': [
    'برگشت از فروش را «اصلاحی» بفرستید یا، اگر پیش‌تر «اصلی» ارسال شده است، «ابطالی».',
    'Send a return as a correction or, if it was sent as an original before, as a cancellation.',
  ],
  'Tax-Fault-Seller': [
    'کد اقتصادی یا شناسهٔ ملی کسب‌وکار وارد نشده است.',
    'The business has no economic code or national ID.',
  ],
  'Tax-Fault-Serial': ['این سریال قبلاً به کار رفته است.', 'This serial has already been used.'],
  'Tax-Inquiry': ['استعلام نتیجه', 'Check result'],
  'Tax-Invoice-Is-Locked': [
    'فاکتور {0} به سامانهٔ مودیان ارسال شده است و تغییر، حذف یا ارسال دوباره ندارد.',
    'Invoice {0} is with the tax office. It cannot be changed, deleted or sent again.',
  ],
  'Tax-Needs-Approved-Sale': [
    'فاکتور {0} فروش یا برگشت از فروش تأییدشده نیست و ارسال نمی‌شود.',
    'Invoice {0} is not an approved sale or sales return, so it cannot be sent.',
  ],
  'Tax-Nothing-Is-Left': [
    'همهٔ فاکتور فروش {0} برگشته و در سامانهٔ مودیان ابطال شده است. چیزی برای ارسال نمانده است.',
    'Nothing is left of sale {0} to declare: all of it came back, and it was cancelled at the tax office.',
  ],
  'Tax-Nothing-Is-New': [
    'فاکتورهای انتخاب‌شده همین‌گونه در سامانهٔ مودیان ثبت شده‌اند و چیز تازه‌ای برای ارسال نیست. برای اصلاح یا ابطال یکی از آن‌ها، تنها همان را انتخاب کنید.',
    'The tax office has the selected invoices as they are now, so there is nothing to send. To correct or cancel one of them, select it alone.',
  ],
  'Tax-Nothing-To-Inquire': [
    'استعلام تنها برای فاکتورهای ارسال‌شده است.',
    'Only sent invoices have a result to check.',
  ],
  'Tax-Pattern-Contracting': ['پیمانکاری', 'Contracting'],
  'Tax-Return-Needs-Sale': [
    'فاکتور فروشِ برگشت {0} معلوم نیست. شمارهٔ آن را در «ارجاع» برگشت بنویسید.',
    'Sales return {0} does not say which sale it belongs to. Write the sale’s number under “Reference” in the return.',
  ],
  'Tax-Subject-Cancellation': ['ابطالی', 'Cancellation'],
  'Tax-Subject-Corrective': ['اصلاحی', 'Correction'],
  'Tax-Subject-Main': ['اصلی', 'Original'],
  'Tax-Tracking-Number': ['شمارهٔ پیگیری', 'Tracking number'],
  'Year-Is-With-Tax-Office': [
    'فروش‌های {0} این سال نزد سازمان مالیاتی است. تا ابطال آن‌ها پذیرفته نشود، سال حذف نمی‌شود.',
    'The tax office has sales {0} of this year. The year can be deleted once their cancellations are accepted.',
  ],
} satisfies Texts;
