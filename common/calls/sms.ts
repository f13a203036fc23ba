import { SmsFilterType } from '../enums';
import { longestSms } from '../sms';
import { answer, post, postAs } from './describe';
import { day, idList, list, optional } from './parts';
import { Type } from './schema';

/** The filters by date take one or two days, and an operator that compares with them: "=" or "<". */
const audience = {
  filterType: Type.Integer({ minimum: SmsFilterType.All, maximum: SmsFilterType.MembershipDate }),
  dateTime1: optional(day),
  dateTime2: optional(day),
  operator: optional(Type.String()),
};

const template = Type.String({ maxLength: longestSms });

export const sms = {
  /** With the text, how many messages it makes: a contact may get several, such as one for each invoice. */
  'sms/recipientsCount': post({ ...audience, template: optional(template) }, answer<number>()),
  'sms/send': post({
    ...audience,
    template,
    line: Type.String(),
    contactIds: optional(idList),
    phoneNumbers: optional(Type.Array(Type.String({ maxLength: 50 }), { maxItems: 10_000 })),
    invoiceIds: optional(idList),
  }),
  /** Asks the carrier how far the messages have come. */
  'sms/updateStatus': postAs(idList),
  'sms/delete': postAs(idList),
  'export/smsMessages': post({ loadOptions: list.loadOptions }),
};
