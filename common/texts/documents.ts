import type { Texts } from './texts';

/** Texts of the area documents. */
export const documents = {
  'Account-Are-You-Sure': ['این حساب حذف شود؟', 'Delete this account?'],
  'Account-Below-Itself': [
    'حساب را نمی‌توان زیر خودش برد. حساب کل دیگری انتخاب کنید.',
    'An account cannot stand below itself. Select another parent account.',
  ],
  'Account-Delete-Title': ['حذف حساب', 'Delete account'],
  'Account-Edit-Title': ['ویرایش حساب', 'Edit account'],
  'Account-Group': ['گروه حساب', 'Account group'],
  'Account-Group-Is-Fixed': [
    'این حساب، یا حسابی زیر آن، حساب سیستم است و در گروه خودش می‌ماند.',
    'The system books on this account, or on one below it, so it stays in its main group.',
  ],
  'Account-Has-Children': [
    'این حساب زیرمجموعه دارد. ابتدا آن‌ها را حذف یا جابه‌جا کنید.',
    'This account has others below it. Delete or move them first.',
  ],
  'Account-In-Use': [
    'این حساب در اسناد یا تنظیمات به کار رفته است و حذف نمی‌شود. می‌توانید آن را در حساب دیگری ادغام کنید.',
    'This account is used in documents or settings, so it cannot be deleted. You can merge it into another one.',
  ],
  'Account-Exists': [
    'زیر همین سرفصل حساب دیگری با این نام هست.',
    'There is another account with this name below the same parent.',
  ],
  'Account-Is-System': [
    'این حساب را سیستم به کار می‌برد و حذف نمی‌شود.',
    'The system books on this account, so it cannot be removed.',
  ],
  'Account-Is-Top-Level': [
    'حساب‌های گروه جابه‌جا یا حذف نمی‌شوند و حساب دیگری هم کنارشان نمی‌نشیند.',
    'The main groups stay as they are: none is moved, removed or added.',
  ],
  'Account-Kind-Is-Fixed': [
    'نوع تفصیلی این حساب دیگر تغییر نمی‌کند، چون در اسناد یا تنظیمات به کار رفته یا حساب سیستم است.',
    'The kind of sub-account can no longer change: the account is used in documents, in the settings or by the system.',
  ],
  'Account-Kinds-Differ': [
    'نوع تفصیلی دو حساب یکسان نیست. حساب دیگری انتخاب کنید.',
    'The two accounts ask for different kinds of sub-account. Select another one.',
  ],
  'Account-Merge-Are-You-Sure': [
    'همهٔ گردش «{0}»، در اسناد قفل‌شده و سال‌های بسته هم، و زیرمجموعه‌هایش به «{1}» می‌رود و خود آن حذف می‌شود. این کار برگشت ندارد. ادغام شود؟',
    'The lines of “{0}”, also in locked documents and closed years, and the accounts below it go to “{1}”, and the account itself is deleted. This cannot be undone. Merge them?',
  ],
  'Account-Merge-Namesakes': [
    'زیر هر دو حساب، حسابی به نام «{0}» هست. اول این دو را در هم ادغام کنید یا نام یکی را عوض کنید.',
    'Both accounts have a “{0}” below them. Merge these two first, or rename one of them.',
  ],
  'Account-Merge-Into-Itself': [
    'حساب را نمی‌توان در خودش ادغام کرد. حساب دیگری انتخاب کنید.',
    'An account cannot be merged into itself. Select another one.',
  ],
  'Account-New-Title': ['حساب جدید', 'New account'],
  'Account-Saved': ['حساب ذخیره شد.', 'Account saved.'],
  'Account-Statement-Is-Fixed': [
    'این حساب به آن گروه نمی‌رود، چون رقم‌های «{0}» در یک سال مالی بسته یا در ماندهٔ افتتاحیه عوض می‌شد. در آن گروه حساب دیگری بسازید و از این پس روی آن ثبت کنید.',
    'This account cannot move to that group: the figures of “{0}” in a closed fiscal year or in the opening balance would change. Make another account in that group and book on it from now on.',
  ],
  'Account-Summed-Up-With-Others': [
    '«{0}» پیش از این همراه با حساب‌هایی تجمیع شده است که انتخاب نکرده‌اید. خود آن یا همهٔ حساب‌های دارای گردش زیر آن را انتخاب کنید.',
    '“{0}” is summed up already, together with accounts that you have not chosen. Choose it, or all accounts below it that have transactions.',
  ],
  'Account-Takes-No-Entries': [
    'روی این حساب سندی ثبت نمی‌شود. حساب دیگری انتخاب کنید.',
    'This account takes no entries. Select another one.',
  ],
  'Account-With-Transaction': ['حساب‌های دارای گردش', 'Accounts with transactions'],
  'Accounts-Merged': ['حساب‌ها ادغام شدند.', 'The accounts were merged.'],
  'Aggregate-Whole': ['کل بازه', 'Whole range'],
  'Aggregation-Accounts-Hint': [
    'گردش هر حساب در نزدیک‌ترین حساب علامت‌خوردهٔ بالای آن جمع می‌شود. حساب‌های دیگر کنار می‌مانند.',
    'What is booked on an account is summed on it, or on the nearest checked account above it. The others are left out.',
  ],
  'Can-Not-Delete-Automatic-Documents': [
    'سند خودکار را نمی‌توان حذف کرد. فاکتور یا دریافت و پرداخت آن را حذف کنید.',
    'An automatic document cannot be deleted. Delete its invoice, receipt or payment instead.',
  ],
  'Copy-Description-To-Lines': ['نوشتن این شرح در همهٔ ردیف‌ها', 'Copy the description to all lines'],
  'Count-Documents': ['{0} سند', '{0} {0|document|documents}'],
  'Create-Aggregated-Documents': ['ایجاد اسناد تجمیعی', 'Create aggregated documents'],
  'Days-Summed-Up-Already': [
    'این روزها پیش از این تجمیع شده‌اند. جایگزین شوند؟',
    'These days are summed up already. Replace them?',
  ],
  'Days-Summed-Up-With-Others': [
    'بخشی از این روزها پیش از این با روزهای دیگری تجمیع شده است. از {0} تا {1} را انتخاب کنید.',
    'Some of these days are summed up already, together with others. Choose {0} to {1}.',
  ],
  'Delete-All-Aggregated-Are-You-Sure': [
    'همهٔ اسناد تجمیعی این سال حذف شوند، حتی آن‌ها که فیلتر پنهان کرده است؟',
    'Delete all aggregated documents of this year, also those that the filter hides?',
  ],
  'Document-Is-Automatic': [
    'این سند را سیستم نوشته است. فاکتور یا دریافت و پرداخت آن را ویرایش کنید.',
    'The system wrote this document. Change its invoice, receipt or payment instead.',
  ],
  'Document-Is-Empty': [
    'سند بدون ردیف را نمی‌توان تأیید کرد. ردیف‌ها را وارد کنید یا پیش‌نویس ذخیره کنید.',
    'A document without lines cannot be approved. Enter its lines, or save it as a draft.',
  ],
  'Document-Number-Is-Taken': [
    'سند دیگری این شماره را دارد. شمارهٔ دیگری وارد کنید.',
    'Another document has this number. Enter another one.',
  ],
  'Documents-Changed': ['{0} سند تغییر کرد.', '{0} {0|document was|documents were} changed.'],
  'Documents-Changed-But': [
    '{0} سند تغییر کرد. این شماره‌ها ردیفی روی حساب مبدأ ندارند: {1}',
    '{0} {0|document was|documents were} changed. No line on the source account: {1}',
  ],
  'Except-These-Documents': ['به‌جز این اسناد', 'Except these documents'],
  'Lines-Follow-Check-Or-Stock': [
    'ردیف‌های چک و موجودی کالا به حساب دیگر منتقل نمی‌شوند.',
    'Lines of checks and of inventory cannot move to another account.',
  ],
  'Lines-Follow-Record': [
    'شخص، کالا، بانک یا صندوق این ردیف‌ها را رکورد خودشان تعیین می‌کند. آن را در همان رکورد اصلاح کنید.',
    'The record behind these lines says whose they are: which contact, product, bank or cash desk. Change it there.',
  ],
  'Lock-Documents': ['قفل کردن اسناد', 'Lock documents'],
  'Lock-Filter': ['فیلتر بر اساس قفل', 'Filter by lock'],
  'Main-Account': ['حساب کل', 'Parent account'],
  'Merge-Account-In': ['ادغام در حساب', 'Merge into'],
  'No-Lines-To-Move': [
    'چیزی منتقل نشد: این اسناد ردیفی روی حساب مبدأ ندارند. شماره‌ها و حساب را بررسی کنید.',
    'Nothing was moved: these documents have no line on the source account. Check the numbers and the account.',
  ],
  'Not-Locked': ['قفل‌نشده', 'Not locked'],
  'Nothing-To-Aggregate': [
    'در این بازه سندی روی حساب‌های انتخاب‌شده ثبت نشده است.',
    'Nothing is booked on the selected accounts in this range.',
  ],
  'Only-These-Documents': ['فقط این اسناد', 'Only these documents'],
  OtherAccounts: ['سایر حساب‌ها', 'Other accounts'],
  'Print-Document': ['چاپ سند', 'Print documents'],
  'Project-Summed-Up-Twice': [
    'این روزها یک بار برای همهٔ پروژه‌ها و یک بار جدا برای یک پروژه تجمیع می‌شود. دفترهای تجمیعی هر دو را نشان می‌دهند، مگر آنکه آنجا «بدون پروژه» را انتخاب کنید. ادامه می‌دهید؟',
    'These days are then summed up for all projects, and again for a single one. The aggregated journal and ledger show both, unless you select “No project” there. Do you want to go on?',
  ],
  'Row-Needs-Mending': [
    'سند ذخیره نشد: ردیف {0} کامل یا درست نیست.',
    'The document was not saved: row {0} is incomplete or not valid.',
  ],
  'Save-Approved': ['ذخیره و تأیید', 'Save and approve'],
  'Save-Draft': ['ذخیرهٔ پیش‌نویس', 'Save as draft'],
  'Select-Account': ['انتخاب حساب', 'Select account'],
  SelectNone: ['هیچ‌کدام', 'None'],
  'Single-Numbers': ['شماره‌های تکی', 'Single numbers'],
  'Sort-Documents-Are-You-Sure': [
    'اسناد به ترتیب تاریخ دوباره شماره‌گذاری شوند؟',
    'Renumber all documents in the order of their dates?',
  ],
  'Sorting-Renumbers-Locked': [
    'اسناد مرتب نشدند، چون شمارهٔ سندهای قفل‌شده عوض می‌شد. ابتدا قفل آن‌ها را باز کنید.',
    'Nothing was sorted: it would change the numbers of locked documents. Unlock them first.',
  ],
  'System-Account': ['حساب سیستم', 'System account'],
  'Unlock-Documents': ['باز کردن قفل اسناد', 'Unlock documents'],
  'View-Source-Record': ['نمایش منبع سند', 'View the source record'],
} satisfies Texts;
