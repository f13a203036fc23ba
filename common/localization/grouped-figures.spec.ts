import { expect, it } from 'vitest';
import { keepGroups } from './grouped-figures';

it.each([
  ['کارت ۶۰۳۷ ۹۹۱۱ ۲۲۳۳ ۴۴۵۵ به نام ما', '۶۰۳۷ ۹۹۱۱ ۲۲۳۳ ۴۴۵۵'],
  ['شبا IR12 0170 0000 0010 1234 5678 90', 'IR12 0170 0000 0010 1234 5678 90'],
  ['تلفن ۰۲۱-۸۸۷۷۶۶۵۵، داخلی ۱۲', '۰۲۱-۸۸۷۷۶۶۵۵'],
  ['همراه +98 912 345 6789', '+98 912 345 6789'],
  ['فاکتور ۱۲ ۱۴۰۵/۰۲/۱۱ و ۱۴۰۵۰۱۲ ۳۴۵', undefined],
])('keeps the groups of a number in "%s"', (text, kept) => {
  expect(/\u2066(.*)\u2069/.exec(keepGroups(text))?.[1]).toBe(kept);
});
