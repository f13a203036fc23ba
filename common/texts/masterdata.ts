import type { Texts } from './texts';

/** Texts of the area masterdata. */
export const masterdata = {
  'Add-Journal-Record': ['ثبت پورسانت در سند', 'Record commission in documents'],
  'Address-Info': ['نشانی', 'Address'],
  'Bank-Info': ['مشخصات حساب بانکی', 'Bank account details'],
  'Bank-Not-Found': [
    'این حساب بانکی پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This bank account was not found. It may have been deleted, or closed to you.',
  ],
  'Bank-Saved': ['حساب بانکی ذخیره شد.', 'Bank account saved.'],
  'Can-Not-Delete-Shareholders': [
    'این شخص سهامدار است و حذف نمی‌شود. ابتدا سهم او را حذف کنید.',
    'This contact is a shareholder and cannot be deleted. Remove the share first.',
  ],
  'Cash-Info': ['مشخصات صندوق', 'Cash desk details'],
  'Cash-Not-Found': [
    'این صندوق پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This cash desk was not found. It may have been deleted, or closed to you.',
  ],
  'Cash-Saved': ['صندوق ذخیره شد.', 'Cash desk saved.'],
  'Category-Are-You-Sure': ['این دسته‌بندی حذف شود؟', 'Delete this category?'],
  'Category-Delete-Title': ['حذف دسته‌بندی', 'Delete category'],
  'Category-Edit-Title': ['ویرایش دسته‌بندی', 'Edit category'],
  'Category-Exists': [
    'این دسته‌بندی از قبل هست. نام دیگری وارد کنید.',
    'This category already exists. Enter another name.',
  ],
  'Category-Has-Others-Below': [
    'این دسته‌بندی زیردسته دارد. ابتدا آن‌ها را حذف کنید.',
    'This category has others below it. Delete those first.',
  ],
  'Category-In-Use': [
    'این دسته‌بندی به کار رفته است. ابتدا موارد آن را به دستهٔ دیگری ببرید.',
    'This category is in use. Move what belongs to it to another category first.',
  ],
  'Category-Is-The-Last': ['دست‌کم یک دسته‌بندی باید بماند.', 'At least one category must remain.'],
  'Category-Name': ['نام دسته‌بندی', 'Category name'],
  'Category-New-Title': ['دسته‌بندی جدید', 'New category'],
  'Commission-Without-Additions': ['پورسانت بدون اضافات و کسورات', 'Commission without additions and deductions'],
  'Commission-Without-Discount': ['پورسانت بدون احتساب تخفیف', 'Commission without discounts'],
  'Contact-Card-Link': ['پیوند کارت حساب', 'Statement link'],
  'Contact-Import-Notes': [
    '<ul><li>فایل نمونه را دانلود و پر کنید. روی سطر مثال بنویسید.</li><li>عنوان ستون‌ها را در سطر اول نگه دارید. فایل خروجی همین فهرست هم خوانده می‌شود.</li><li>«نام نمایشی» لازم است. بقیهٔ ستون‌ها می‌توانند خالی بمانند.</li><li>فقط اشخاص جدید ساخته می‌شوند. اشخاص ثبت‌شده تغییر نمی‌کنند.</li><li>اگر «کد حسابداری» خالی باشد، خودکار داده می‌شود.</li></ul>',
    '<ul><li>Download the sample file and fill it in. Write over the example row.</li><li>Keep the column titles in the first row. A file exported from this list can be read too.</li><li>The display name is required. All other columns may stay empty.</li><li>Only new contacts are made. Those that are there stay as they are.</li><li>Where the accounting code is empty, one is given automatically.</li></ul>',
  ],
  'Contact-Info': ['مشخصات شخص', 'Contact details'],
  'Contact-Merge-Into-Itself': [
    'شخص را نمی‌توان با خودش ادغام کرد. شخص دیگری انتخاب کنید.',
    'A contact cannot be merged with itself. Select another one.',
  ],
  'Contact-Tax-Type-6': ['شخص حقیقی مشمول مادهٔ 81', 'Person under Article 81'],
  'Contact-Tax-Type-7': ['شخص بدون الزام به ثبت‌نام مالیاتی', 'Not required to register'],
  'Email-Subject': ['موضوع', 'Subject'],
  Employees: ['کارکنان', 'Employees'],
  'Holder-Name': ['نام صاحب حساب', 'Account holder'],
  'Import-Already-There': [
    'این مورد قبلاً با کد {0} ثبت شده است. اگر مورد دیگری است، در ستون «کد حسابداری» به آن کد بدهید.',
    'This is there already, under the code {0}. If it is another one, give it an accounting code.',
  ],
  'Import-Barcode-Taken': ['بارکد {0} قبلاً برای «{1}» ثبت شده است.', 'The barcode {0} belongs to “{1}” already.'],
  'Import-Code-Taken': [
    'کد {0} قبلاً برای «{1}» ثبت شده است. ورود از اکسل موارد ثبت‌شده را تغییر نمی‌دهد.',
    'The code {0} belongs to “{1}” already. An import changes nothing that is there.',
  ],
  'Import-Done-Rows': ['{0} سطر وارد شد.', 'Rows imported: {0}.'],
  'Import-Failed-Rows': [
    '{0} سطر وارد نشد. این سطرها را اصلاح کنید و دوباره بارگذاری کنید.',
    'Not imported: {0}. Correct these and upload them again.',
  ],
  'Import-Known-Rows': [
    '{0} سطر از قبل ثبت شده بود و تغییری نکرد.',
    'Rows that were there already and stay as they are: {0}.',
  ],
  'Import-Names-Alone': [
    'این سطرها جز نام چیزی ندارند: {0}. اگر عنوان یا یادداشت هستند، اول آن‌ها را از فایل پاک کنید. با این حال وارد شوند؟',
    'These rows have nothing but a name: {0}. If they are headings or notes, delete them from the file first. Import them all the same?',
  ],
  'Import-National-Code-Taken': [
    'کد ملی {0} قبلاً برای «{1}» ثبت شده است. اگر شخص دیگری است، در ستون «کد حسابداری» به آن کد بدهید.',
    'The national ID {0} belongs to “{1}” already. If this is another contact, give it an accounting code.',
  ],
  'Import-New-Categories': [
    'این دسته‌بندی‌ها هنوز وجود ندارند: {0}. ساخته شوند؟',
    'These categories are not there yet: {0}. Create them?',
  ],
  'Import-No-Date': [
    '«{1}» برای ستون «{0}» تاریخ نیست. آن را مانند 1370/05/12 بنویسید.',
    '“{1}” is no date for the column “{0}”. Write it like 1991-08-03.',
  ],
  'Import-Other-Tree': [
    'دسته‌بندی «{0}» به این سطر نمی‌خورد، چون دسته‌بندی‌های آن زیر «{1}» است.',
    'The category “{0}” does not fit this row, whose categories stand below “{1}”.',
  ],
  'Import-Report': ['گزارش ورود از اکسل', 'Import report'],
  'Import-Heading-Row': [
    'این سطر عنوان سطرهای زیر خود به نظر می‌رسد. اگر نام است، ادغام سلول‌های آن را بردارید.',
    'This row seems to be a heading of those below it. If it is a name, unmerge its cells.',
  ],
  'Import-Rounded': [
    'واحد پول کسب‌وکار این‌قدر رقم اعشار ندارد و این مبلغ‌ها گرد می‌شوند: {0}. با این حال وارد شوند؟',
    'The business’s currency has fewer decimals, so these amounts would be rounded: {0}. Import them all the same?',
  ],
  'Import-Row-Below-List': [
    'این سطر زیر فهرست است و جز نام چیزی ندارد. اگر نام است، در ستون «کد حسابداری» به آن کد بدهید.',
    'This row stands below the list and has nothing but a name. If it is one, give it an accounting code.',
  ],
  'Import-Sum-Row': [
    'این سطر جمع ستون‌ها به نظر می‌رسد. اگر نام است، در ستون «کد حسابداری» به آن کد بدهید.',
    'This row seems to hold the sums of the columns. If it is a name, give it an accounting code.',
  ],
  'Import-Text-Became-Date': [
    'اکسل نوشتهٔ «{0}» را به تاریخ تبدیل کرده است. قالب خانه را «متن» کنید و دوباره بنویسید.',
    'The spreadsheet has turned “{0}” into a date. Give the cell the text format and write it again.',
  ],
  'Import-Unknown-Category': [
    'دسته‌بندی «{0}» وجود ندارد. اول آن را بسازید، یا بنویسید «{1} : {0}» تا ساخته شود.',
    'There is no category “{0}”. Create it first, or write “{1} : {0}” to have it created.',
  ],
  'Import-Unknown-Titles': [
    'عنوان این ستون‌ها شناخته نشد یا تکراری است: {0}. سطر اول باید فقط عنوان‌های فایل نمونه را داشته باشد: عنوان ستون‌های دیگر را عوض کنید یا آن‌ها را پاک کنید.',
    'These column titles are not known, or stand twice: {0}. The first row may have only the titles of the sample file: rename the other columns, or delete them.',
  ],
  'Import-Other-Money': [
    'مبلغ‌های ستون «{0}» به {1} نیست. آن‌ها را در فایل به {1} تبدیل کنید و عنوان ستون را هم اصلاح کنید.',
    'The column “{0}” is not in {1}. Convert its amounts to {1} in the file, and correct the title.',
  ],
  'Import-Unknown-Word': ['«{1}» برای ستون «{0}» شناخته نشد.', '“{1}” is not known in the column “{0}”.'],
  'Import-Without-Rows': ['زیر عنوان‌های این فایل سطری نیست.', 'This file has no rows below its titles.'],
  'Merge-Goes': [
    'این اشخاص حذف می‌شوند. همهٔ اسنادشان به او می‌رسد، و مشخصاتی هم که او ندارد، مثل تلفن یا نشانی. این کار برگشت ندارد.',
    'These contacts go. The one you keep gets all their records, and the details that it lacks, such as a phone number or an address. This cannot be undone.',
  ],
  'Merge-In': ['شخصی که می‌ماند', 'Contact to keep'],
  'Merge-With': ['شخص دیگر', 'Other contact'],
  'Not-A-Spreadsheet': [
    'این فایل خوانده نشد. یک فایل اکسل (.xlsx) بدون رمز انتخاب کنید.',
    'This file could not be read. Choose an Excel file (.xlsx) without a password.',
  ],
  'Online-Payment-Link': ['پیوند پرداخت آنلاین', 'Payment link'],
  'Own-Projects': ['پروژه‌های شما', 'Your projects'],
  'Own-Projects-This-Year': ['امسال در پروژه‌های شما', 'Your projects this year'],
  'Percent-By-Category': ['درصد بر پایهٔ دسته‌بندی', 'Percent by category'],
  'Percent-By-Product': ['درصد بر پایهٔ کالا', 'Percent by product'],
  'Petty-Cash-Info': ['مشخصات تنخواه', 'Petty cash details'],
  'Petty-Cash-Not-Found': [
    'این تنخواه پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This petty cash fund was not found. It may have been deleted, or closed to you.',
  ],
  'Petty-Cash-Saved': ['تنخواه ذخیره شد.', 'Petty cash saved.'],
  'Phone-Info': ['تلفن', 'Phone'],
  POS: ['کارت‌خوان', 'POS terminal'],
  'Project-Info': ['مشخصات پروژه', 'Project details'],
  'Project-Saved': ['پروژه ذخیره شد.', 'Project saved.'],
  'Purchase-Price': ['قیمت خرید', 'Purchase price'],
  'Salesman-Info': ['مشخصات فروشنده', 'Salesman details'],
  'salesman-Not-Found': [
    'این فروشنده پیدا نشد. شاید حذف شده باشد.',
    'This salesman was not found. It may have been deleted.',
  ],
  'Select-Cash': ['انتخاب صندوق', 'Select cash desk'],
  'Select-Category': ['انتخاب دسته‌بندی', 'Select category'],
  'Select-Petty-Cash': ['انتخاب تنخواه', 'Select petty cash fund'],
  'Select-Project': ['انتخاب پروژه', 'Select project'],
  'Share-Holder-Has-Share': [
    'این شخص سهم دارد و سهامدار می‌ماند. ابتدا سهم او را حذف کنید.',
    'This contact holds a share and stays a shareholder. Remove the share first.',
  ],
  'Share-Holder-Saved': ['سهامداران ذخیره شد.', 'Shareholders saved.'],
  'Share-Holder-Twice': [
    '«{0}» در دو ردیف آمده است. سهم او را در یک ردیف وارد کنید.',
    '“{0}” stands in two rows. Enter the share in one of them.',
  ],
  'Sheet-Too-Long': [
    'این فایل بیش از 20 هزار سطر دارد. آن را به چند فایل تقسیم کنید.',
    'This file has more than 20 thousand rows. Split it into several.',
  ],
  'Show-Other-Accounts': ['نمایش سایر حساب‌ها', 'Show other accounts'],
  'Tax-Acceptance-Number': ['شمارهٔ پذیرندگی', 'Merchant number'],
  'Tax-Payment-Switch': ['شمارهٔ سوییچ پرداخت', 'Payment switch number'],
  'Tax-Terminal-Number': ['شمارهٔ پایانه', 'Terminal number'],
  'Valid-For': ['اعتبار پیوند', 'Valid for'],
} satisfies Texts;
