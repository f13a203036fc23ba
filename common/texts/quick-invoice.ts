import type { Texts } from './texts';

/** Texts of the area quick-invoice. */
export const quickInvoice = {
  'Add-Folder': ['پوشهٔ جدید', 'New folder'],
  'Added-To-Paid-Sale': [
    'به فاکتور پرداخت‌شدهٔ {0} اضافه شد. برای مشتری بعدی «جدید»{1} را بزنید.',
    'Added to invoice {0}, which is already paid. For the next customer press “New”{1}.',
  ],
  Advanced: ['پیشرفته', 'Advanced'],
  'All-Contacts': ['همهٔ اشخاص', 'All contacts'],
  'All-Products': ['همهٔ کالاها', 'All products'],
  'Contact-Category': ['دسته‌بندی اشخاص', 'Contact category'],
  'Discount-Amount-Hint': [
    'اگر درصد هم وارد شود، مبلغ سقف تخفیف است.',
    'Beside a percent, the amount is the most that is given.',
  ],
  'Discount-Ends-Before-Start': ['پایان تخفیف پیش از آغاز آن است.', 'The discount ends before it begins.'],
  'Discount-Given-Already': [
    'این تخفیف‌های یک‌بارمصرف در این میان مصرف شده است: {0}. با این حال فاکتور با آن ذخیره شود؟',
    'These one-time discounts have been given meanwhile: {0}. Save the invoice with them all the same?',
  ],
  'Discount-No-Longer-Given': [
    'تخفیفی که این فاکتور گرفته بود دیگر به همان صورت داده نمی‌شود و برداشته شد. مبلغ را ببینید و دوباره ذخیره کنید.',
    'The discount that this invoice had taken is no longer given as it was, and has been removed. Look at the amount and save again.',
  ],
  'Discount-Item-Not-Found': [
    'این تخفیف پیدا نشد. شاید حذف شده باشد.',
    'This discount was not found. It may have been deleted.',
  ],
  'Enter-Folder': ['نام پوشه', 'Folder name'],
  'Fee-Left-Books': [
    'کارمزد {0} هم همراه پولی که پس داده شد از حساب‌ها برداشته شد. اگر بانک آن را برنمی‌گرداند، آن را به‌صورت هزینه ثبت کنید.',
    'The fee of {0} has left the books with the money that was given back. If the bank keeps it, record it as an expense.',
  ],
  Folder: ['پوشه', 'Folder'],
  'Customer-Pays-Now': [
    'این فاکتور از اعتبار مالی مشتری بیشتر است. آیا مشتری اکنون می‌پردازد؟ در این صورت فاکتور و دریافت آن با هم ذخیره می‌شوند.',
    'This invoice is above the customer’s credit limit. Does the customer pay now? Then the invoice and its receipt are saved together.',
  ],
  'Give-Back-Amount': ['پس دادن {0}', 'Give back {0}'],
  'Received-By-Colleague': [
    'این پول را همکاری گرفته است که دریافت او به شما نشان داده نمی‌شود. خود او، یا کسی که آن دریافت را می‌بیند، پول را پس می‌دهد.',
    'A colleague has received this money, and you do not see that receipt. The colleague, or somebody who sees it, gives the money back.',
  ],
  'Give-Back-Where-Paid': [
    'این مبلغ از پول فروش به «{0}» نیامده است. جایی را انتخاب کنید که پول به آن آمده است. اگر پول را از «{0}» می‌دهید، پس از آن در خزانه انتقالی با همین مبلغ از «{0}» به آنجا ثبت کنید.',
    'That much of the sale’s money did not come into “{0}”. Select where it came in. If you give the money from “{0}”, then record a transfer of the same amount from “{0}” to there under Treasury.',
  ],
  'Give-Back-For-Check': [
    'پول این فروش با چک آمده است. آنچه را پس می‌دهید، در خزانه به‌صورت پرداخت به مشتری ثبت کنید.',
    'This sale was paid by cheque. Record what you give back as a payment to the customer under Treasury.',
  ],
  'Given-Back-To-Account': [
    'این مبلغ از حساب «{0}» تسویه شده بود و با «ذخیره» به آن برمی‌گردد. اگر پول را پس می‌دهید، پس از آن در خزانه پرداختی با همین مبلغ به «{0}» ثبت کنید.',
    'That much was settled from the account of “{0}”, and “Save” returns it there. If you give the money back, then record a payment of the same amount to “{0}” under Treasury.',
  ],
  'Line-Needs-Warehouse': ['انبار این ردیف را انتخاب کنید.', 'Select a warehouse for this line.'],
  'Lines-Need-Warehouse': [
    'انبار کالاها را انتخاب کنید یا «رسید انبار» را با آخرین دکمهٔ بالای کالاها خاموش کنید.',
    'Select a warehouse for the goods, or switch “Warehouse receipt” off by the last button above them.',
  ],
  'Move-Receipt-To': ['انتقال دریافت به نام {0}', 'Move the receipt to {0}'],
  'New-Before-Money': [
    'پول این فروش هنوز باید پس داده شود یا به نام مشتری تازه برود. با این حال فروش بعدی باز شود؟',
    'Money of this sale is still to be given back, or to be moved to its new customer. Start the next sale all the same?',
  ],
  'No-Discount': ['بدون تخفیف', 'No discount'],
  'No-Discount-Items': ['برای این فاکتور تخفیفی تعریف نشده است.', 'No discount applies to this invoice.'],
  'One-Time': ['یک‌بارمصرف', 'One time'],
  'Picker-Width': ['پهنای فهرست کالاها', 'Width of the product panel'],
  'Pick-Serials-In-Advanced': [
    '«{0}» شمارهٔ سریال دارد. برای انتخاب آن «پیشرفته» را بزنید؛ وگرنه شماره در موجودی می‌ماند.',
    '“{0}” has serial numbers. Press “Advanced” to choose them, or they stay in stock.',
  ],
  'Product-Category': ['دسته‌بندی کالا', 'Product category'],
  'Quick-Access-Add': [
    'کالاهای پرفروش را در پوشه‌ها بچینید تا سریع‌تر پیدا شوند.',
    'Put your best sellers into folders to find them faster.',
  ],
  'Quick-Access-Empty': ['اینجا هنوز چیزی نیست', 'Nothing here yet'],
  'Receive-Amount': ['دریافت {0}', 'Receive {0}'],
  'Rename-Folder': ['تغییر نام پوشه', 'Rename folder'],
  'Return-Amount-To-Account': ['برگشت {0} به حساب مشتری', 'Return {0} to the customer’s account'],
  'Sale-Keeps-Earlier-Receipt': [
    'فاکتور ذخیره شد، اما رسید انبار قبلی آن تغییر نکرد، چون دسترسی حذف رسید انبار ندارید. آن را همکاری با این دسترسی اصلاح کند.',
    'The invoice is saved, but its earlier warehouse receipt stays as it was: you may not delete warehouse receipts. Let a colleague who may correct it.',
  ],
  'Sale-Money-Changed': [
    'پول این فروش در این میان ثبت یا اصلاح شده است. اکنون چیز دیگری ثبت نشد. مبلغ تازه را ببینید.',
    'The money of this sale has been recorded or corrected meanwhile. Nothing more was recorded now. See the new amount.',
  ],
  'Sale-Saved-Receipt-Unknown': [
    'فاکتور ذخیره شد، اما معلوم نیست که رسید انبار آن هم ثبت شده باشد. فاکتور را دوباره ذخیره کنید؛ چیزی دو بار ثبت نمی‌شود.',
    'The invoice is saved, but nobody knows whether its warehouse receipt is. Save it again: nothing is recorded twice.',
  ],
  'Sale-Saved-With-Earlier-Receipt': [
    'فاکتور ذخیره شد، اما رسید انبار قبلی آن تغییر نکرد.',
    'The invoice is saved, but its earlier warehouse receipt stays as it was.',
  ],
  'Sale-Saved-Without-Receipt': [
    'فاکتور ذخیره شد، اما رسید انبار آن ثبت نشد.',
    'The invoice is saved, but its warehouse receipt is not.',
  ],
  'Sale-Without-Lines': [
    'فاکتور ذخیره‌شده نمی‌تواند خالی شود. اگر همهٔ کالاها پس آمده است، آن را همان‌طور که بود بگذارید، فاکتور برگشت از فروش ثبت کنید و پول را در آن پس بدهید.',
    'A saved sale cannot be left empty. If all its goods have come back, leave it as it was, record a sales return and pay the money back there.',
  ],
  'Scan-Into-New-Sale': [
    'این فروش دیگر تغییر نمی‌کند. ردیف‌های تازه را حذف و در فروش جدید ثبت کنید.',
    'This sale can no longer be changed. Delete the new lines and enter them in a new sale.',
  ],
  'Scan-Not-Taken': [
    'این اسکن ثبت نشد. اول پنجرهٔ باز را ببندید، بعد دوباره اسکن کنید.',
    'This scan was not taken. Close the open window first, then scan again.',
  ],
  'Select-Folder-To-Rename': ['پوشه را انتخاب کنید', 'Select a folder'],
  'Settle-Amount-From-Account': ['تسویهٔ {0} از حساب مشتری', 'Settle {0} from the customer’s account'],
  'Take-Off-Invoice': ['حذف {0} از فاکتور', 'Take {0} off the invoice'],
  'Up-To': ['تا سقف', 'up to'],
  'Use-Count': ['دفعات استفاده', 'Times used'],
  'Use-Date': ['تاریخ استفاده', 'Date used'],
  'X-Selected': ['{0} مورد انتخاب شده', '{0} selected'],
} satisfies Texts;
