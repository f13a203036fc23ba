import { answer, get, post, postAs } from './describe';
import { line } from './parts';
import { type Schema, Type } from './schema';

/** Names kind and code or id of the record: "bank-0012", "document-97". */
const key = line(100);
const id = Type.Integer();

/** Notes on records, and the notices of what is due. */
export const notes = {
  'note/get/:key': get(),
  'note/save': post({ key, text: Type.String({ pattern: '\\S', maxLength: 2000 }) }),
  'note/delete': post({ key, id }),
  'note/changePrivacy': post({ key, id, isPrivate: Type.Boolean() }),

  'notification/getUserNotifications': get(answer<object[]>()),
  'notification/getBusinessNotifications': get(answer<object[]>()),
  'notification/getAppNotifications': get(),
  'notification/getAppNotificationsSetting': get(),
  'notification/updateAppNotificationsSetting': postAs(Type.Object({}) as Schema<object>),
};
