/*
 * Checks how the mappings for bills, receipts and stock counts read a sheet by its titles and
 * figures: which column fills which field, which titles are reported as unread, and where sums,
 * totals and units stand. Each case makes a new mapping, gives it a small file built by hand and
 * then asks it for places or titles. Where columns are to be found by title, `file` has to be set
 * before `findColumns()`, and the questions come after both. The test of units places the columns
 * itself instead.
 */
import '@common/localization/locale';
import { receiptMapping } from '@app/warehouse/receipt/receipt-lines';
import { countMapping } from '@app/warehouse/stock-taking/count-lines';
import { InvoiceType } from '@common/enums';
import { registerTexts } from '@common/localization/texts';
import { isUnit } from '@common/print/excel-file';
import { general } from '@common/texts/general';
import { start } from '@common/texts/start';
import { warehouse } from '@common/texts/warehouse';
import { invoiceMapping } from '../lines/invoice-sheet';

/**
 * Functions rather than ready mappings, because the tests write `file`, `currency` and
 * `columnIndex` into what they get; a shared mapping would carry one case's columns into the next.
 */
const mappings = {
  bill: () => invoiceMapping(InvoiceType.Bill),
  receipt: receiptMapping,
  count: countMapping,
};

// The titles of a sheet, each with the field that its column fills.
it.each<[keyof typeof mappings, string, unread?: string[]]>([
  [
    'bill',
    'ردیف | کد کالا: code | شرح کالا یا خدمات | تعداد / مقدار: quantity | واحد اندازه گیری: unit | مبلغ واحد (ریال): unitPrice | مبلغ کل | مبلغ تخفیف: discount | مبلغ کل پس از تخفیف | جمع مالیات و عوارض: tax | جمع مبلغ کل بعلاوه جمع مالیات و عوارض',
  ],
  [
    'bill',
    'کد کالا: code | تعداد: quantity | مبلغ واحد (ریال): unitPrice | جمع مالیات و عوارض ارزش افزوده (ریال): tax',
  ],
  [
    'bill',
    'کد: code | نام کالا | تعداد: quantity | واحد: unit | قیمت واحد: unitPrice | درصد تخفیف: discount | مالیات بر ارزش افزوده: tax | جمع کل',
  ],
  [
    'bill',
    'کد کالا: code | شرح: description | مقدار: quantity | واحد سنجش: unit | فی: unitPrice | تخفیفات: discount | نرخ مالیات بر ارزش افزوده | مبلغ مالیات بر ارزش افزوده: tax | توضیحات',
  ],
  [
    'bill',
    'SKU: code | Barcode: barcode | Notes: description | Qty: quantity | UOM: unit | Unit price ($): unitPrice | Disc %: discount | VAT (10%): tax | Total incl. VAT',
  ],
  [
    'bill',
    'Code: code | Quantity: quantity | Price: unitPrice | Sold by unit | Special disc | Vat paid | Unit cost | Private',
    ['Sold by unit', 'Special disc', 'Vat paid'],
  ],
  ['bill', 'کد: code | نام | تعداد: quantity | فی: unitPrice | قفسه | کد | نام | تعداد | فی', ['کد (F)']],
  ['receipt', 'کد کالا: code | نام کالا | واحد شمارش: unit | تعداد: quantity | توضیحات: notes | تخفیف'],
  ['receipt', 'کد محصول: code | نام محصول | تعداد: quantity'],
  ['count', 'کد کالا: code | نام کالا | واحد شمارش: unit | موجودی | شمارش: quantity1'],
  ['count', 'کد: code | شمارهٔ قفسه | موجودی انبار | تعداد: quantity1'],
  ['count', 'کد: code | موجودی انبار | مقدار', ['موجودی انبار', 'مقدار']],
  ['count', 'Code: code | Discount | Final quantity: finalQuantity | Stock'],
])('finds the columns of a %s’s sheet with the titles %s', (kind, titles, unread = []) => {
  for (const texts of [start, general, warehouse]) registerTexts(texts);
  const mapping = mappings[kind]();
  // The expected string is the input too: "Qty: quantity" gives the column "Qty", and a title
  // without a field stays whole. So no title here may itself contain ": " or " | ".
  const columns = titles.split(' | ').map((title) => title.split(': ')[0]);
  const rows = [columns.map(() => 1)];
  mapping.file = { columns, colCount: columns.length, rowCount: 1, rows, rowNumbers: [2] };
  mapping.findColumns();
  // Takes every item at the place, not just the first, so that two fields claiming one column
  // would show up as "title: a: b" and fail the comparison.
  const fieldsAt = (place: number) => mapping.items.filter(({ columnIndex }) => columnIndex === place);
  const found = columns.map((title, place) => [title, ...fieldsAt(place).map(({ field }) => field)].join(': '));
  // Comparing the whole string also catches a column that is wrongly claimed, as its bare title
  // would gain a field. A title that occurs twice is reported with its column's letter: the second
  // "کد" of the bill is the sixth column, hence "کد (F)".
  expect([found.join(' | '), mapping.unreadTitles()]).toEqual([titles, unread]);
});

