import type { Texts } from './texts';

/** Texts of the area invoices. */
export const invoices = {
  'Account-Balance': ['ماندهٔ حساب', 'Account balance'],
  Added: ['اضافه', 'Added'],
  'Added-To-Total': ['به مبلغ کل اضافه می‌شود', 'Added to the total'],
  'Additions-And-Deductions': ['اضافات و کسورات', 'Additions and deductions'],
  'After-Discount': ['مبلغ پس از تخفیف', 'After discount'],
  'Agreement-Runs-On-Invoice': [
    'بهای کالای برگشتی از اقساط قرارداد {0} کم می‌شود. اگر همهٔ کالا برگشته است، قرارداد را لغو کنید.',
    'What comes back is taken off the installments of agreement {0}. If all of it does, cancel the agreement.',
  ],
  'All-Rows': ['همهٔ ردیف‌ها', 'All rows'],
  'Approved-Next': ['تأیید و فاکتور بعدی', 'Approve and start next'],
  'Buyer-Signature': ['مهر و امضای خریدار', 'Buyer’s stamp and signature'],
  'On-Contact-Account': ['در حساب شخص', 'On the contact’s account'],
  'By-Installments': ['به‌صورت اقساط', 'By installments'],
  'Calculate-Unit-Price': ['محاسبهٔ قیمت', 'Calculate price'],
  'Product-Has-No-Price': [
    '«{0}» قیمت فروش ندارد و با مبلغ صفر اضافه شد.',
    '“{0}” has no sales price and was added at 0.',
  ],
  'Product-Is-Inactive': ['«{0}» غیرفعال است.', '“{0}” is inactive.'],
  'Closed-Payments': ['پرداخت‌هایی که به آن‌ها دسترسی ندارید', 'Payments that you have no access to'],
  'Closed-Receipts': ['دریافت‌هایی که به آن‌ها دسترسی ندارید', 'Receipts that you have no access to'],
  'Copy-Leaves-Closed': [
    'این‌ها غیرفعال یا برای شما بسته است و در رونوشت نیامد: {0}',
    'Inactive or closed to you, so the copy comes without: {0}',
  ],
  'Copy-Brings-Inactive': ['در این رونوشت غیرفعال است: {0}', 'Inactive in this copy: {0}'],
  'Copy-Keeps-Taxes': [
    'مالیات این‌ها در رونوشت همان مالیات فاکتور اصلی است، نه به نرخ امروز: {0}',
    'Taxed in this copy as in the original, not at today’s rate: {0}',
  ],
  'Copy-Without-Discount': [
    'تخفیفی که دیگر به همان صورت داده نمی‌شود، در این رونوشت نیامد: {0}',
    'Left out of this copy, for it is no longer given as it was: {0}',
  ],
  Deducted: ['کسر', 'Deducted'],
  'Draw-Invoice-Number': ['چاپ شمارهٔ فاکتور', 'Print invoice number'],
  'Draw-Receiver': ['چاپ گیرنده', 'Print recipient'],
  'Draw-Sender': ['چاپ فرستنده', 'Print sender'],
  Excel: ['اکسل', 'Excel'],
  Filter: ['فیلتر', 'Filter'],
  'Form-Buyer': ['مشخصات خریدار', 'Buyer'],
  'Form-Seller': ['مشخصات فروشنده', 'Seller'],
  'Hidden-Column': ['{0} (ستون پنهان)', '{0} (hidden column)'],
  ImportFromExcel: ['ورود از اکسل', 'Import from Excel'],
  'Discount-Of-Other-Contact': [
    'تخفیف طرف حساب قبلی از فاکتور برداشته شد.',
    'The discount of the earlier contact has been taken off the invoice.',
  ],
  'Draft-Approved-Before': [
    'این پیش‌نویس قبلاً تأیید شده و فاکتور {0} از آن ثبت شده است. فاکتور دیگری از آن ثبت شود؟',
    'This draft has been approved before, as invoice {0}. Make another invoice of it?',
  ],
  'Draft-Approved-Save-Anew': [
    'این پیش‌نویس در این میان تأیید شده و فاکتور {0} از آن ثبت شده است. نوشتهٔ شما پیش‌نویس تازه‌ای شود؟',
    'This draft has been approved meanwhile, as invoice {0}. Save yours as a new draft?',
  ],
  'Invalid-Invoice-Status': [
    'این فاکتور پیش‌نویس است. ابتدا آن را تأیید کنید.',
    'This invoice is a draft. Approve it first.',
  ],
  'Invoice-Above-Credit': [
    'این فاکتور از اعتبار مالی مشتری بیشتر است.',
    'This invoice is above the customer’s credit limit.',
  ],
  'Invoice-Costs-Not-Allowed': [
    'مجوز تغییر قیمت را ندارید. هزینهٔ حمل و اضافات را بردارید یا آن‌قدر کم کنید که از آنچه فاکتور پیش‌تر داشته بیشتر نباشد.',
    'You are not allowed to change prices. Remove freight and additions, or lower them to what the invoice had before.',
  ],
  'Invoice-Currency-Is-Fixed': [
    'این فاکتور دریافت یا پرداخت دارد و واحد پول آن تغییر نمی‌کند.',
    'This invoice has a receipt or payment, so its currency cannot change.',
  ],
  'Invoice-Deduction-Not-Allowed': [
    'مجوز دادن تخفیف را ندارید. کسورات را بردارید یا آن‌قدر کم کنید که سهم آن از مبلغ فاکتور از پیش بیشتر نباشد.',
    'You are not allowed to give discounts. Remove the deductions, or lower them to the part of the invoice that they were before.',
  ],
  'Invoice-Deductions-Too-Large': [
    'کسورات از مبلغ فاکتور بیشتر است.',
    'The deductions are larger than the amount of the invoice.',
  ],
  'Invoice-Discount-Not-Allowed': [
    '{0}: مجوز دادن تخفیف را ندارید. ردیف را حذف کنید و بدون تخفیف دوباره وارد کنید.',
    '{0}: you are not allowed to give discounts. Delete each such line and enter it again without one.',
  ],
  'Invoice-Goods-Are-Back': [
    'مجوز تغییر قیمت را ندارید و مشتری این کالاها را پیش‌تر برگردانده است: {0}. ابتدا برگشت‌ها را اصلاح یا حذف کنید.',
    'You are not allowed to change prices, and the customer has already returned these goods: {0}. Correct or delete the returns first.',
  ],
  'Invoice-Has-No-Lines': [
    'فاکتور هیچ ردیفی ندارد. دست‌کم یک ردیف وارد کنید.',
    'The invoice has no lines. Enter at least one.',
  ],
  'Invoice-Has-Payment': [
    'این فاکتور دریافت یا پرداخت دارد. ابتدا آن را حذف کنید.',
    'This invoice has a receipt or payment. Delete that first.',
  ],
  'Invoice-Has-Payment-With-Different-Contact': [
    'این فاکتور پرداختی به نام شخص دیگری دارد. آن را هم اصلاح کنید یا از همکاری که به پرداخت‌ها دسترسی دارد بخواهید.',
    'This invoice has a payment to another contact. Correct the payment too, or ask a colleague who has access to payments.',
  ],
  'Invoice-Has-WarehouseReceipt': [
    'این فاکتور رسید انبار دارد. ابتدا رسید را حذف کنید.',
    'This invoice has a warehouse receipt. Delete the receipt first.',
  ],
  'Invoice-In-Installment-Agreement': [
    'این فاکتور در قرارداد اقساط است. ابتدا آن را از قرارداد بردارید.',
    'This invoice is part of an installment agreement. Take it out of the agreement first.',
  ],
  'Invoice-In-Tax-Collect': [
    'این فاکتور در سامانهٔ مودیان ثبت شده است. ابتدا آن را از فهرست سامانه حذف کنید.',
    'This invoice is among the tax invoices. Remove it from there first.',
  ],
  'Invoice-Tax-Not-Allowed': [
    '{0}: مجوز تغییر قیمت را ندارید و مالیات از نرخ معمول بیشتر است. آن را کم کنید.',
    '{0}: you are not allowed to change prices, and the tax is above the usual rate. Lower it.',
  ],
  'Invoice-Was-Sent-To-Tax-Office': [
    'این فاکتور به سامانهٔ مودیان ارسال شده است و حذف نمی‌شود. به جای آن برگشت ثبت کنید.',
    'This invoice was sent to the tax office, so it cannot be deleted. Record a return instead.',
  ],
  'Invoice-Is-Draft': [
    'این فاکتور پیش‌نویس است. ابتدا آن را تأیید کنید.',
    'This invoice is a draft. Approve it first.',
  ],
  'Invoice-Leaves-Returns': [
    'فاکتور {0} برگشت دارد ({1}). برگشت آن حذف نمی‌شود و در حساب طرف مقابل و موجودی کالا می‌ماند.',
    'Invoice {0} has a return ({1}). That is not deleted: it stays in the contact’s account and in the stock.',
  ],
  'Invoice-Number-Is-Taken': [
    'فاکتور دیگری این شماره را دارد. شمارهٔ دیگری وارد کنید.',
    'Another invoice has this number. Enter another one.',
  ],
  'Invoice-Open-Again': [
    'با جمع تازه، این فاکتور دوباره مانده دارد: {0}',
    'With its new total, something of this invoice is open again: {0}',
  ],
  'Invoice-Price-Not-Allowed': [
    '{0}: مجوز تغییر قیمت را ندارید. ردیف را حذف کنید و دوباره وارد کنید تا قیمت خود کالا بیاید.',
    '{0}: you are not allowed to change prices. Delete each such line and enter it again at the product’s own price.',
  ],
  'Invoice-Rate-Not-Allowed': [
    '{0}: مجوز تغییر قیمت را ندارید و این قیمت با نرخ ارز دیگری حساب شده است. نرخ ارز فاکتور را به {1} برگردانید.',
    '{0}: you are not allowed to change prices, and the price goes by another exchange rate. Set the invoice’s rate back to {1}.',
  ],
  'Invoice-Return': ['فاکتور برگشت', 'Create return'],
  'Invoice-Returned-Before': [
    'از این فاکتور قبلاً برگشت {0} ثبت شده است. آنچه با آن برگشته، از این برگشت حذف کنید.',
    'This invoice already has return {0}. Take out what has come back with that.',
  ],
  'Invoice-Price-Rounded-To-Nothing': [
    'قیمت واحد این کالاها پس از گرد کردن صفر شده است و بدون مبلغ ثبت می‌شوند: {0}. با این حال ذخیره شود؟',
    'The unit prices of these goods have been rounded to zero, so they count for nothing: {0}. Save all the same?',
  ],
  'Invoice-Returned-Too-Cheap': [
    'ارز این برگشت با ارز فاکتور فرق دارد و برای این کالاها کمتر از نصف مبلغ فاکتور برگشت داده می‌شود: {0}. با این حال ذخیره شود؟',
    'This return is in another currency and gives back less than half of what the invoice has charged for these goods: {0}. Save all the same?',
  ],
  'Charged-At-Other-Prices': [
    'این کالاها با قیمت‌های متفاوتی به این شخص فروخته یا از او خریده شده است: {0}. هر قیمت را در ردیف جداگانه‌ای وارد کنید.',
    'These were traded with this contact at different prices: {0}. Enter the pieces of each price in a line of their own.',
  ],
  'Invoice-Return-Not-Allowed': [
    'مجوز تغییر قیمت را ندارید و این برگشت برای این موارد بیش از آنچه به مشتری فروخته شده پس می‌دهد: {0}. برگشت را از خود فاکتور شروع کنید یا شمارهٔ آن را در «ارجاع» بنویسید، و مقدار و مبلغ‌هایش را بیشتر نکنید.',
    'You are not allowed to change prices, and this return gives back more for these than the customer was charged: {0}. Begin the return from the invoice itself or enter its number as the reference, and raise neither its quantities nor its amounts.',
  ],
  'Invoice-Returned-For-More': [
    'مجوز تغییر قیمت را ندارید و برگشت‌های فاکتور {0} بیش از مبلغ تازهٔ آن را پس می‌دهند ({1}). ابتدا برگشت‌ها را اصلاح یا حذف کنید.',
    'You are not allowed to change prices, and the returns of invoice {0} would give back more than it charges ({1}). Correct or delete the returns first.',
  ],
  'Return-Of-Other-Invoice': [
    'این برگشت از فاکتور {0} آغاز شد، ولی مرجع آن فاکتور {1} است. قیمت‌ها و تخفیف‌ها همان فاکتور {0} است. با این حال ذخیره شود؟',
    'This return was begun from invoice {0}, but its reference names {1}. Prices and discounts are still those of {0}. Save all the same?',
  ],
  'Invoice-Returned-Too-Dear': [
    'برای این موارد بیش از مبلغی که در فاکتور بود برگشت داده می‌شود: {0}. با این حال ذخیره شود؟',
    'This return gives back more for these than the invoice has charged: {0}. Save all the same?',
  ],
  'Invoice-Returned-Too-Much': [
    'از این کالاها بیش از مقدار فاکتور برگشت داده شده است: {0}. با این حال ذخیره شود؟',
    'More of these goods has been returned than the invoice holds: {0}. Save all the same?',
  ],
  'Invoice-Settled-By-Receipts': [
    'فاکتور {0} با دریافت یا پرداخت تسویه شده است و علامت آن را تغییر نمی‌دهد. ابتدا دریافت یا پرداخت را حذف کنید.',
    'Invoice {0} is settled by its receipts or payments, whatever its mark. Delete those first.',
  ],
  'Invoice-Tools': ['ابزارهای فاکتور', 'Invoice tools'],
  'Label-Receiver': ['گیرنده', 'To'],
  'Label-Sender': ['فرستنده', 'From'],
  'Left-Without-Serial-Numbers': [
    'با این تغییر، شماره‌های سریال این کالاها از تعداد موجود بیشتر می‌شود: {0}. شماره‌ای که در فاکتور خروج کالا انتخاب نشود، در موجودی می‌ماند و ممکن است دوباره فروخته شود.',
    'This leaves more serial numbers in stock than pieces: {0}. A number stays in stock until it is selected in the invoice with which its piece leaves, and may be sold again.',
  ],
  'Last-Purchase-Cost': ['آخرین خرید', 'Last purchase'],
  'Last-Sales-Price': ['آخرین فروش', 'Last sale'],
  'Last-Sales-Price-To-Contact': ['آخرین فروش به این مشتری', 'Last sale to this customer'],
  'Line-Amount-Below-Zero': [
    'قیمت، تخفیف و مالیات نمی‌توانند منفی باشند.',
    'Price, discount and tax cannot be below 0.',
  ],
  'Line-Discount-Too-Large': ['تخفیف از مبلغ ردیف بیشتر است.', 'The discount is larger than the amount of the line.'],
  'Line-Needs-Product': ['کالا را انتخاب کنید.', 'Product is not selected.'],
  'Line-Needs-Quantity': ['تعداد باید بیشتر از صفر باشد.', 'The quantity must be more than 0.'],
  'Mark-As-Not-Paid': ['علامت پرداخت‌نشده', 'Mark as not paid'],
  'Mark-As-Not-Received': ['علامت دریافت‌نشده', 'Mark as not received'],
  'Mark-As-Not-Returned': ['علامت برگشت‌نشده', 'Mark as not returned'],
  'Mark-As-Not-Sent': ['علامت ارسال‌نشده', 'Mark as not sent'],
  'Mark-As-Paid': ['علامت پرداخت‌شده', 'Mark as paid'],
  'Mark-As-Received': ['علامت دریافت‌شده', 'Mark as received'],
  'Mark-As-Returned': ['علامت برگشت‌شده', 'Mark as returned'],
  'Mark-As-Sent': ['علامت ارسال‌شده', 'Mark as sent'],
  'Merged-Cell': ['خانهٔ ادغام‌شده', 'merged cell'],
  'Never-Sold': ['تاکنون فروخته نشده', 'Never sold'],
  'No-Product-In-Sheet': [
    'هیچ کالایی با کدها یا بارکدهای این فایل پیدا نشد.',
    'No product has the codes or barcodes of this file.',
  ],
  'No-Receipt': ['بدون رسید', 'No receipt'],
  'No-Unit-Price': ['ردیف‌های بدون قیمت', 'Rows without a price'],
  'Only-Stock-Is-Listed': [
    'در این فهرست تنها کالاهای موجود می‌آیند.',
    'This list holds only products that are in stock.',
  ],
  'Out-Of-Stock-Left-Out': [
    'کالاهای ناموجود در این فهرست نمی‌آیند.',
    'Products that are out of stock are left out of this list.',
  ],
  'Percent-Or-Amount': ['درصد یا مبلغ (کلید ٪)', 'Percent or amount (key %)'],
  'Prices-Stay-Agreed': [
    'قیمت ردیف‌های این فاکتور توافق شده است و تغییر نمی‌کند. فهرست قیمت تازه فقط برای ردیف‌هایی است که اضافه کنید.',
    'The prices of this invoice are agreed and stay. The new price list holds only for lines that you add.',
  ],
  'Print-Address': ['چاپ برچسب نشانی', 'Print address labels'],
  'Print-Invoice': ['چاپ فاکتور', 'Print invoices'],
  'Product-Quantity': ['تعداد کالا در فاکتورها', 'Product quantities'],
  Returned: ['برگشت‌شده', 'Returned'],
  'Select-From-Category': ['انتخاب از دسته‌بندی', 'From categories'],
  'Selected-Row': ['ردیف انتخاب‌شده', 'Selected row'],
  'Seller-Signature': ['مهر و امضای فروشنده', 'Seller’s stamp and signature'],
  'Sheet-Cells-Unread': [
    '{0} ردیف فایل وارد نشد، چون خانه‌ای در آن خوانده نشد: {1}',
    '{0} {0|row|rows} of the file left out, as a cell cannot be read: {1}',
  ],
  'Sheet-Codes-Ambiguous': [
    '{0} ردیف فایل وارد نشد، چون کد آن به چند کالا می‌خورد. نام یا بارکد کالا را هم در فایل بنویسید: {1}',
    '{0} {0|row|rows} of the file left out, as the code fits several products. Add a column with names or barcodes: {1}',
  ],
  'Sheet-Codes-Differ': [
    '{0} ردیف فایل وارد نشد، چون کد و بارکد آن مال دو کالای مختلف است: {1}',
    '{0} {0|row|rows} of the file left out, as code and barcode belong to different products: {1}',
  ],
  'Sheet-Codes-Doubtful': [
    'در {0} ردیف فایل نام کالا با کد جور نیست. شاید کدها مال فروشنده است: {1}',
    'In {0} {0|row|rows} of the file the name does not fit the code, which may be the supplier’s own: {1}',
  ],
  'Sheet-Has-Other-Money': [
    'مبلغ‌های فایل تبدیل نمی‌شود و به {0} وارد می‌شود، ولی در فایل واحد دیگری نوشته شده است: {1}.',
    'The amounts of the file are taken as {0} without being converted, though it names another unit: {1}.',
  ],
  'Sheet-Has-Other-Terms': [
    'قیمت برای یک واحد و بدون مالیات وارد می‌شود و تخفیف برای کل ردیف، ولی در فایل نوشته شده است: {0}.',
    'Prices are taken as those of one unit without tax, and discounts as those of a whole line, though the file says: {0}.',
  ],
  'Sheet-Has-Small-Numbers': [
    'عددهای این ستون‌ها برای مبلغ خیلی کوچک است: {0}. آیا درصد است؟',
    'These columns hold numbers too small for amounts: {0}. Are they percentages?',
  ],
  'Sheet-Has-Unread-Parts': [
    'این بخش‌های فایل به هیچ فیلدی وصل نیست و خوانده نمی‌شود: {0}.',
    'These parts of the file fill no field and are not read: {0}.',
  ],
  'Sheet-Has-Hidden-Rows': [
    'این فایل {0} ردیف پنهان یا خط‌خورده هم دارد که وارد می‌شود.',
    'Hidden or crossed-out rows of this file come in too: {0}.',
  ],
  'Workbook-Has-Other-Sheets': [
    'فقط برگه‌ای وارد می‌شود که هنگام ذخیرهٔ فایل باز بوده است. {0} برگهٔ دیگر هم اطلاعات دارد. برای ورود هر کدام، آن را باز و فایل را ذخیره کنید.',
    'Only the sheet comes in that was open when the file was saved. {0} {0|other sheet has|other sheets have} data too. To import one, open it and save the file.',
  ],
  'Sheet-Amounts-Differ': [
    'مبلغ {0} ردیف با آنچه در فایل آمده یکی نیست: {1}.',
    '{0} {0|row comes|rows come} to another amount than the file says: {1}.',
  ],
  'x-Here-y': ['{0}، اینجا {1}', '{0}, here {1}'],
  'Sheet-Replaces-Lines': [
    'این ردیف‌ها در فایل نیستند و حذف می‌شوند: {0}.',
    'These lines are not in the file and will be removed: {0}.',
  ],
  'Import-All-The-Same': ['با این حال وارد شود؟', 'Import all the same?'],
  'Sheet-Prices-Kept': [
    'قیمت یا تخفیف {0} ردیف فایل وارد نشد، چون اجازهٔ تغییر آن را ندارید: {1}',
    'Price or discount of {0} {0|row|rows} of the file left out, as you may not change it: {1}',
  ],
  'Sheet-Prices-Rounded': [
    'قیمت واحد در {0} ردیف فایل گرد شد و مبلغ آن با فایل فرق دارد: {1}',
    'The unit price of {0} {0|row|rows} was rounded, so the amount differs from the file: {1}',
  ],
  'Sheet-Taxes-Unusual': [
    'مالیات {0} ردیف فایل با نرخ مالیات کالا در این فاکتور نمی‌خواند و همان‌طور وارد شد: {1}',
    'The tax of {0} {0|row|rows} of the file is not at the product’s rate in this invoice, and came in as it is: {1}',
  ],
  'Sheet-Rules-Unused': [
    'به‌جای تخفیف فاکتور، تخفیف‌های فایل آمد و {1} استفاده‌نشده ماند.',
    'The discounts of the file took the place of the invoice’s, and this stays unused: {1}',
  ],
  'Sheet-Products-Inactive': [
    '{0} ردیف فایل وارد نشد، چون کالای آن غیرفعال است: {1}',
    '{0} {0|row|rows} of the file left out, as the product is inactive: {1}',
  ],
  'Sheet-Products-Without-Stock': [
    '{0} ردیف فایل وارد نشد، چون موجودی آن کنترل نمی‌شود: {1}',
    '{0} {0|row|rows} of the file left out, as the product has no stock: {1}',
  ],
  'Sheet-Rows-Left-Out': [
    '{0} ردیف فایل وارد نشد، چون کالایی با کد آن پیدا نشد: {1}',
    '{0} {0|row|rows} of the file left out, as no product has the code: {1}',
  ],
  'Sheet-Rows-Without-Quantity': [
    '{0} ردیف فایل وارد نشد، چون تعداد آن‌ها بیشتر از صفر نیست: {1}',
    '{0} {0|row|rows} of the file left out, as there is no quantity above zero: {1}',
  ],
  'Taken-Off-For-Returns': ['کسر بابت برگشتی', 'Taken off for returns'],
  'Taken-Off-Total': ['از مبلغ کل کم می‌شود', 'Taken off the total'],
  'Tax-Office-Short': ['مودیان', 'Tax office'],
  'Total-Paid': ['جمع پرداختی', 'Total paid'],
  'Total-Payable': ['مبلغ قابل پرداخت', 'Total payable'],
  'Return-Before-Invoice': [
    'تاریخ این برگشت پیش از تاریخ فاکتور {0} است که برگشت داده می‌شود ({1}). با این حال ذخیره شود؟',
    'This return is dated before the invoice {0} that it takes back ({1}). Save all the same?',
  ],
  'Return-For-Other-Contact': [
    'فاکتور {0} به نام شخص دیگری است و حساب او با این برگشت تغییر نمی‌کند. با این حال برگشت به نام {1} ثبت شود؟',
    'Invoice {0} belongs to somebody else, whose account this return leaves as it is. Save it for {1} all the same?',
  ],
  'Returned-Invoice-Corrected': [
    'فاکتور {0} پس از آغاز این برگشت اصلاح شده است. برگشت به نام {1} و با ردیف‌ها و مبلغ‌های پیشین ذخیره شود؟',
    'Invoice {0} was corrected after this return was begun. Save the return for {1}, with its earlier lines and amounts?',
  ],
  'Returns-Stay-As-They-Were': [
    'فاکتور {0} برگشت دارد ({1}) و این موارد در برگشت تغییر نمی‌کند: {2}. با این حال ذخیره شود؟',
    'Invoice {0} has a return ({1}), where this stays as it was: {2}. Save all the same?',
  ],
  'Scans-Lost': [
    'سرور پاسخ نداد و این اسکن‌ها ثبت نشد. دوباره اسکن کنید:\n{0}',
    'The server gave no answer, so these scans were not taken. Scan them again:\n{0}',
  ],
  'Salesman-Percent': ['درصد فروشنده', 'Salesman’s percent'],
  'Typed-Amounts-Stay': [
    'مبلغ‌هایی که نوشته یا ذخیره شده بود، در واحد پول تازه همان عدد مانده است. قیمت‌ها، تخفیف‌ها و هزینهٔ حمل را بررسی کنید.',
    'Amounts that were typed or saved before have kept their figures in the new currency. Check prices, discounts and freight.',
  ],
  'Total-Received': ['جمع دریافتی', 'Total received'],
  'Unable-To-Delete-Because-Invoice-Has-WarehouseReceipt': [
    'این فاکتور رسید انبار دارد. ابتدا آن را در «رسیدهای انبار» حذف کنید.',
    'This invoice has a warehouse receipt. Delete that first, under “Warehouse receipts”.',
  ],
  'Unable-To-Delete-Because-Invoice-In-Tax-Collect': [
    'این فاکتور در سامانهٔ مودیان ثبت شده است. ابتدا آن را از فهرست سامانه حذف کنید.',
    'This invoice is among the tax invoices. Remove it from there first.',
  ],
  'Unable-To-Delete-Invoice-In-Installment-Agreement': [
    'این فاکتور در قرارداد اقساط است. ابتدا آن را از قرارداد بردارید.',
    'This invoice is part of an installment agreement. Take it out of the agreement first.',
  ],
} satisfies Texts;
