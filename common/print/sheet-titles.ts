import { toLatinDigits } from '../localization/digits';

/** The numbers in a row of titles: "(6 = 4 × 5)" is a 6. */
const numbersIn = (row: readonly unknown[]) =>
  row.map((cell) => toLatinDigits(String(cell ?? '')).replace(/=.*|[\p{P}\s]/gsu, ''));

/**
 * The rows that only number the columns, as offices lay lists out: the first one below the titles, and the same again on
 * each page. Where the next row goes on with 2, or there is none, the first is one of the list.
 */
export function columnNumbersIn<Row extends readonly unknown[]>(rows: Row[]): Row[] {
  const [first, next] = rows.slice(0, 2).map(numbersIn);
  const numbers = first?.filter((text) => text) ?? [];
  const isCount = numbers.length > 2 && numbers.every((text, place) => text === String(place + 1));
  if (!isCount || !next || next[first.indexOf('1')] === '2') return [];
  // Straight below, the same is the first row of the list.
  return rows.filter((row, place) => place !== 1 && numbersIn(row).join() === first.join());
}

/**
 * By what a sheet may name a field besides the field's own title, whose message key stands before it. Of several columns
 * the one whose name comes first is meant: an amount before its rate.
 */
export const otherTitles: Partial<Record<MessageKey, string[]>> = {
  Description: ['توضیحات', 'توضیح', 'ملاحظات', 'Notes', 'Remarks'],
  Discount: ['مبلغ تخفیف', 'جمع تخفیف', 'تخفیفات', 'Discount amount', 'Discounts', 'Disc', 'Disc.'],
  'Final-Quantity': ['تعداد نهایی', 'شمارش نهایی', 'Final count'],
  'First-Count': [
    'شمارش',
    'تعداد شمارش',
    'شمارش‌شده',
    'تعداد شمارش‌شده',
    'تعداد',
    'Count',
    'Counted',
    'Counted quantity',
    'Quantity',
    'Qty',
    'QTY',
  ],
  Note: ['توضیحات', 'توضیح', 'ملاحظات', 'Notes', 'Remarks'],
  'Product-Code': ['کد محصول', 'SKU', 'Item code', 'Item no.', 'Item no', 'Item number'],
  Quantity: ['مقدار', 'تعداد / مقدار', 'Qty', 'QTY'],
  Tax: [
    'جمع مالیات و عوارض',
    'مالیات و عوارض',
    'مبلغ مالیات',
    'مبلغ مالیات بر ارزش افزوده',
    'مبلغ ارزش افزوده',
    'مالیات بر ارزش افزوده',
    'مالیات ارزش افزوده',
    'مالیات و عوارض ارزش افزوده',
    'جمع مالیات و عوارض ارزش افزوده',
    'ارزش افزوده',
    'Tax amount',
    'VAT amount',
    'VAT',
    'GST',
    'Sales tax',
    'نرخ مالیات',
    'نرخ مالیات بر ارزش افزوده',
    'Tax rate',
    'VAT rate',
  ],
  Unit: [
    'واحد اندازه‌گیری',
    'واحد شمارش',
    'واحد سنجش',
    'واحد کالا',
    'واحد اصلی',
    'Unit of measure',
    'UOM',
    'UoM',
    'Units',
  ],
  'Unit-Price': ['فی', 'قیمت', 'مبلغ واحد', 'بهای واحد', 'Price', 'Rate', 'Unit cost'],
};
