import type { Texts } from './texts';

/** Texts of the area warehouse. */
export const warehouse = {
  'Accounting-Now': ['حسابداری (اکنون)', 'Accounting (now)'],
  'Accounting-Quantity': ['موجودی حسابداری', 'Quantity in the books'],
  Carrier: ['حمل‌کننده', 'Carrier'],
  Consumption: ['مصرف', 'Consumption'],
  'Cost-Of-Current-Row': ['ریز بهای ردیف جاری', 'Cost details of this line'],
  'Counted-Again-Later': [
    'این کالاها در انبارگردانی بعدی هم شمرده شده‌اند: {0}. با این تغییر، موجودی دیگر همان نیست که آنجا شمرده شده است. اگر ادامه می‌دهید، سپس آن انبارگردانی را هم بازگشایی کنید، موجودی اولیه را به‌روزرسانی کنید و آن را دوباره پایان دهید.',
    'A later stock count has these goods too: {0}. With this change the stock is no longer what was counted there. If you go on, then reopen that count as well, update its initial quantities and finish it again.',
  ],
  'Counted-Already': [
    'انبارگردانی پیش از این برای این کالاها مغایرت ثبت کرده است: {0}. اگر آن مغایرت از همین تغییر باشد، دو بار ثبت می‌شود. در این صورت ادامه دهید و تاریخ رسید انبار را روزی بگذارید که کالا واقعاً وارد یا خارج شده است. سپس انبارگردانی را بازگشایی کنید، موجودی اولیه را به‌روزرسانی کنید و آن را دوباره پایان دهید.',
    'A stock count has already booked a difference of these goods: {0}. If it comes from what you are changing here, it is booked twice. In that case go on, and date the warehouse receipt to the day on which the goods really came or left. Then reopen the count, update its initial quantities and finish it again.',
  ],
  'Counted-As-Missing': [
    'انبارگردانی کسری این کالاها را ثبت کرده است: {0}. اگر کالا با همین فاکتور یا رسید خارج شده بود، اول انبارگردانی را بازگشایی کنید و دوباره همین‌جا ذخیره کنید. سپس موجودی اولیه را به‌روزرسانی کنید و انبارگردانی را پایان دهید.',
    'A stock count has found these goods missing: {0}. If they had left with what you are saving here, first reopen the count and save this. Then update the initial quantities and finish the count again.',
  ],
  'Sheet-Without-Counts': [
    'در این فایل شمارشی پیدا نشد و چیزی شمرده نشد. ستون تعداد شمرده‌شده را در فایل بنویسید.',
    'This file has no counts, so nothing was counted. Add a column with the quantities.',
  ],
  'Sheet-Counts-Replaced': [
    'شمارش قبلی {0} کالا جای خود را به شمارش فایل داد و با آن جمع نشد: {1}',
    'The count of {0} {0|product|products} gave way to that of the file, and was not added to it: {1}',
  ],
  'Counted-Lines-Go': [
    'این کالاها شمرده شده‌اند: {0}. ردیف آن‌ها هم حذف شود؟',
    'These goods were counted: {0}. Delete their rows as well?',
  ],
  'Counted-In-Days-To-Come': [
    'تاریخ انبارگردانی هنوز نرسیده است: {0}.',
    'The date of the count is still to come: {0}.',
  ],
  'Counted-Without-Receipts': [
    'این کالاها بدون رسید انبار خرید یا فروش شده‌اند: {0}. اگر هنگام شمارش به انبار آمده یا از آن رفته بودند، اول رسیدها را با تاریخی که پس از انبارگردانی نباشد ثبت و موجودی اولیه را به‌روزرسانی کنید، وگرنه دوباره در دفاتر ثبت می‌شوند.',
    'Bought or sold without a warehouse receipt: {0}. If these goods had come or gone when you counted, first save their receipts, dated no later than the count, and update the initial quantities; otherwise they are booked a second time.',
  ],
  'Create-Other-Receipts': [
    'موجودی این انبار برای این فاکتورها کافی نیست: {0}. رسید بقیهٔ فاکتورها در این انبار ساخته شود؟',
    'This warehouse does not hold enough for these invoices: {0}. Create the receipts of the others in it?',
  ],
  'Delete-Old-Receipts': ['حذف رسیدهای قبلی این فاکتور', 'Delete this invoice’s earlier receipts'],
  'Delete-Rows': ['حذف ردیف‌ها', 'Delete rows'],
  'Delivered-By': ['تحویل‌دهنده', 'Delivered by'],
  'DestinationWarehouse-Must-Be-Different-From-Warehouse': [
    'انبار مقصد باید با انبار مبدأ فرق داشته باشد.',
    'The destination must be another warehouse.',
  ],
  'Final-Quantity': ['موجودی نهایی', 'Final quantity'],
  Finished: ['پایان‌یافته', 'Finished'],
  'First-Count': ['شمارش اول', 'First count'],
  'First-Warehouse-Has-Goods': [
    'کالاهای امسال در این انبار قرار گرفت. رسیدهای ساخته‌شده: {0}',
    'The goods of this year now lie in this warehouse. Receipts made for them: {0}',
  ],
  'Found-Goods-Have-Left': [
    'این انبارگردانی کالاهایی را اضافه یافته که پس از آن خارج شده‌اند و بدون آن موجودی منفی می‌شود: {0}. اول خرید یا رسید انبار آن‌ها را با تاریخی که پس از این روز نباشد ثبت کنید. برای اصلاح کالاهای دیگر، انبارگردانی جدیدی انجام دهید.',
    'This count has found goods that have left since, and without it their stock would fall below zero: {0}. First save their purchase or warehouse receipt, dated no later than that day. To correct other goods, make a new count.',
  ],
  'Inactive-Warehouse-Has-Stock': [
    'موجودی انبار «{0}» صفر نیست. تا وقتی انبار غیرفعال است، نمی‌توان کالاهای آن را شمرد یا جابه‌جا کرد.',
    'Warehouse “{0}” still has stock, which can be neither counted nor moved while the warehouse is inactive.',
  ],
  'Initial-Quantity': ['موجودی اولیه', 'Initial quantity'],
  'Invoice-Has-Fewer-Goods': [
    'این فاکتور در این میان اصلاح شده است و کالای کمتری دارد. آن را دوباره باز کنید و رسید را از نو ثبت کنید.',
    'This invoice was corrected meanwhile and has fewer goods now. Open it again, and record its receipt anew.',
  ],
  'Invoice-Has-No-Goods-To-Move': [
    'از این فاکتور کالایی برای رسید انبار نمانده است.',
    'This invoice has no goods left for a warehouse receipt.',
  ],
  'Invoice-Has-Warehouse-Receipts': [
    'این فاکتور رسید انبار دارد. برای باقی کالاها رسید انبار جدیدی ثبت کنید.',
    'This invoice has a warehouse receipt already. Record the rest in a new one.',
  ],
  'Invoice-Moved-Too-Much': [
    'از این فاکتور بیش از تعداد آن جابه‌جا شده است. تعداد را در رسید قبلی آن اصلاح کنید یا «حذف رسیدهای قبلی این فاکتور» را انتخاب کنید.',
    'More was moved for this invoice than it has. Correct the quantity in its earlier receipt, or tick “Delete this invoice’s earlier receipts”.',
  ],
  'Invoice-Is-Not-Approved': [
    'فقط فاکتور تأییدشده رسید انبار می‌گیرد.',
    'Only an approved invoice takes a warehouse receipt.',
  ],
  'Moved-Before-Counted': [
    'موجودی این کالاها در تاریخ انبارگردانی دیگر همان موجودی اولیه نیست: {0}. آیا پیش از شمارش وارد یا خارج شده بودند، یا انبارگردانی قبلی اصلاح شده است؟ در این صورت موجودی اولیهٔ آن‌ها هم جایگزین می‌شود.',
    'The stock of these goods on the day of the count is no longer their initial quantity: {0}. Had they come or gone before you counted them, or was an earlier count corrected? Then their initial quantity is replaced, too.',
  ],
  'Moved-Since-Count-Began': [
    'موجودی این کالاها پس از شروع انبارگردانی یا پس از تاریخ آن تغییر کرده است: {0}. اگر پس از آن شمرده‌اید، اول تاریخ انبارگردانی یا رسید را در صورت نیاز اصلاح و موجودی اولیه را به‌روزرسانی کنید، وگرنه موجودی دفاتر نادرست می‌شود.',
    'The stock of these goods has changed since the count began, or after its date: {0}. If you counted them after that, first correct the date of the count or of the receipt where needed, and update the initial quantities; otherwise the books show a wrong stock.',
  ],
  'Not-Counted': ['شمرده نشده', 'Not counted'],
  'Not-Counted-Rows': ['ردیف‌های شمرده‌نشده', 'Rows not counted'],
  'Opening-Receipt-Is-Fixed': [
    'رسید افتتاحیه از روی ماندهٔ افتتاحیه ساخته می‌شود. آن را همان‌جا تغییر دهید.',
    'An opening receipt follows the opening balance. Change it there.',
  ],
  Person: ['مسئول شمارش', 'Counted by'],
  'Print-Warehouse-Receipt': ['چاپ رسید انبار', 'Print warehouse receipts'],
  'Product-Has-No-Stock': ['موجودی «{0}» کنترل نمی‌شود.', 'The inventory of “{0}” is not tracked.'],
  'Product-Is-Not-In-Warehouse': ['این کالا در این انبار نیست.', 'This product is not in this warehouse.'],
  'Product-Is-Not-On-Invoice': ['«{0}» در این فاکتور نیست.', '“{0}” is not on this invoice.'],
  Production: ['تولید', 'Production'],
  'Second-Count': ['شمارش دوم', 'Second count'],
  'Select-Warehouse-Receipt-Type': ['رسید انبار جدید', 'New warehouse receipt'],
  'Selected-Rows': ['ردیف‌های انتخاب‌شده', 'Selected rows'],
  'Start-Over': ['بازگشایی', 'Reopen'],
  'Stock-Taking-Is-Finished': [
    'این انبارگردانی پایان یافته است. ابتدا آن را بازگشایی کنید.',
    'This stock count is finished. Reopen it first.',
  ],
  'Stock-Taking-Not-Found': [
    'این انبارگردانی پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This stock count was not found. It may have been deleted, or closed to you.',
  ],
  'Surplus-Needs-Price': [
    'از این کالاها بیشتر از موجودی شمرده شده است، ولی قیمت واحد ندارند: {0}. قیمت آن‌ها را وارد کنید.',
    'More of these goods was counted than expected, but they have no unit price: {0}. Enter their prices.',
  ],
  'Take-Last-Counts-Are-You-Sure': [
    'این کالاها شمرده شده‌اند، ولی موجودی نهایی ندارند: {0}. آخرین شمارش، موجودی نهایی آن‌ها شود؟ بدون آن، موجودی این کالاها تغییر نمی‌کند.',
    'These goods were counted, but have no final quantity: {0}. Take their last count as the final quantity? Without one, their stock does not change.',
  ],
  'Third-Count': ['شمارش سوم', 'Third count'],
  'Update-Initial-Quantity': ['به‌روزرسانی موجودی اولیه', 'Update initial quantities'],
  'Uncounted-Lines-Stay': [
    'این کالاها شمرده نشده‌اند: {0}. موجودی آن‌ها همان که هست بماند؟ با «خیر» صفر می‌شود.',
    'These goods were not counted: {0}. Is their stock to stay as it is? With “No” it becomes 0.',
  ],
  'Update-Initial-Quantity-Are-You-Sure': [
    'موجودی اولیه با موجودی انبار در تاریخ انبارگردانی جایگزین شود؟',
    'Replace the initial quantities with the stock on the day of the count?',
  ],
  'Warehouse-Amount-Hint': ['(ارزش موجودی این انبار)', '(value of the stock in this warehouse)'],
  'Warehouse-Lacks-Goods-Of-Invoices': [
    'موجودی این انبار برای این فاکتورها کافی نیست: {0}. انبار دیگری انتخاب کنید.',
    'This warehouse does not hold enough for these invoices: {0}. Select another one.',
  ],
  'Warehouse-Of-All-Lines': ['انبار همهٔ ردیف‌ها', 'Warehouse of all lines'],
  'Warehouse-Quantity': ['موجودی انبار', 'Quantity in the warehouse'],
  'Warehouse-Receipt-Has-No-Lines': [
    'دست‌کم یک کالا با تعداد بیشتر از صفر وارد کنید.',
    'Enter at least one product with a quantity of more than 0.',
  ],
  'Warehouse-Receipt-Not-Found': [
    'این رسید انبار پیدا نشد. شاید حذف شده باشد یا دیگر به آن دسترسی نداشته باشید.',
    'This warehouse receipt was not found. It may have been deleted, or closed to you.',
  ],
  'Warehouse-Receipt-Saved': ['رسید انبار ذخیره شد.', 'Warehouse receipt saved.'],
  'Warehouse-Receipt-Type': ['نوع رسید انبار', 'Warehouse receipt type'],
  'Warehouse-Saved': ['انبار ذخیره شد.', 'Warehouse saved.'],
  'Warehouses-Are-Off': ['در این سال مالی از انبار استفاده نمی‌شود.', 'This fiscal year does not use warehouses.'],
  'Without-Initial-Quantity': ['ردیف‌های بدون موجودی اولیه', 'Rows without an initial quantity'],
  'Year-Closed-Goods-Delivered': [
    'سال مالی «{0}» در این میان بسته شده است. کالاهای این فاکتور در سال جدید تحویل‌شده به حساب می‌آید و دیگر رسید انبار نمی‌خواهد.',
    'The fiscal year “{0}” has been closed meanwhile. In the new year the goods of this invoice count as delivered, and no warehouse receipt is needed any more.',
  ],
} satisfies Texts;
