import type { Texts } from './texts';

/** Texts of the mails and messages that the server sends. */
export const messages = {
  'Code-Message': ['کد Ledgora شما: {0}\nاین کد را به هیچ‌کس ندهید.', 'Your Ledgora code: {0}\nGive it to nobody.'],
  'Code-Message-Subject': ['کد شما', 'Your code'],
  'Discount-Code-Canceled': ['ابطال کد تخفیف', 'Discount code canceled'],
  'Invitation-Mail': [
    '{0} شما را به کسب‌وکار «{1}» در Ledgora دعوت کرده است. برای پاسخ، وارد حساب خود شوید.',
    '{0} invites you to “{1}” in Ledgora. Sign in to answer.',
  ],
  'Invitation-Mail-Subject': ['دعوت به کسب‌وکار', 'Invitation to a business'],
  Outbox: ['پیام‌های فرستاده‌شده', 'Sent messages'],
  'Pay-Now': ['پرداخت', 'Pay'],
  'Test-Payment': ['پرداخت آزمایشی', 'Test payment'],
  'Wallet-Charge-Message': ['افزایش موجودی کیف پول «{0}»', 'Money for the wallet of “{0}”'],
  'Withdrawal-Canceled': ['لغو درخواست تسویه حساب', 'Payout canceled'],
  'Withdrawal-Request': ['درخواست تسویه حساب', 'Payout requested'],
} satisfies Texts;
