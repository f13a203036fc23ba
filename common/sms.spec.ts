/*
 * Tries the counting of message parts, the times of notices and the forms of phone numbers.
 */
import { expect, it } from 'vitest';
import { countSms, createTimeFormat, mobileOf, parseTimeFormat } from './sms';

// One Persian letter cuts parts to 70: 71 letters need two, with 140 - 71 = 69 to spare.
it.each([
  [0, '', 0, 0],
  [159, 'é', 1, 0],
  [161, '', 2, 159],
  [69, 'س', 1, 0],
  [70, 'س', 2, 69],
])('counts %d Latin letters and %j as %d parts with %d to spare', (length, more, smsCount, remainedChars) => {
  expect(countSms('a'.repeat(length) + more)).toMatchObject({ smsCount, remainedChars });
});

it.each([
  ['0-10,2-8', '0-10,2-8'],
  ['0-10,31-8', ''],
  ['0-25', ''],
  ['0-10-5', ''],
  ['', ''],
])('reads the times %j as %j', (text, understood) => {
  expect(createTimeFormat(parseTimeFormat(text))).toBe(understood);
});

it('brings the mobiles of Iran to one form, and leaves other numbers alone', () => {
  const same = ['۹۱۲۱۲۳۴۵۶۷', '0912 123-4567', '+989121234567', '00989121234567', '989121234567'];
  expect(new Set(same.map(mobileOf))).toEqual(new Set(['09121234567']));
  // Without its plus, the first would gain a zero and pass for a mobile of Iran.
  const others = ['+9123456789', '02188776655', '+982188776655', '300012'];
  expect(others.map(mobileOf)).toEqual(others);
  expect(mobileOf('Ali')).toBeNull();
});
