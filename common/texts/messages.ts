import type { Texts } from './texts';

/** Texts of the mails and messages that the server sends. */
export const messages = {
  'Code-Message': ['کد Ledgora شما: {0}\nاین کد را به هیچ‌کس ندهید.', 'Your Ledgora code: {0}\nGive it to nobody.'],
  'Code-Message-Subject': ['کد شما', 'Your code'],
  'Invitation-Mail': [
    '{0} شما را به کسب‌وکار «{1}» در Ledgora دعوت کرده است. برای پاسخ، وارد حساب خود شوید.',
    '{0} invites you to “{1}” in Ledgora. Sign in to answer.',
  ],
  'Invitation-Mail-Subject': ['دعوت به کسب‌وکار', 'Invitation to a business'],
} satisfies Texts;