it('names the amounts above the titles that no column holds', () => {
  for (const texts of [start, general]) registerTexts(texts);
  const above = [
    ['فاکتور', 1018],
    ['شماره حمل', 4411],
    ['جمع', 10],
    ['تخفیف', 1],
    ['بسته‌بندی', 2],
    ['هزینهٔ حمل', 3],
    ['مبلغ کل', 14],
    ['مانده', 5],
  ];
  // The real titles stand only in the eighth of these rows, below the amounts, and one line of
  // goods follows them. The pairs are filled up with nulls to the four columns of that table. The
  // figures agree: 2 × 5 = 10, less the discount of 1, plus 2 for packing and 3 for carriage,
  // makes the 14 of the total.
  const rows = [...above.slice(1).map((pair) => [...pair, null, null]), ['کد', 'تعداد', 'فی', 'تخفیف'], [1, 2, 5, 1]];
  const unread = ['receipt', 'bill'].map((kind) => {
    const mapping = mappings[kind as keyof typeof mappings]();
    // The first pair serves as the title row, so its number becomes text and two empty titles
    // bring it to the same four columns.
    const columns = [...above[0].map(String), '', ''];
    mapping.file = { columns, colCount: 4, rowCount: rows.length, rows, rowNumbers: rows.map((_, place) => place + 2) };
    mapping.findColumns();
    return mapping.unreadTitles();
  });
  // Only the bill reports the two costs, with their amounts in Persian digits. The sum, the
  // discount, the total, the balance and the shipment number go unmentioned, and the receipt names
  // nothing.
  expect(unread).toEqual([[], ['بسته‌بندی: ۲', 'هزینهٔ حمل: ۳']]);
});

// The figures decide as much as the titles, so change them with care. A "Refund" of 400 is named
// when it stands without a total, but not beside a total of 10,000, which is just 10 × 1000. With
// "Pallets", 3 × 300 = 900 and 900 + 135 = 1035, so the higher total includes it. Likewise 900 +
// 135 + 20 = 1055 accounts for packing and duty, and leaves out the weight of 7.
it.each<[titles: string, rows: unknown[][], unread?: string[]]>([
  // A clean bill: all follows from what is read, or changes nothing.
  [
    'ردیف | کد | تعداد | فی | مبلغ کل | تخفیف | مبلغ پس از تخفیف | مالیات | درصد مالیات | جمع کل | قیمت مصرف‌کننده',
    [
      [1, 12, 10, 1000, 10_000, 1000, 9000, 900, 10, 9900, 1300],
      [2, 13, 5, 2000, 10_000, 0, 10_000, 1000, 10, 11_000, 2600],
    ],
  ],
  ['کد | تعداد | فی | جایزه | مبلغ', [[12, 10, 1000, 10, 10_000]], ['جایزه']],
  ['Code | Qty | Price | Discount | Cash discount | Amount', [[12, 10, 1000, 500, 400, 10_000]], ['Cash discount']],
  [
    'Code | Qty | Price | Discount | Cash discount | Total discount | Disc %',
    [[12, 10, 1000, 500, 500, 500, 5]],
    ['Cash discount'],
  ],
  ['کد | تعداد | فی | تخفیف ٪ | تخفیف نقدی ٪', [[12, 10, 1000, 5, 5]], ['تخفیف نقدی ٪']],
  ['Code | Qty | Price | Refund | Year | HS code', [[12, 10, 1000, 400, 2026, 30_049_099]], ['Refund']],
  ['Code | Qty | Price | Refund | Total', [[12, 10, 1000, 400, 10_000]]],
  [
    'کد | تعداد | فی | قیمت مصرف‌کننده | وزن | تعداد در کارتن | انقضا | کسورات',
    [[12, 10, 1000, 1300, 4, 6, 1406, 50]],
    ['کسورات'],
  ],
  ['کد | تعداد | فی | بسته‌بندی | حق بیمه', [[12, 10, 1000, 500, 200]], ['بسته‌بندی', 'حق بیمه']],
  ['کد | تعداد | فی | بسته‌بندی', [[12, 10, 1000, 12]]],
  // Of two totals the higher one holds what isn't read.
  [
    'Code | Qty | Price | Amount | Pallets | Total',
    [
      [12, 3, 300, 900, 135, 1035],
      [13, 2, 700, 1400, 0, 1400],
    ],
    ['Pallets'],
  ],
  [
    'Code | Qty | Price | Amount | Weight | Packing | Customs duty | Total',
    [[12, 3, 300, 900, 7, 135, 20, 1055]],
    ['Packing', 'Customs duty'],
  ],
])('names the columns of “%s” that may change what a line comes to', (titles, rows, unread = []) => {
  for (const texts of [start, general]) registerTexts(texts);
  const mapping = mappings.bill();
  const columns = titles.split(' | ');
  const rowNumbers = rows.map((_, place) => place + 2);
  mapping.file = { columns, colCount: columns.length, rowCount: rows.length, rows: rows as never, rowNumbers };
  mapping.findColumns();
  expect(mapping.unreadTitles()).toEqual(unread);
});

