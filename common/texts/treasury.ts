import type { Texts } from './texts';

/** Texts of the area treasury. */
export const treasury = {
  'Account-Does-Not-Fit': [
    'حساب «{0}» را نمی‌توان اینجا به کار برد. حساب دیگری انتخاب کنید.',
    'The account “{0}” cannot be used here. Select another one.',
  ],
  'Account-Pays-For-Other': [
    'این پول از حساب «{0}» برداشته شده است، اما فاکتور اکنون از «{1}» است. با این حال ذخیره می‌کنید؟',
    'This money came off the account of “{0}”, but the invoice is now that of “{1}”. Save all the same?',
  ],
  'Add-Item': ['افزودن ردیف', 'Add row'],
  'Add-Payment-Item': ['افزودن پرداخت', 'Add payment'],
  'Amount-Must-Be-Above-Zero': ['هر مبلغ باید بیشتر از صفر باشد.', 'Every amount must be more than 0.'],
  'At-The-Days-Rates': ['به نرخ روز', 'at the day’s rates'],
  'Average-Due-Date-Message': ['میانگین سررسید، از تاریخ شروع:', 'Average due date, from the start date:'],
  'Balance-After-Receipt': ['ماندهٔ حساب پس از این رسید', 'Balance after this record'],
  'Bank-Of-Check': ['بانک چک', 'Check’s bank'],
  'Booked-On': ['به حساب «{0}» ثبت شده است.', 'Booked on the account of “{0}”.'],
  'Booked-On-Until-Saved': [
    'به حساب «{0}» ثبت شده است؛ با ذخیره به حساب «{1}» می‌رود.',
    'Booked on the account of “{0}”; saving moves it to that of “{1}”.',
  ],
  'Check-Arrives-Too-Late': [
    'عملیات چک {0} در {1} ثبت شده است. همان روز یا روزی پیش از آن را انتخاب کنید.',
    'Check {0} has an entry of {1}. Select that day or an earlier one.',
  ],
  'Check-Delete-Documents-Confirm': [
    'سندهای وصول، واگذاری یا برگشت این چک حذف می‌شود و چک به وضعیت پیش از آن‌ها برمی‌گردد. ادامه می‌دهید؟',
    'The documents for clearing, depositing or returning this check will be deleted, and the check will be as it was before them. Do you want to go on?',
  ],
  'Check-Is-Carried': [
    'این چک در یک دریافت، پرداخت یا قرارداد ثبت شده است. آن را از همان‌جا حذف کنید.',
    'This check belongs to a receipt, a payment or an agreement. Remove it there.',
  ],
  'Check-Is-Not-In-Hand': [
    'چک {0} دیگر نزد شما نیست. چک دیگری انتخاب کنید.',
    'Check {0} is no longer in hand. Select another one.',
  ],
  'Check-Is-x-Now': ['وضعیت {0} اکنون «{1}» است.', '{0} is now in the state “{1}”.'],
  'Check-Named': ['چک {0}', 'Check {0}'],
  'Check-State-Has-Changed': [
    'این کار در وضعیت کنونی چک ممکن نیست.',
    'This cannot be done in the check’s present state.',
  ],
  'Check-Step-Too-Early': [
    'آخرین ثبت چک {0} به تاریخ {1} است. همان روز یا روزی پس از آن را انتخاب کنید.',
    'The latest entry for check {0} is of {1}. Select that day or a later one.',
  ],
  'Choose-One-Holder': [
    'یک بانک، صندوق یا تنخواه انتخاب کنید.',
    'Select one bank account, cash desk or petty cash fund.',
  ],
  'Check-Delete-Are-You-Sure': [
    'این چک با همهٔ عملیاتش از سند افتتاحیه حذف می‌شود و اختلاف آن به سرمایهٔ افتتاحیه می‌رود. حذف شود؟',
    'This check and its operations leave the opening balance, and the difference goes to the opening capital. Delete it?',
  ],
  'Clear-Date': ['تاریخ وصول', 'Clearing date'],
  'Contact-Balance-Has-Changed': [
    'ماندهٔ «{0}» در این میان تغییر کرده و اکنون {1} است.',
    'The balance of “{0}” has changed meanwhile. It is now {1}.',
  ],
  'Left-Of-Returned': [
    'پس از کسر کالاهای برگشتی، تنها {0} از این فاکتور مانده است.',
    'After returned goods, only {0} of this invoice is left to pay.',
  ],
  'Returned-Is-Taken-Off': [
    'کالاهای برگشتی پیش‌تر از مبلغ این فاکتور کم شده است. تنها بستانکاری دیگری را از حساب شخص بردارید.',
    'Returned goods are already taken off what this invoice asks for. Set off only what else stands to the contact’s credit.',
  ],
  'Return-Credit-Is-Used': [
    'در حساب «{0}» این‌قدر نمانده است: شاید فاکتور دیگری با پول این برگشت تسویه شده است.',
    'The account of “{0}” does not hold that much: the money of this return may have settled another invoice.',
  ],
  'Contact-Credit-Has-Changed': [
    'بستانکاری «{0}» در این میان تغییر کرده و اکنون {1} است.',
    'The credit of “{0}” has changed meanwhile. It is now {1}.',
  ],
  'Contact-Card2': ['کارت حساب', 'Statement'],
  'Currency-Differs': ['واحد پول «{0}» {1} است، نه {2}.', '“{0}” is in {1}, not in {2}.'],
  'Currency-Rate': ['نرخ ارز', 'Exchange rate'],
  'Discount-For-Other-Contact': [
    'مجوز دادن تخفیف را ندارید و تخفیف این سند به شخص دیگری داده شده است. آن را بردارید.',
    'You are not allowed to give discounts, and the one here was given to another contact. Remove it.',
  ],
  'Due-Date-Passed': ['سررسید گذشته', 'Overdue'],
  'Duplicate-Check-Number': ['چک دیگری با این شماره ثبت شده است.', 'Another check has this number.'],
  'Fee-Not-Allowed': [
    'مجوز تغییر قیمت یا دادن تخفیف را ندارید. کارمزد این مبلغ نمی‌تواند بیشتر از {0} باشد.',
    'You are not allowed to change prices or give discounts. The fee on this amount can be {0} at most.',
  ],
  'Form-For': ['بابت', 'For'],
  'Form-Paid-To': ['پرداخت به', 'Paid to'],
  'Form-Received-From': ['دریافت از', 'Received from'],
  'Form-Recipient': ['دریافت‌کننده', 'Recipient'],
  'Locked-Check-Keeps-Name': [
    'چک {0} به نام {1} می‌ماند، چون سند {2} قفل است. برای اصلاح نام چک، ابتدا قفل آن سند را باز کنید.',
    'Check {0} stays in the name of {1}, because document {2} is locked. To correct the check too, first unlock that document.',
  ],
  'Money-Is-Recorded': [
    'همین مبلغ برای همین روز پیش از این با شمارهٔ {0} ثبت شده است. یک بار دیگر ثبت شود؟',
    'The same money is recorded for this day already, as no. {0}. Record it once more?',
  ],
  'Number-Or-Reference': ['شماره یا ارجاع', 'Number or reference'],
  'Paid-For': ['پرداخت بابت {0}', 'Paid for {0}'],
  'Paid-To': ['پرداخت به {0}', 'Paid to {0}'],
  'Payment-Date': ['تاریخ پرداخت', 'Payment date'],
  'Payment-Voucher': ['رسید پرداخت', 'Payment voucher'],
  'Print-Receipt': ['چاپ رسید', 'Print forms'],
  'Rate-Not-Allowed': [
    'مجوز تغییر قیمت یا دادن تخفیف را ندارید و این نرخ ارز از نرخ کسب‌وکار دور است. آن را به {0} برگردانید.',
    'You are not allowed to change prices or give discounts, and this exchange rate is far from the business’s own. Set it back to {0}.',
  ],
  'Receipt-Needs-Approved-Invoice': [
    'این فاکتور هنوز پیش‌نویس است. ابتدا آن را تأیید کنید.',
    'This invoice is still a draft. Approve it first.',
  ],
  'Receipt-Needs-Lines': [
    'دست‌کم یک ردیف و یک روش دریافت یا پرداخت وارد کنید.',
    'Enter at least one line and one means of payment.',
  ],
  'Receipt-Sums-Differ': [
    'جمع اقلام با جمع دریافت یا پرداخت برابر نیست. یکی را اصلاح کنید.',
    'The lines and the means of payment do not add up to the same sum. Correct one of them.',
  ],
  'Receipt-Voucher': ['رسید دریافت', 'Receipt voucher'],
  'Received-For': ['دریافت بابت {0}', 'Received for {0}'],
  'Received-From': ['دریافت از {0}', 'Received from {0}'],
  'Refund-Date': ['تاریخ برگشت', 'Return date'],
  'Refund-Spent-Check': ['برگشت چک خرج‌شده', 'Take back endorsed check'],
  'Returned-Check-Stays-Booked': [
    'چک {0} برگشت خورده است و مبلغ آن در حساب «{1}» می‌ماند. برای اصلاح آن، ابتدا «بازگرداندن چک به حالت عادی» را بزنید.',
    'Check {0} was returned, and its amount stays booked on {1}. To correct this too, first choose “Set check back to open”.',
  ],
  'Settles-Old-Invoice': [
    'آیا «{0}» از سال قبل با این سند تسویه می‌شود؟',
    'Does this settle “{0}” of the earlier year?',
  ],
  'Spend-Bank-Check': ['خرج چک دریافتی', 'Endorsed check'],
  'Spent-Check-Of-Closed-Year': [
    'چک {0} در سالی خرج شده که بسته است. برای برگشت آن در سال باز سندی ثبت کنید: «{1}» بدهکار و «{2}» بستانکار، هر یک به مبلغ چک.',
    'Check {0} was endorsed in a year that is closed. To take it back, write a document in the open year: debit “{1}” and credit “{2}” with the check’s amount.',
  ],
  'Statement-Line-Is-Recorded': [
    'شمارهٔ پیگیری {0} پیش از این در دفترهای این بانک ثبت شده است.',
    'The reference {0} is in the books of this bank already.',
  ],
  'Transfer-Amounts-Differ': [
    'در انتقال با یک واحد پول، مبلغ دو طرف باید برابر باشد.',
    'In one currency, both sides of a transfer must have the same amount.',
  ],
  'Transfer-Between-Foreign-Currencies': [
    'انتقال میان دو ارز ممکن نیست. یک طرف باید با واحد پول کسب‌وکار باشد.',
    'Money cannot be moved between two foreign currencies. One side must be in the business’s currency.',
  ],
  'Transfer-From-To': ['انتقال از {0} به {1}', 'Transfer from {0} to {1}'],
  'Transfer-Sides-Are-The-Same': [
    'مبدأ و مقصد انتقال یکی است. یکی را تغییر دهید.',
    'The money would go where it comes from. Change one of the two sides.',
  ],
  'Transfer-Voucher': ['رسید انتقال وجه', 'Transfer voucher'],
  'View-Receipts': ['نمایش دریافت و پرداخت', 'View receipts and payments'],
  'With-Other-Currencies': ['همراه با ارزهای دیگر، به نرخ روز', 'with other currencies, at the day’s rates'],
} satisfies Texts;
