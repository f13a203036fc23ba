import { answer, get, post, postAs } from './describe';
import { line } from './parts';
import { type Schema, Type } from './schema';

/** Names kind and code or id of the record: "bank-0012", "document-97". */
const key = line(100);
const id = Type.Integer();
/** The record's id: the code in the key may have been given to another record since. */
const recordId = Type.Optional(id);
const record = { key, recordId };

/** Notes on records, and the notices of what is due. */
export const notes = {
  'note/get/:key': get(),
  'note/save': post({ ...record, text: Type.String({ pattern: '\\S', maxLength: 2000 }) }),
  'note/delete': post({ ...record, id }),
  'note/changePrivacy': post({ ...record, id, isPrivate: Type.Boolean() }),

  'notification/getUserNotifications': get(answer<object[]>()),
  'notification/getBusinessNotifications': get(answer<object[]>()),
  'notification/getAppNotifications': get(),
  'notification/getAppNotificationsSetting': get(),
  'notification/updateAppNotificationsSetting': postAs(Type.Object({}) as Schema<object>),
};
