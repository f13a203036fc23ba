/*
 * Stores the message templates and a short history of texts to customers. The history reuses the
 * first template, fills in each customer's name and gives the messages their outcomes from a fixed
 * cycle, so a mix of sent and failed ones shows up.
 */
import { SmsStatus } from '../../common/enums';
import { countSms } from '../../common/sms';
import { fromWireDate } from '../../common/wire-date';
import { message } from '../areas/sms/message';
import { contact } from '../kinds/contact';
import { smsSetting } from '../kinds/settings';
import { addDays } from '../ledger/periods';
import { partPrice, standInLines } from '../outside/sms-carrier';
import type { Demo } from './demo';

const arrival = '[نام نمایشی] گرامی، کالاهای تازه رسید. چشم‌به‌راه شما هستیم.';
const templates = [
  { name: 'کالای تازه', template: arrival },
  { name: 'یادآوری بدهی', template: '[نام نمایشی] گرامی، ماندهٔ حساب شما [مانده حساب] است.\n[نام کسب‌وکار]' },
  { name: 'سررسید فاکتور', template: 'سررسید فاکتور [شماره فاکتور] در [سررسید فاکتور] است.\n[پیوند فاکتور]' },
];
const { SentToMobile, SentToCommunicationCenter, FailedToMobile, BlackListMobileNumber } = SmsStatus;
/**
 * Taken in turn: of fourteen messages, seven reach the phone, three the centre, two fail and two
 * are blacklisted.
 */
const fates = [
  SentToCommunicationCenter,
  SentToMobile,
  SentToMobile,
  FailedToMobile,
  SentToMobile,
  BlackListMobileNumber,
];

/** Saved texts, and what some customers were told in the last two weeks. Nothing is set to go out by itself. */
export function addMessages(demo: Demo): void {
  const { books, cast, today } = demo;
  smsSetting.set(books, { templates });
  // The contacts are read again because the cast does not hold their mobile numbers.
  const told = contact.rows(
    books,
    cast.customers.slice(0, 14).map(({ id }) => id),
  );
  [...told.values()].forEach(({ displayName, mobile }, place) => {
    const day = addDays(today, -1 - place);
    const text = arrival.replace('[نام نمایشی]', displayName);
    // One message a day, going back from yesterday, at 10:15, 10:16 and so on. The cost is counted
    // by parts of the text, whatever the outcome.
    demo.add(message, {
      dateTime: day,
      sentAt: fromWireDate(`${day}T10:${15 + place}`)!.getTime(),
      line: standInLines[0],
      mobile,
      text,
      cost: countSms(text).smsCount * partPrice,
      status: fates[place % fates.length],
    });
  });
}
