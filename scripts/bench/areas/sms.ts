/*
 * Times two calls, counting the debtors as recipients and listing sent messages; each figure is
 * the middle of the last 25 of 40 rounds.
 */
import { SmsFilterType } from '../../../common/enums';
import type { Bench } from '../area';
import { time } from '../calls';
import { tell } from '../figures';

export default async function ({ call }: Bench) {
  const count = () => call('sms/recipientsCount', { filterType: SmsFilterType.Debtors });
  tell('the debtors are counted for a text message', await time(count), 'ms', 100);
  const list = { take: 10, requireTotalCount: true, sort: [{ selector: 'dateTime', desc: true }] };
  tell('a page of the sent text messages', await time(() => call('sms/messageList', list)), 'ms', 20);
}
