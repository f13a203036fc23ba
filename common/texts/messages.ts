import type { Texts } from './texts';

/** Texts of the mails and messages that the server sends. */
export const messages = {
  'Account-Changed': ['تغییر در حساب شما', 'Your account has changed'],
  'Code-Message': ['کد Ledgora شما: {0}\nاین کد را به هیچ‌کس ندهید.', 'Your Ledgora code: {0}\nGive it to nobody.'],
  'Code-Message-Subject': ['کد شما', 'Your code'],
  'Discount-Code-Canceled': ['ابطال کد تخفیف', 'Discount code canceled'],
  'Invitation-Mail': [
    '{0} شما را به کسب‌وکار «{1}» در Ledgora دعوت کرده است. برای پاسخ، وارد حساب خود شوید. اگر حساب ندارید، با همین ایمیل یا موبایل ثبت‌نام کنید:\n{2}',
    '{0} invites you to “{1}” in Ledgora. Sign in to answer. If you have no account, sign up with this very email or mobile number:\n{2}',
  ],
  'Invitation-Mail-Subject': ['دعوت به کسب‌وکار', 'Invitation to a business'],
  'Invoice-Message': [
    '[نام نمایشی]\nفاکتور [شماره فاکتور] به مبلغ [مبلغ فاکتور]\n[پیوند فاکتور]\n[نام کسب‌وکار]',
    '[display name]\nInvoice [invoice number] for [invoice amount]\n[invoice link]\n[business name]',
  ],
  'New-Address-Message': [
    '{1} از این پس حساب Ledgora شما را باز می‌کند. اگر این کار شما نبوده، همین حالا رمز عبور تازه‌ای بگذارید:\n{0}',
    '{1} now opens your Ledgora account. If this was not you, set a new password at once:\n{0}',
  ],
  'New-Password-Message': [
    'رمز عبور حساب Ledgora شما عوض شد. اگر این کار شما نبوده، همین حالا رمز تازه‌ای بگذارید:\n{0}',
    'The password of your Ledgora account was changed. If this was not you, set a new one at once:\n{0}',
  ],
  Outbox: ['پیام‌های فرستاده‌شده', 'Sent messages'],
  'Pay-Now': ['پرداخت', 'Pay'],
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
