/*
 * Runs sample texts through `keepGroups` and compares the unseen direction signs that it adds.
 * Runs of figures are wrapped in U+2066 and U+2069, while codes with Latin letters and Latin names
 * get a bare U+200E. The last table holds texts that must come back unchanged.
 */
import { expect, it } from 'vitest';
import { keepGroups } from './grouped-figures';

it.each([
  ['کارت ۶۰۳۷ ۹۹۱۱ ۲۲۳۳ ۴۴۵۵ به نام ما', '۶۰۳۷ ۹۹۱۱ ۲۲۳۳ ۴۴۵۵'],
  ['شبا IR12 0170 0000 0010 1234 5678 90', 'IR12 0170 0000 0010 1234 5678 90'],
  ['تلفن:۰۲۱-۸۸۷۷۶۶۵۵، داخلی ۱۲', '۰۲۱-۸۸۷۷۶۶۵۵'],
  ['همراه +98 912 345 6789', '+98 912 345 6789'],
  ['سیمان (تیپ ۱-۴۲۵)', '۱-۴۲۵'],
  ['پیچ 6×40 سفید', '6×40'],
  ['لولهٔ 1½ اینچ', '1½'],
  ['پروفیل ½×1¼ گالوانیزه', '½×1¼'],
  ['ترازو 50±5 گرم', '50±5'],
  ['کابل افشان ۳×۲٫۵ کرمان', '۳×۲٫۵'],
  ['از ۱۲۰٬۰۰۰-۱۵۰٬۰۰۰ ریال', '۱۲۰٬۰۰۰-۱۵۰٬۰۰۰'],
])('keeps the groups of a number in "%s"', (text, kept) => {
  expect(/\u2066(.*)\u2069/.exec(keepGroups(text))?.[1]).toBe(kept);
});

// Each "*" marks where U+200E belongs; it is taken out of the input.
it.each(['بلبرینگ *6204-2RS', 'لامپ *12-24V Philips (LED)*', 'تسمه *5/AS، ۲ عدد', 'بلبرینگ *6204-ZZ'])(
  'lets a code begin from the left in "%s", with the Latin words behind it',
  (text) => expect(keepGroups(text.replaceAll('*', ''))).toBe(text.replaceAll('*', '\u200e')),
);

// "Co." gets its mark from the company rule. The text then ends with that mark, so the rule for
// last signs adds no second one.
it.each(['Avand Co.', 'Sale!', 'فاکتور فروش ۴ - Smith & Sons Ltd.'])('keeps the last sign of "%s" behind it', (text) =>
  expect(keepGroups(text)).toBe(`${text}\u200e`),
);

it.each(['دریافت از Avand Trading Ltd.*', 'واریز به Avand Co.*، بابت فاکتور', 'Avand Co.*, Ltd.* (مشتری)'])(
  'keeps the dot of a company with its name in "%s"',
  (text) => expect(keepGroups(text.replaceAll('*', ''))).toBe(text.replaceAll('*', '\u200e')),
);

// A date or an amount has digits and separators alone and is returned bare; "1-425" already keeps
// its order behind the Latin "Type".
it.each([
  'واریز به Avand.',
  'فاکتور ۱۲ ۱۴۰۵/۰۲/۱۱ و ۱۴۰۵۰۱۲ ۳۴۵ به ۱۲۰٬۰۰۰٫۵ ریال',
  'کلید 5SL6116-7 و 1MB1503-2DB03-4AB4',
  'کنتاکتور LC1-0911-65 و AB-0912-33',
  'نوع Type 1-425 آبی',
  'پرونده ف-12-24 و 12-24-ب',
])('leaves "%s" as it is', (text) => expect(keepGroups(text)).toBe(text));
