import type { Texts } from './texts';

/** Texts of the mails and messages that the server sends. */
export const messages = {
  'Account-Changed': ['تغییر در حساب شما', 'Your account has changed'],
  'Address-Not-Confirmed': [
    'این نشانی در حساب Ledgora تأیید نشده است و کدی برای رمز عبور تازه به آن نمی‌رسد. کد را با نشانی دیگری بخواهید که در حساب خود تأیید کرده‌اید.',
    'This address is not confirmed in a Ledgora account, and gets no code for a new password. Ask for one with the address that you have confirmed.',
  ],
  'Address-Opens-Other-Account': [
    '{0} که برای حساب Ledgora خود داده بودید، از این پس حساب دیگری را باز می‌کند که در آن تأیید شده است. به این حساب با همین نشانی وارد شوید که پیام به آن رسیده است.',
    '{0}, which you gave for your Ledgora account, now opens another account, where it was confirmed. Sign in to this one with the address that has got this message.',
  ],
  'Address-Removed-Message': [
    '{0} دیگر حساب Ledgora شما را باز نمی‌کند. اگر این کار شما نبوده، همین حالا در صفحهٔ ورود با «رمز عبور را فراموش کرده‌ام» رمز تازه‌ای بگذارید و در پروفایل شمارهٔ گوشی گم‌شده را بردارید.',
    '{0} no longer opens your Ledgora account. If this was not you, set a new password at once, by “Forgot your password?” on the sign-in page, and remove the number of a lost phone from your profile.',
  ],
  'Address-Shut-Out-Message': [
    '{0} دیگر حساب Ledgora شما را باز نمی‌کند و کدی هم به آن نمی‌رسد. اگر این کار شما نبوده، همین حالا به گردانندهٔ این سرویس خبر دهید، و به همکارانتان: در کسب‌وکارهایی که مالکشان نیستید، می‌توانند این حساب را از کاربران حذف کنند.',
    '{0} no longer opens your Ledgora account, and gets no codes for it. If this was not you, tell whoever runs this service at once, and your colleagues: where you are not the owner of the business, they can remove the account from its users.',
  ],
  'Code-For-Address': ['تأیید این نشانی', 'confirming this address'],
  'Code-For-Change': ['تغییر ایمیل یا موبایل حساب', 'changing the email or mobile number of your account'],
  'Code-For-Password': ['گذاشتن رمز عبور تازه', 'setting a new password'],
  'Code-For-Sign-In': ['ورود به حساب', 'signing in'],
  'Code-Message': [
    'کد Ledgora شما: {0}\nبرای {1}. این کد را به هیچ‌کس ندهید.',
    'Your Ledgora code: {0}\nFor {1}. Give it to nobody.',
  ],
  'Code-Message-Subject': ['کد شما', 'Your code'],
  'Codes-Ended-Message': [
    'ورود به حساب Ledgora شما دیگر کد یک‌بارمصرف نمی‌خواهد. اگر این کار شما نبوده، همین حالا در صفحهٔ ورود با «رمز عبور را فراموش کرده‌ام» رمز تازه‌ای بگذارید.',
    'Signing in to your Ledgora account no longer needs a one-time code. If this was not you, set a new password at once, by “Forgot your password?” on the sign-in page.',
  ],
  'Discount-Code-Canceled': ['ابطال کد تخفیف', 'Discount code canceled'],
  'Invitation-Mail': [
    '{0} شما را به کسب‌وکار «{1}» در Ledgora دعوت کرده است. برای پاسخ، وارد حساب خود شوید. اگر حساب ندارید، با همین ایمیل یا موبایل ثبت‌نام کنید؛ اگر حسابتان آن را ندارد، آن را در پروفایل بیفزایید:\n{2}',
    '{0} invites you to “{1}” in Ledgora. Sign in to answer. If you have no account, sign up with this very email or mobile number; if your account lacks it, add it in your profile:\n{2}',
  ],
  'Invitation-Mail-Subject': ['دعوت به کسب‌وکار', 'Invitation to a business'],
  'Invoice-Message': [
    '[نام نمایشی]\nفاکتور [شماره فاکتور] به مبلغ [مبلغ فاکتور]\n[پیوند فاکتور]\n[نام کسب‌وکار]',
    '[display name]\nInvoice [invoice number] for [invoice amount]\n[invoice link]\n[business name]',
  ],
  'New-Address-Message': [
    '{0} از این پس حساب Ledgora شما را باز می‌کند. اگر این کار شما نبوده، همین حالا در صفحهٔ ورود با «رمز عبور را فراموش کرده‌ام» رمز تازه‌ای بگذارید و سپس آن را در پروفایل از حساب بردارید.',
    '{0} now opens your Ledgora account. If this was not you, set a new password at once, by “Forgot your password?” on the sign-in page, and then take it out of your profile.',
  ],
  'New-Password-Message': [
    'رمز عبور حساب Ledgora شما عوض شد. اگر این کار شما نبوده، همین حالا در صفحهٔ ورود با «رمز عبور را فراموش کرده‌ام» رمز تازه‌ای بگذارید.',
    'The password of your Ledgora account was changed. If this was not you, set a new one at once, by “Forgot your password?” on the sign-in page.',
  ],
  Outbox: ['پیام‌های فرستاده‌شده', 'Sent messages'],
  'Test-Gateway': ['درگاه پرداخت آزمایشی', 'Stand-in payment gateway'],
  'Test-Gateway-Allow': ['اجازه می‌دهم', 'Allow'],
  'Test-Gateway-Question': [
    'این صفحه جای درگاه واقعی را گرفته است و پولی جابه‌جا نمی‌شود. «{0}» به درگاه وصل شود؟',
    'This page stands in for the real gateway; no money moves. Connect “{0}” to it?',
  ],
  'Test-Payment': ['پرداخت آزمایشی', 'Test payment'],
  'Test-Payment-Is-Over': ['این پرداخت پایان یافته است.', 'This payment is over.'],
  'Wallet-Charge-Message': ['افزایش موجودی کیف پول «{0}»', 'Money for the wallet of “{0}”'],
  'Withdrawal-Canceled': ['لغو درخواست تسویه حساب', 'Payout canceled'],
  'Withdrawal-Request': ['درخواست تسویه حساب', 'Payout requested'],
} satisfies Texts;
