import { withoutMoney } from '@common/localization/currency-name';
import { isUnit, moneyInCell, ofEachRow } from '@common/print/excel-file';

/** What a row of a sheet says of a line: figures, and shares such as "10%". */
interface LineCells {
  quantity?: unknown;
  unitPrice?: unknown;
  discount?: unknown;
  tax?: unknown;
}

const ofPart = /تخفیف|مالیات|عوارض|ارزش\s*افزوده|هزینه|کرایه|حمل|disc|\b(tax|vat|gst|freight|shipping|delivery)\b/i;
const afterPart = /پس از|بعد از|کسر|احتساب|شامل|علاوه|(?<!\p{L})با(?!\p{L})|\b(after|incl\w*|with|plus|less|net)\b/iu;
const ofOne = /واحد|(?<!\p{L})(هر|فی)(?!\p{L})|\b(unit|per|each)\b/iu;
const ofGoods =
  /تعداد|مقدار|وزن|حجم|متراژ|موجودی|امتیاز|\b(quantity|qty|weight|wt|volume|cbm|pieces|units|stock|points)\b/i;
const ofOtherPrice =
  /مصرف|عمده|همکار|قبلی|جلد|تمام|پایه|مصوب|سود|بیمه|\b(consumer|retail|wholesale|previous|last|old|base|profit|margin|insurance)\b/i;
/** A price, unless it is that of all: "Net price", but not "Total price". */
const ofPrice = /^(?!.*(جمع|(?<!\p{L})کل(?!\p{L})|total)).*(قیمت|نرخ|خرید|فروش|price|cost|rate)/isu;
const amounts = /مبلغ|جمع|خالص|پرداخت|بها|(?<!\p{L})کل(?!\p{L})|\b(\w*total|amount|sum|net|gross|value)\b/iu;

/** The word that ends a title and may be a unit, as in "Quantity (packs)", "Qty/pack" or "Packs". */
export function lastWordOf(title: string): string {
  const [, inBrackets, last] = /\(([^()]+)\)\s*$|(?:^|[\s/])([^\s()/]+)\s*$/.exec(withoutMoney(title)) ?? [];
  return inBrackets ?? last ?? '';
}

/** Whether a title names what a whole line comes to, be it with its discount and tax or without. */
export const namesLineSum = (title: string): boolean =>
  amounts.test(title) &&
  (!ofPart.test(title) || afterPart.test(title)) &&
  ![ofOne, ofGoods, ofOtherPrice, ofPrice].some((other) => other.test(title)) &&
  !isUnit(lastWordOf(title));

/** Whether a title names a discount of its own, such as "Cash discount". "Total discount" is that of the line again. */
export const namesOwnDiscount = (title: string): boolean =>
  /\p{L}/u.test(
    withoutMoney(title).replace(
      /تخفیف(ات)?|مبلغ|جمع|کل|درصد|نرخ|واحد|هر|discounts?|disc|total|amount|value|percent(age)?|rate|per|each|unit/gi,
      '',
    ),
  );

const isChange =
  /کسر|کسور|اضاف|برگشت|پورسانت|هزینه|بیمه|تعدیل|کارمزد|العمل|حقوق|باربری|اجرت|دستمزد|\b(refund|rebate|fee|(sur)?charge|deduction|commission|adjustment|dut(y|ie)|lev(y|ie)|insurance|handling|labou?r)s?\b/i;

/**
 * Whether a title names what is added to a line or taken off it, besides discounts and taxes. Below "Packing" small figures
 * say how many pieces a pack has.
 */
export const namesChange = (title: string, most: number): boolean =>
  !/شماره|کد|مرکز|موجودی|\b(number|no|code|cent(er|re))\b/i.test(title) &&
  (isChange.test(title) || (most > 100 && /بسته.?بندی|\bpack(ag)?ing\b/i.test(title)));

/** Names of a price that holds for several at once, as "Price per 100" does. */
export const ofSeveral = /((?<!\p{L})(هر|per)|\/)\s*\p{Nd}|\p{Nd}\s*(عدد|تایی|pcs|pieces|units)/iu;

/** Names of a discount that holds for each unit of a line. */
export const ofEach = /(?<!\p{L})(هر|واحد|فی|per|each|unit)(?!\p{L})/iu;

/** Whether a text says that a price includes the tax. */
export const namesTaxWithin = (text: string): boolean =>
  (/((?<!\p{L})با|احتساب|شامل)\s.*(مالیات|ارزش\s*افزوده|عوارض)/u.test(text) ||
    /\b(incl\w*|with)\b.*\b(vat|gst|tax)|\b(vat|gst|tax\w*) incl/i.test(text)) &&
  !/بدون|\b(not|excl\w*)\b/i.test(text);

const partOf = (cell: unknown, whole: number) =>
  typeof cell === 'string' ? (whole * parseFloat(cell)) / 100 : Number(cell) || 0;

/** The figure in a cell, also that of a share; 0 for none. */
export const figureIn = (cell: unknown, currency: string): number =>
  moneyInCell(String(ofEachRow(cell) ?? '').replace(/\s*[%٪]\s*/, ''), currency) || 0;

/**
 * What a line comes to, and the other figures that a sheet may have because they follow from it: the price less the
 * discount, a share beside its amount.
 */
export function figuresOf({ quantity, unitPrice, discount, tax }: LineCells): { sums: number[]; others: number[] } {
  const [count, price] = [quantity, unitPrice].map((cell) => Number(cell) || 0);
  const gross = count * price;
  const taken = Math.abs(partOf(discount, gross));
  const net = gross - taken;
  const added = partOf(tax, net);
  const shares = [taken / gross, added / net, added / gross].flatMap((share) => [share, share * 100]);
  const ofUnit = [net, net + added, taken, added].map((amount) => amount / count);
  return { sums: [net, net + added], others: [gross, gross + added, count, price, taken, added, ...ofUnit, ...shares] };
}
