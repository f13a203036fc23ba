import type { Texts } from './texts';

/** Texts of the area products. */
export const products = {
  'Barcode-Of-Several': [
    '«{0}» برداشته شد. همین بارکد برای کالای دیگری هم ثبت شده است: {1}',
    'Taken: {0}. The same barcode is recorded for: {1}',
  ],
  '2Columns-Label': ['برچسب دو ستونی', 'Label, 2 columns'],
  '3Columns-Label': ['برچسب سه ستونی', 'Label, 3 columns'],
  Average: ['میانگین', 'Average'],
  'Barcode-Misread': [
    'اسکن این بارکد این‌ها را مانند برچسب نمی‌خواند: {0}. الگوی بارکد برای آن‌ها جا ندارد.',
    'A scan will not read these as the label says: {0}. The barcode template has no room for them.',
  ],
  'Barcode-Template': ['الگوی بارکد', 'Barcode template'],
  'Barcodes-Misread-Are-You-Sure': [
    'اسکن بارکد این ردیف‌ها کالا، مقدار، واحد یا قیمت دیگری می‌دهد: {0}. با این حال چاپ شوند؟',
    'Scans of these rows’ barcodes will give another product, quantity, unit or price: {0}. Print them anyway?',
  ],
  Calculate: ['محاسبه', 'Calculate'],
  'Change-Price': ['تغییر گروهی قیمت', 'Change prices in bulk'],
  'Code-39-Is-Wide': [
    'بارکدهای بلند Code 39 روی برچسب باریک‌تر از 50 میلی‌متر خوانده نمی‌شوند. Code 128B باریک‌تر است.',
    'Long Code 39 barcodes are too fine for scanners on labels narrower than 50 mm. Code 128B takes less room.',
  ],
  'Count-Without-Serial-Numbers': [
    'شماره‌های سریال «{0}» از موجودی آن بیشتر می‌شد، چون در انبارگردانی سند {1} ({2}) سریال کالاهای کسری انتخاب نشده است. ابتدا آن انبارگردانی را بازگشایی کنید.',
    '“{0}” would have more serial numbers than pieces, because the stock count in document {1} ({2}) missed some without naming their numbers. Reopen that count first.',
  ],
  'Decimal-Part': ['بخش اعشاری', 'decimals'],
  'Draw-Barcode': ['چاپ بارکد', 'Print barcode'],
  'Draw-Code': ['چاپ کد', 'Print code'],
  'Draw-Name': ['چاپ نام', 'Print name'],
  'Draw-Price': ['چاپ قیمت', 'Print price'],
  'Draw-Quantity': ['چاپ مقدار', 'Print quantity'],
  'First-Save-Prices': ['ابتدا قیمت‌هایی را که نوشته‌اید ذخیره کنید.', 'Save the prices that you have typed first.'],
  Ignore: ['نادیده', 'ignored'],
  'Integer-Part': ['بخش صحیح', 'whole part'],
  'Multi-Unit': ['افزودن واحد فرعی', 'Add second unit'],
  'Name-As-Texts': ['نوشتن نام در توضیح فروش و خرید', 'Copy the name into the sales and purchase texts'],
  'No-Product-With-Barcode': ['کالایی با این بارکد ثبت نشده است.', 'No product has this barcode.'],
  'No-Product-With-Serial-Number': ['کالایی با این شمارهٔ سریال ثبت نشده است.', 'No product has this serial number.'],
  'Number-Of-Barcodes': ['تعداد بارکد', 'Number of barcodes'],
  'Page-Link': ['پیوند صفحه', 'Page link'],
  'Page-Note': ['یادداشت صفحه', 'Page note'],
  'Page-Title': ['عنوان صفحه', 'Page title'],
  Pieces: ['عدد', 'pcs'],
  'Product-Prices-Locked': [
    'مجوز تغییر قیمت کالاها و خدمات ثبت‌شده را ندارید.',
    'You are not allowed to change the prices of stored products and services.',
  ],
  'Product-Prices-Not-Allowed': [
    'مجوز تغییر قیمت کالاها و خدمات ثبت‌شده را ندارید. این‌ها را به مقدار قبلی برگردانید: {0}',
    'You are not allowed to change the prices of stored products and services. Set these back: {0}',
  ],
  'Price-List-Deleted': [
    'فهرست قیمت «{0}» در این میان حذف شده است. فهرست دیگری برگزینید یا جای آن را خالی بگذارید.',
    'The price list “{0}” has been deleted meanwhile. Choose another, or leave it empty.',
  ],
  'Price-List-Exists': [
    'دو فهرست قیمت عنوان «{0}» دارند. برای یکی عنوان دیگری وارد کنید.',
    'Two price lists have the title “{0}”. Enter another title for one of them.',
  ],
  'Price-List-Changes-Currency': [
    'قیمت‌ها به ارز تازه تبدیل نمی‌شوند: {1} کالا و خدمت در فهرست «{0}» بی‌قیمت می‌مانند تا قیمتی به ارز تازه بگیرند. ارز فهرست عوض شود؟',
    'Prices are not converted: {1} {1|item has|items have} no price in the list “{0}” until one is entered in the new currency. Change the currency of the list?',
  ],
  'Price-List-In-Use': [
    'فهرست قیمت «{0}» با قیمت {1} کالا و خدمت حذف می‌شود. {2} شخص و {3} صفحهٔ عمومی از این پس قیمت فروش را می‌گیرند. حذف شود؟',
    'The price list “{0}” is deleted with its prices of {1} {1|item|items}. {2} {2|contact|contacts} and {3} public {3|page|pages} will have the sales price instead. Delete it?',
  ],
  'Price-List-Page-Not-Found': [
    'این صفحه پیدا نشد. شاید حذف شده باشد.',
    'This page was not found. It may have been deleted.',
  ],
  'Price-List-Page-Saved': ['صفحه ذخیره شد.', 'Page saved.'],
  'Price-Lists-Gone': [
    'این فهرست‌های قیمت حذف شده‌اند یا واحد پول دیگری گرفته‌اند: {0}. قیمت‌هایی که برای آن‌ها نوشته‌اید ذخیره نمی‌شود.',
    'These price lists were deleted, or have another currency now: {0}. What you typed for them is not saved.',
  ],
  'Price-Lists-In-Settings': [
    'قیمتی که عنوانش فهرست قیمت کسب‌وکار نیست در فاکتور نمی‌آید. فهرستی با همین عنوان و واحد پول در «تنظیمات مالی»، بخش «سایر» بسازید.',
    'A price whose title is no price list of the business is not offered in invoices. Add a list with this title and currency under “Financial settings”, “Other”.',
  ],
  'Prices-Below-Zero': [
    'قیمت {0} مورد کمتر از صفر می‌شود: {1}',
    'The prices of {0} {0|item|items} would fall below zero: {1}',
  ],
  'Prices-Changed-Meanwhile': [
    'قیمت این موارد در این میان تغییر کرده است: {0}. با این حال قیمت‌های شما ذخیره شود؟',
    'These prices have changed meanwhile: {0}. Save yours all the same?',
  ],
  'Prices-That-Change': ['قیمت {0} مورد تغییر می‌کند.', 'The prices of {0} {0|item|items} will change.'],
  'Product-Import-Notes': [
    '<ul><li>فایل نمونه را دانلود و پر کنید. روی سطر مثال بنویسید.</li><li>عنوان ستون‌ها را در سطر اول نگه دارید. فایل خروجی همین فهرست هم خوانده می‌شود.</li><li>نام کالا یا خدمت لازم است. بقیهٔ ستون‌ها می‌توانند خالی بمانند.</li><li>فقط موارد جدید ساخته می‌شوند. موارد ثبت‌شده، مثلاً قیمت آن‌ها، تغییر نمی‌کنند.</li><li>اگر «کد حسابداری» خالی باشد، خودکار داده می‌شود.</li><li>«ضریب تبدیل» یعنی هر واحد اصلی چند واحد فرعی است. مثلاً برای کارتن 12 بسته‌ای: واحد اصلی «کارتن»، واحد فرعی «بسته»، ضریب 12.</li><li>«مالیات فروش» و «مالیات خرید» به درصد است. خالی یعنی نرخ کسب‌وکار و صفر یعنی معاف.</li><li>«تعداد» خوانده نمی‌شود. موجودی اول کار را در «ماندهٔ افتتاحیه» وارد کنید.</li></ul>',
    '<ul><li>Download the sample file and fill it in. Write over the example row.</li><li>Keep the column titles in the first row. A file exported from this list can be read too.</li><li>The name of the product or service is required. All other columns may stay empty.</li><li>Only new ones are made. Those that are there keep their prices and all else.</li><li>Where the accounting code is empty, one is given automatically.</li><li>The conversion factor says how many second units make one main unit. For cartons of 12 packs: main unit “Carton”, second unit “Pack”, factor 12.</li><li>Sales tax and purchase tax are percentages. An empty cell means the rate of the business, 0 means exempt.</li><li>Quantities are not read. Enter the stock you begin with under “Opening balance”.</li></ul>',
  ],
  'Product-Info': ['مشخصات کالا', 'Product details'],
  'Product-Name-Field': ['نام کالا از روی', 'Product name from'],
  Quantity2: ['مقدار', 'Quantity'],
  'Scan-Out-Of-Place': ['این اسکن ثبت نشد: اینجا جای بارکد نیست.', 'This scan was not taken: no barcode belongs here.'],
  'Serial-Number-Has-Left': [
    'شمارهٔ سریال {0} قبلاً از موجودی خارج شده است.',
    'Serial number {0} has already left the inventory.',
  ],
  'Serial-Number-Is-In-Stock': [
    'شمارهٔ سریال {0} قبلاً وارد موجودی شده است.',
    'Serial number {0} is already in the inventory.',
  ],
  'Serial-Number-Moved-Later': [
    'شمارهٔ سریال {0} در فاکتور، برگشت یا انبارگردانی بعدی هم آمده است. ابتدا آن را حذف یا بازگشایی کنید.',
    'Serial number {0} is also in a later invoice, return or stock count. Delete or reopen that first.',
  ],
  'Serial-Numbers-Maybe-Back': [
    'کالای این شماره‌های سریال قبلاً از موجودی خارج شده است: {0}. آیا دوباره خریداری شده و اکنون موجود است؟',
    'The goods with these serial numbers have already left the inventory: {0}. Were they bought back, and are they here now?',
  ],
  'Serial-Number-Was-Sold-That-Day': [
    'شمارهٔ سریال {0} در همین روز فروخته شده است. برگشت آن را با برگشت از فروش ثبت کنید، یا تاریخ خرید را یک روز بعد بگذارید.',
    'Serial number {0} was sold on this day. Record it as a sales return, or date the purchase a day later.',
  ],
  'Service-Info': ['مشخصات خدمت', 'Service details'],
  'Service-Name': ['نام خدمت', 'Service name'],
  'Show-Available': ['نمایش موجود بودن کالا', 'Show whether in stock'],
  'Show-Category': ['نمایش دسته‌بندی', 'Show category'],
  'Show-Code2': ['نمایش کد', 'Show code'],
  'Show-Description': ['نمایش شرح', 'Show description'],
  'Show-Image': ['نمایش تصویر', 'Show picture'],
  'Show-Price': ['نمایش قیمت', 'Show price'],
  'Show-Product-Code': ['نمایش کد کالا', 'Show product code'],
  'Show-Quantity': ['نمایش موجودی', 'Show quantity in stock'],
  'Show-Quantity-In-Warehouse': ['نمایش موجودی انبار', 'Show quantity in warehouse'],
  'Stock-Would-Fall-Short': [
    'موجودی این کالاها منفی می‌شود: {0}',
    'The inventory of these products would fall below zero: {0}',
  ],
  'Track-Quantity-Is-Fixed': [
    'این کالا در سال مالی جاری گردش دارد و کنترل موجودی آن تغییر نمی‌کند.',
    'This product has moved in the current fiscal year, so its inventory tracking cannot change.',
  ],
  'Units-Are-Fixed': [
    'این کالا گردش دارد و موجودی آن به واحد اصلی نگهداری می‌شود؛ واحدی که اصلی بوده است نمی‌تواند فرعی شود، و برعکس.',
    'This product has moved, and its stock is kept in the main unit: what was the main unit cannot become the second one, nor the other way round.',
  ],
  'Units-Have-One-Name': [
    'واحد اصلی و واحد فرعی یک نام دارند. نام یکی را عوض کنید یا واحد فرعی را خالی بگذارید.',
    'The main and the second unit have one name. Change one of them, or leave the second unit empty.',
  ],
  'x-Per-y': ['هر {1} {0}', '{0} per {1}'],
} satisfies Texts;
