/*
 * Checks the two forms of a phone number against tables: the one that `addressOf` stores and the
 * one by which `comparedIn` seeks, which must also work for a part such as "+98 912".
 */
import { expect, it } from 'vitest';
import { addressOf, comparedIn } from './phone';

it.each([
  ['+98 912 333 4466', '09123334466'],
  ['00989123334466', '09123334466'],
  ['۹۸۹۱۲۳۳۳۴۴۶۶', '09123334466'],
  [' 0912-333-4466 ', '09123334466'],
  // A digit is missing here, so it is no number of Iran.
  ['98912333446', '98912333446'],
  ['+1 (415) 555-0134', '14155550134'],
  ['02188776655', '02188776655'],
  ['989Sara+98@Example.com', '989sara+98@example.com'],
  ['\u202a+98 912 333 4466\u202c', '09123334466'],
  ['\u200fsara@example.com\u200f', 'sara@example.com'],
])('keeps "%s" as %s', (typed, stored) => {
  expect(addressOf(typed)).toBe(stored);
});

it.each([
  ['0912 555 44 33', '09125554433'],
  ['\u202a+98 912-555-4433', '09125554433'],
  ['98912 5554433', '09125554433'],
  ['+۹۸ ۹۱۲', '0912'],
  ['+98 (0)21 8877.6655', '02188776655'],
  ['(021) 98887766', '02198887766'],
  ['021-88776655 داخلی 12', '02188776655داخلی12'],
  ['+', '+'],
])('seeks the phone number "%s" as %s', (typed, compared) => {
  expect(comparedIn('contact.mobile', typed)).toBe(compared);
  // The field "name" holds no phone number, so there the text has to come back untouched, with its
  // blanks and marks.
  expect(comparedIn('name', typed)).toBe(typed);
});
