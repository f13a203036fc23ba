/*
 * Holds the codec to worked examples in both directions: `create` fills a template's places from
 * the values, `parse` takes them out again.
 */
import '@common/localization/locale';
import { BarcodeTemplateCodec } from './barcode-template-codec';

// In the first row 123 is padded to 00123, and 2.5 gives 02 and 500. In the second the * is
// written as 0. ABC12 loses its first character in four places.
it.each([
  ['CCCCCQQqqq', '123', 2.5, 0, 1, '0012302500'],
  ['21CCCCPPPPp*', '45', 1, 1234.5, 1, '210045123450'],
  ['2CCCCCUQQqqq', '123', 3.75, 0, 2, '200123203750'],
  ['CQCQ', '12', 34, 0, 1, '1324'],
  ['CCCCQQqq', 'ABC12', 123.239, 0, 1, 'BC122323'], // The decimals are cut, never rounded.
  ['Qq-PPpp', '', 2.3, 19.99, 1, '23-1999'], // The digits stand as written, whatever a float makes of them.
  ['Qqqq', '', 1.005, 0, 1, '1005'],
])('writes %s', (template, code, quantity, price, unit, expected) => {
  expect(BarcodeTemplateCodec.create(template, code, quantity, price, unit)).toBe(expected);
});

// In the third row CCCCC is too short and 9CCCQQ wants a 9 in front, so CCCCqq reads 8123 and
// 0.25, although CCCCCC would fit too.
it.each([
  [['21CCCCPPPPp*'], '210045123459', { code: '0045', quantity: null, price: 1234.5, unit: '' }],
  [['2CCCCCUQQqqq'], '200123203750', { code: '00123', quantity: 3.75, price: null, unit: '2' }],
  [['CCCCC', '9CCCQQ', 'CCCCqq', 'CCCCCC'], '812325', { code: '8123', quantity: 0.25, price: null, unit: '' }],
  [['CQQ'], '1xy', { code: '1', quantity: 0, price: null, unit: '' }],
  [['9CCCQQ'], '812325', null],
  [null, '812325', null],
])('reads by the first of %j that fits %s', (templates, scanned, expected) => {
  expect(BarcodeTemplateCodec.parse(templates, scanned)).toEqual(expected);
});
