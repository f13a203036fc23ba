import { expect, it } from 'vitest';
import { countSms, createTimeFormat, parseTimeFormat } from './sms';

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