it('takes no other price, weight, count or money for what a line comes to', () => {
  for (const texts of [start, general]) registerTexts(texts);
  // Both the first titles after the three basic columns and the expected answer, so their order
  // counts.
  const sums = ['مبلغ کل', 'جمع قیمت', 'Total price', 'Net amount', 'مبلغ کل (ریال)'];
  const others =
    'مبلغ مصرف‌کننده | بهای خرید (ریال) | قیمت خالص | Net price | Net wt (kg) | Total pcs | جمع کارتن | مبلغ خرید قبلی | بهای تمام‌شده | Total units | مبلغ کل (تومان)';
  // The currency is set before the columns are sought: with rials, "مبلغ کل (ریال)" counts as a
  // sum while the same title in tomans, last among the others, doesn't.
  const mapping = Object.assign(mappings.bill(), { currency: 'IRR' });
  const columns = ['کد', 'تعداد', 'قیمت (ریال)', ...sums, ...others.split(' | ')];
  const rows = [columns.map(() => 1)];
  mapping.file = { columns, colCount: columns.length, rowCount: 1, rows, rowNumbers: [2] };
  mapping.findColumns();
  expect(mapping.sumPlaces().map((place) => columns[place])).toEqual(sums);
});

it.each([
  ['کارتن', 'فی', 'کارتن', ''],
  ['بسته‌ها', 'قیمت/کارتن', 'بسته‌ها', 'کارتن'],
  ['Qty/pack', 'Price/unit', 'pack', ''],
  ['Quantity (packs)', 'Price per carton', 'packs', 'carton'],
])('finds the units in the titles “%s” and “%s”', (quantity, price, ...units) => {
  const mapping = mappings.bill();
  mapping.file = { columns: [quantity, price], colCount: 2, rowCount: 1, rows: [[1, 2]], rowNumbers: [2] };
  // Places the two columns by hand, so the case depends on the words in the titles and not on
  // finding them. Every other field gets -1, which means no column.
  for (const item of mapping.items) item.columnIndex = ['quantity', 'unitPrice'].indexOf(item.field);
  // The third part of a named cell is the word that its title offers as a unit; the cells
  // themselves are the bare numbers 1 and 2.
  const words = [mapping.quantitiesOf(0)[0], mapping.priceOf(0)!].map(([, , word]) => word);
  // A word that is no unit, or a missing one, becomes an empty string, as for "فی" and
  // "Price/unit".
  expect(words.map((word) => (isUnit(word!) ? word : ''))).toEqual(units);
});

it('finds what all lines come to in the place of a sum, and not in that of quantities or weights', () => {
  const totalsOf = (columns: string[]) => {
    const mapping = mappings.bill();
    mapping.file = { columns, colCount: columns.length, rowCount: 1, rows: [columns.map(() => 1)], rowNumbers: [2] };
    mapping.findColumns();
    return mapping.totalPlaces();
  };
  // Without a column for sums only the price's place is left; the quantity at 1 and the weight at
  // 3 must not be taken for money.
  expect(totalsOf(['کد', 'تعداد', 'فی', 'وزن'])).toEqual([2]);
  // The order matters, since `findSheetProducts` takes the first figure above zero from these
  // places: the sum's column, then the untitled one after it, and the price's last.
  expect(totalsOf(['کد', 'تعداد', 'فی', 'مبلغ کل', ''])).toEqual([3, 4, 2]);
});
