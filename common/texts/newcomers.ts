import type { Texts } from './texts';

/**
 * Texts of the pages on which people arrive: to register, to set a new password, from paying, or by the address of a
 * business.
 */
export const newcomers = {
  'Agree-Terms-And-Condition': ['شرایط استفاده را خوانده‌ام و می‌پذیرم', 'I have read and accept the terms of use'],
  'Business-Not-Found': ['این کسب‌وکار در فهرست شما نیست.', 'This business is not in your list.'],
  'Forgot-Password-Code-Sent': [
    'اگر \u200e{0}\u200e در یک حساب تأیید شده باشد، کد در راه است. چیزی نرسید؟ به صفحهٔ پیش بازگردید و نشانی دیگرتان را امتحان کنید.',
    'If {0} is verified for an account, a code is on its way. None there? Go back and try your other address.',
  ],
  'Forgot-Password-Keys-Stay': [
    'کلیدهای API و کاربران کسب‌وکارهای شما همان می‌مانند. اگر شاید کسی وارد حساب شما شده است، در تنظیمات کلید تازه بگیرید و کاربران را بررسی کنید.',
    'The API keys and users of your businesses stay. If somebody may have been in your account, get new keys in the settings and look through the users.',
  ],
  'Forgot-Password-Title': ['بازیابی رمز عبور', 'Reset your password'],
  'Forgot-Password-Title-2': [
    'ایمیل یا موبایل خود را وارد کنید تا کد بازیابی را برایتان بفرستیم.',
    'Enter your email or mobile number. We will send you a code.',
  ],
  'Forgot-Password-Title-4': [
    'رمز عبور تغییر کرد. اکنون می‌توانید وارد شوید.',
    'Your password is changed. You can sign in now.',
  ],
  'Must-Agree-Terms': ['برای ثبت‌نام باید شرایط استفاده را بپذیرید.', 'Accept the terms of use to sign up.'],
  'No-Open-Financial-Year': ['این کسب‌وکار سال مالی باز ندارد.', 'This business has no open fiscal year.'],
  'Online-Payment-Error': ['پرداخت انجام نشد', 'The payment was not made'],
  'Register-Already-Registered': ['حساب دارید؟ وارد شوید', 'Already have an account? Sign in'],
  'Register-Behalf-Of-Agent': ['کد نماینده دارم', 'I have an agent code'],
  'Registration-Successful': ['ثبت‌نام شما انجام شد. خوش آمدید.', 'You are signed up. Welcome.'],
  'Send-Reset-Password': ['ارسال کد', 'Send code'],
  'Wallet-Shows-Payments': ['کیف پول شما نشان می‌دهد چه مبلغی رسیده است.', 'Your wallet shows what has arrived.'],
} satisfies Texts;
