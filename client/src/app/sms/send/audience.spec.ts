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
  expect(filterOf('Overdue-Checks')).toEqual({
    filterType: SmsFilterType.CheckDate,
    dateTime1: DateHelper.today(),
    dateTime2: endDate,
    operator: '<',
  });
});

it.each([
  ['09121111111,۰۹۱۲۲۲۲۲۲۲۲\r\n09123333333', ['09121111111', '09122222222', '09123333333']],
  ['1\tAli\t0912 111-1111', ['09121111111']],
  ['09121111111 09122222222', ['09121111111', '09122222222']],
  ['row 12', []],
])('finds the numbers in %j', (text, numbers) => {
  expect(numbersIn(text)).toEqual(numbers);
});
