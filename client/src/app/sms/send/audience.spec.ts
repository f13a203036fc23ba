/*
 * Checks the filter that an option yields and the reading of phone numbers from pasted text.
 * Options are looked up in toOptions by their text, so renaming one there breaks the first test.
 */
import { SmsFilterType } from '@common/enums';
import { DateHelper } from '@core/date-helper';
import { Audience, numbersIn, toOptions } from './audience';

it('the options of today and of overdue records ignore the date boxes', () => {
  const [startDate, endDate] = [new Date(2026, 0, 1), new Date(2026, 1, 1)];
  const filterOf = (text: string) => {
    const option = toOptions.find((one) => one.text === text);
    return Object.assign(new Audience(), { option, startDate, endDate, operator: '<>' }).filter;
  };
  expect(filterOf('Check-Date-Is-Date')).toEqual({
    filterType: SmsFilterType.CheckDate,
    dateTime1: startDate,
    dateTime2: endDate,
    operator: '<>',
  });
  // Today and the option's own '<' replace the start date and the chosen operator; the end date
  // goes along unchanged.
  expect(filterOf('Overdue-Checks')).toEqual({
    filterType: SmsFilterType.CheckDate,
    dateTime1: DateHelper.today(),
    dateTime2: endDate,
    operator: '<',
  });
});

// A run of more than 15 digits is split, so two spaced mobiles with 22 digits come apart. In the
// row with 1500, the second column has two mobiles against one in the first, so 9120000000, which
// lacks its zero, is dropped.
it.each([
  ['09121111111,۰۹۱۲۲۲۲۲۲۲۲\r\n09123333333', ['09121111111', '09122222222', '09123333333']],
  ['1\tAli\t0912 111-1111', ['09121111111']],
  ['09121111111 09122222222', ['09121111111', '09122222222']],
  ['row 12', []],
  ['0012345679\tAli\t9121111111\r\n0012345680\tSara\t+971 50 1234567', ['09121111111', '+971501234567']],
  ['9.12123E+09\r\n9121111111', ['09121111111']],
  ['0912 111 2233 0935 111 2244', ['09121112233', '09351112244']],
  ['Ali\t0912 111 2233 - 0935 111 2244\t9120000000', ['09121112233', '09351112244']],
  ['9120000000\t9121112233\r\n1500\t9121112244', ['09121112233', '09121112244']],
  ['021 8877 6655 0912 111 2233', ['02188776655', '09121112233']],
])('finds the numbers in %j', (text, numbers) => {
  expect(numbersIn(text)).toEqual(numbers);
});

it('takes each number once, however it is written', () => {
  const audience = new Audience();
  // Both spellings become 09121111111 before the set compares them.
  audience.addNumbers(['9121111111', '+989121111111']);
  audience.addNumbers(['09121111111']);
  expect(audience.numbers).toEqual(['09121111111']);
});
