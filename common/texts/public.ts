import type { Texts } from './texts';

/** Texts of the pages for outsiders. */
export const publicPages = {
  'Account-Has-Changed': [
    'حساب شما پس از باز شدن این صفحه عوض شده است. پیش از پرداخت، آنچه را اکنون اینجا آمده است ببینید.',
    'Your account has changed since you opened this page. Look at what it says now before you pay.',
  ],
  'Account-In-Credit': [
    'حساب شما اکنون بستانکار است: آنچه بیش از بدهی‌تان پرداخت شده در حساب شما مانده است.',
    'Your account is now in credit: what was paid beyond your debt stands there.',
  ],
  'Account-Owes-Less': [
    'بنا بر حساب شما، همه یا بخشی از این فاکتور پرداخت شده است. پیش از پرداخت، صورت‌حساب خود را ببینید.',
    'By your account, this invoice has been paid in full or in part. Look at your statement before you pay.',
  ],
  'Account-Owes-Less-Than-Asked': [
    'بدهی حساب شما کمتر از مبلغی است که این پیوند می‌خواهد. شاید آن را پرداخته باشید؛ پیش از پرداخت، صورت‌حساب خود را ببینید.',
    'Your account owes less than this link asks for. You may have paid since: look at your statement first.',
  ],
  'Account-Owes-Less-Than-Installment': [
    'بنا بر حساب شما، همه یا بخشی از قسط بعدی پرداخت شده است. پیش از پرداخت، صورت‌حساب خود را ببینید.',
    'By your account, the next installment has been paid in full or in part. Look at your statement before you pay.',
  ],
  'Ask-For-Price': ['تماس بگیرید', 'Ask for the price'],
  'Installment-Has-Been-Paid': ['این قسط پرداخت شده است.', 'This installment has been paid.'],
  'Installment-On-Account': [
    'این مبلغ به حساب شما نشست، نه به این قسط.',
    'The amount was credited to your account, not to this installment.',
  ],
  'Installment-Paid-On-Account': [
    'این مبلغ به حساب شما نشست، نه به این قسط: قسط پیش از آن پرداخت شده بود.',
    'The amount was credited to your account, not to this installment, which had been paid before.',
  ],
  'Invoice-Amount-Has-Changed': [
    'مبلغ این فاکتور عوض شده است. مبلغ تازه را ببینید و دوباره پرداخت کنید.',
    'The amount of this invoice has changed. Look at the new one, then pay again.',
  ],
  'Invoice-Check-Came-Back': [
    'چکی که برای این فاکتور داده‌اید برگشت خورده و مبلغ آن دوباره به بدهی حساب شما رفته است.',
    'A check that you gave for this invoice was returned. Its amount was put back on your account.',
  ],
  'Invoice-Paid-Twice': [
    'برای این فاکتور بیش از مبلغ آن پرداخت شده است. مبلغ اضافه در حساب شماست.',
    'More than its amount has been paid for this invoice. The rest stands on your account.',
  ],
  'Invoice-Stands-On-Account': [
    'سال مالی این فاکتور بسته شده است. آنچه مانده بود به حساب شما رفته است و دیگر در این صفحه پرداخت نمی‌شود؛ پرداخت‌های پس از آن هم در صورت‌حساب شماست.',
    'The year of this invoice is closed. What was left of it stands on your account and is no longer paid here; payments since then are on your statement.',
  ],
  'Left-After-Returns': ['مانده پس از کسر کالاهای برگشتی', 'Left to pay after returned goods'],
  'Left-After-Set-Off': ['مانده پس از تهاتر', 'Left to pay after set-off'],
  'Online-Payment-Canceled': ['از پرداخت انصراف دادید.', 'You canceled the payment.'],
  'Online-Payment-Error-Info': [
    'اگر مبلغ از حسابتان کم شده باشد، بانک آن را <b>حداکثر تا 72 ساعت</b> برمی‌گرداند.',
    'If the money has left your account, the bank will return it <b>within 72 hours</b>.',
  ],
  'Online-Payment-Not-Offered': ['پرداخت آنلاین اکنون ممکن نیست.', 'Online payment is not possible now.'],
  'Online-Payment-Success': ['پرداخت انجام شد', 'Your payment was made'],
  'Paid-Amount': ['مبلغ پرداخت‌شده', 'Amount paid'],
  'Paid-Count': ['تعداد پرداخت‌شده', 'Number paid'],
  'Paid-Before-By-Link': ['پیش‌تر با این پیوند پرداخت شده است: {0}', 'Already paid by this link before: {0}'],
  'Paid-On-Account': [
    'این مبلغ به حساب شما نشست، نه به این فاکتور.',
    'The amount was credited to your account, not to this invoice.',
  ],
  'Payment-Arrived-Link-Ended': [
    'پول شما رسیده است، ولی این پیوند دیگر چیزی نشان نمی‌دهد.',
    'Your money has arrived, but this link shows nothing any more.',
  ],
  'Payment-Was-Deleted': [
    'کسب‌وکار این پرداخت را از حساب‌هایش حذف کرده است. پیش از پرداخت دوباره، با آن تماس بگیرید.',
    'The business has deleted this payment from its books. Ask there before you pay again.',
  ],
  'Settlement-Is-Owed': ['مبلغ تسویه تا پرداخت آن، بدهی شماست.', 'You owe the settlement amount until it is paid.'],
  'Show-Available-Products': ['فقط کالاهای موجود', 'Only products in stock'],
  'Through-Another-Account': ['از طریق حساب دیگر', 'Through another account'],
  'Through-Somebody-Else': ['از طریق شخص دیگر', 'Through somebody else'],
} satisfies Texts;
