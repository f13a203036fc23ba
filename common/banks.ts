import { fold } from './fold';
import { toLatinDigits } from './localization/digits';

export interface IranianBank {
  /** The three digits that stand for the bank in an IBAN. */
  code: string;
  name: string;
  english: string;
  /** The groups of six digits with which the bank's cards begin. */
  cards: string;
}

const bank = (code: string, name: string, english: string, cards: string) => ({ code, name, english, cards });

export const iranianBanks: IranianBank[] = [
  bank('062', 'آینده', 'Ayandeh', '636214'),
  bank('055', 'اقتصاد نوین', 'Eghtesad Novin', '627412'),
  bank('069', 'ایران زمین', 'Iran Zamin', '505785'),
  bank('054', 'پارسیان', 'Parsian', '622106'),
  bank('057', 'پاسارگاد', 'Pasargad', '502229'),
  bank('021', 'پست بانک ایران', 'Post Bank', '627760'),
  bank('018', 'تجارت', 'Tejarat', '585983'),
  bank('022', 'توسعه تعاون', 'Tosee Taavon', '502908'),
  bank('020', 'توسعه صادرات ایران', 'Tosee Saderat', '627648'),
  bank('078', 'خاورمیانه', 'Khavarmianeh', '585947'),
  bank('066', 'دی', 'Day', '502938'),
  bank('013', 'رفاه کارگران', 'Refah', '589463'),
  bank('056', 'سامان', 'Saman', '621986'),
  bank('015', 'سپه', 'Sepah', '589210'),
  bank('058', 'سرمایه', 'Sarmayeh', '639607'),
  bank('059', 'سینا', 'Sina', '639346'),
  bank('061', 'شهر', 'Shahr', '504706'),
  bank('019', 'صادرات ایران', 'Saderat', '603769'),
  bank('011', 'صنعت و معدن', 'Sanat va Madan', '627961'),
  bank('070', 'قرض‌الحسنه رسالت', 'Resalat', '504172'),
  bank('060', 'قرض‌الحسنه مهر ایران', 'Mehr Iran', '606373'),
  bank('053', 'کارآفرین', 'Karafarin', '627488'),
  bank('016', 'کشاورزی', 'Keshavarzi', '603770'),
  bank('064', 'گردشگری', 'Gardeshgari', '505416'),
  bank('014', 'مسکن', 'Maskan', '628023'),
  bank('012', 'ملت', 'Mellat', '610433'),
  bank('075', 'ملل', 'Melal', '606256'),
  bank('017', 'ملی ایران', 'Melli', '603799'),
  bank('080', 'نور', 'Noor', '507677'),
];

/** A number as people write it, without its blanks and dashes. */
export const bareNumber = (text: string) => toLatinDigits(text).replace(/[\s\-./]/g, '');

/** "IR", two check digits, the bank's code and the account's number in nineteen digits. */
export function ibanOf(bankCode: string, accountNumber: string): string {
  const account = bankCode + accountNumber.padStart(19, '0');
  // The letters "IR" count as 1827.
  const check = 98n - (BigInt(`${account}182700`) % 97n);
  return `IR${String(check).padStart(2, '0')}${account}`;
}

/** An IBAN as it is typed, with or without "IR"; null when its length or its check digits are wrong. */
export function readIban(text: string) {
  const digits = bareNumber(text).replace(/^IR/i, '');
  if (!/^\d{24}$/.test(digits)) return null;
  const [bankCode, account] = [digits.slice(2, 5), digits.slice(5)];
  const iban = ibanOf(bankCode, account);
  return iban === `IR${digits}` ? { iban, bankCode, accountNumber: String(BigInt(account)) } : null;
}

/** Words that people leave out of a bank's name, or put before it for the kind of an account. */
const leftOut = new Set(
  [
    'بانک ایران کارگران قرض‌الحسنه قرض الحسنه bank iran',
    'حساب جاری سپرده پس‌انداز پس انداز کوتاه‌مدت بلندمدت کوتاه بلند مدت کارت شعبه',
    'account current savings deposit card branch',
  ].flatMap((words) => words.split(' ').map(fold)),
);

/** The words by which a bank is known. */
const wordsOf = (name: string) =>
  name
    .split(/[^\p{L}\p{M}\p{N}\p{Cf}]+/u)
    .map(fold)
    .filter((word) => word && !leftOut.has(word));

const codes = new Map(
  iranianBanks.flatMap(({ code, name, english }) => [name, english].map((one) => [wordsOf(one).join(''), code])),
);

/** The bank whose name comes first in a text; any words may stand behind it. Of several the longest holds. */
const codeIn = (name: string) =>
  wordsOf(name)
    .map((_, place, words) => codes.get(words.slice(0, words.length - place).join('')))
    .find((code) => code);

/** Whether an account's `bankId` is the code of a bank. */
export const isBankCode = (bankId: string): boolean => /^\d{3}$/.test(bankId);

/**
 * A text that is the same for all accounts at one bank: its code, found by the IBAN or by the name, else the name
 * itself.
 */
export function bankIdOf(name: string, iban: string): string {
  return readIban(iban)?.bankCode ?? codeIn(name) ?? name.trim().toLowerCase().slice(0, 50);
}

/** Writes an account's IBAN in capitals, as banks do, and notes at which bank it is. */
export function noteBank(account: { iban: string; bankId: string }, name: string): void {
  account.iban = account.iban.toUpperCase();
  account.bankId = bankIdOf(name, account.iban);
}
