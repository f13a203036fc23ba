/**
 * By what a sheet may name a field besides the field's own title, whose message key stands before it. Of several columns
 * the one whose name comes first is meant: an amount before its rate.
 */
export const otherTitles: Partial<Record<MessageKey, string[]>> = {
  Description: ['توضیحات', 'توضیح', 'ملاحظات', 'Notes', 'Remarks'],
  Discount: ['مبلغ تخفیف', 'جمع تخفیف', 'تخفیفات', 'Discount amount', 'Discounts', 'Disc', 'Disc.'],
  'Final-Quantity': ['تعداد نهایی', 'شمارش نهایی', 'Final count'],
  'First-Count': ['شمارش', 'تعداد شمارش', 'شمارش‌شده', 'تعداد شمارش‌شده', 'Count', 'Counted', 'Counted quantity'],
  Note: ['توضیحات', 'توضیح', 'ملاحظات', 'Notes', 'Remarks'],
  'Product-Code': ['SKU', 'Item code', 'Item no.', 'Item no', 'Item number'],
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
    'ارزش افزوده',
    'Tax amount',
    'VAT amount',
    'VAT',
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
  'Unit-Price': ['فی', 'قیمت', 'مبلغ واحد', 'بهای واحد', 'Price'],
};
