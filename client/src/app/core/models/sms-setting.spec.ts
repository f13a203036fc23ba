/*
 * Reads each text and writes it back: one bad time empties the whole result.
 */
import { createTimeFormat, parseTimeFormat } from './sms-setting';

it.each([
  ['0-10,2-8', '0-10,2-8'],
  ['0-10,31-8', ''],
  ['0-25', ''],
  ['0-10-5', ''],
  ['', ''],
])('reads the times %j as %j', (text, understood) => {
  expect(createTimeFormat(parseTimeFormat(text))).toBe(understood);
});
