/*
 * Checks that IBANs are built and read back alike, and that a bank is found by IBAN or name.
 */
import { expect, it } from 'vitest';
import { bankIdOf, ibanOf, readIban } from './banks';

const iban = 'IR820540102680020817909002';

it('writes and reads an IBAN by its check digits', () => {
  // The account has 18 digits, so one zero fills it to 19; reading drops that zero again.
  expect(ibanOf('054', '102680020817909002')).toBe(iban);
  expect(readIban('۸۲-0540-1026-8002-0817-9090-02')).toEqual({
    iban,
    bankCode: '054',
    accountNumber: '102680020817909002',
  });
  expect([readIban(iban.replace('IR82', 'IR83')), readIban(iban.slice(0, -1)), readIban('')]).toEqual([
    null,
    null,
    null,
  ]);
});

// A valid IBAN outranks the name, while "IR00" falls back to it. The longest known beginning wins:
// 020, not 019, for توسعه صادرات.
it.each([
  ['بانك ملي', '', '017'],
  ['ملی ایران', 'IR00', '017'],
  ['Bank Mellat', '', '012'],
  ['قرض الحسنه مهر', '', '060'],
  ['صادرات', '', '019'],
  ['بانک ملت - جاری', '', '012'],
  ['حساب ملی/پس‌انداز', '', '017'],
  ['سپردهٔ کوتاه مدت ملت', '', '012'],
  ['Current account Mellat', '', '012'],
  ['جاری', '', 'جاری'],
  ['توسعه صادرات شعبهٔ مرکزی', '', '020'],
  ['ملت‌ها', '', 'ملت‌ها'],
  ['ملت', iban, '054'],
  [' Credit Union ', '', 'credit union'],
  ['', '', ''],
])('knows the bank of "%s" with the IBAN "%s"', (name, iban, id) => {
  expect(bankIdOf(name, iban)).toBe(id);
});
