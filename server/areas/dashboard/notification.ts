import { NotificationPosition } from '../../../common/enums';
import { isCreditUsedUp } from '../../../common/online-payment';
import { type BusinessContext, businessRead, userRead, yearAction, yearRead, type YearContext } from '../../http/calls';
import { holds } from '../../http/context';
import { invoiceSetting, isGatewayLeft } from '../../kinds/settings';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { flag, number, type Row } from '../../records/fields';
import { bodyOf, readFields } from '../../records/read-fields';
import { fieldStates, leaveUntouched } from '../../records/state-mark';
import type { Database } from '../../store/database';
import { readMemberSetting, writeMemberSetting } from '../../store/member-settings';

/** Why customers can't pay online any more, for who can mend it. */
function paymentFault(context: BusinessContext): MessageKey | false {
  if (!holds(context.member, 'admin')) return false;
  const setting = invoiceSetting.read(context);
  if (setting.enableOnlineInvoice && isGatewayLeft(context)) return 'PayPing-Account-Left';
  return isCreditUsedUp(setting) && 'Online-Invoice-Credit-Used-Up';
}

// Notices come from who runs the service for many; here nobody writes any, and only what ails the gateway is told.
userRead('notification/getUserNotifications', null, () => []);
businessRead('notification/getBusinessNotifications', null, (context) => {
  const fault = paymentFault(context);
  if (!fault) return [];
  return [{ id: 1, text: textOf(context.language, fault), allowDismiss: false, position: NotificationPosition.Header }];
});

const days = () => number(0, { range: [0, 365], label: 'Days' });
const fields = {
  showSalesInvoices: flag(true),
  showBillInvoices: flag(true),
  showReceivedChecks: flag(true),
  showPaidChecks: flag(true),
  showProducts: flag(true),
  salesInvoiceDays: days(),
  billInvoiceDays: days(),
  receivedCheckDays: days(),
  paidCheckDays: days(),
  installmentDays: days(),
};
type DueSetting = Omit<Row<typeof fields>, 'id'>;

const key = 'dueItems';
const unset = Object.fromEntries(Object.entries(fields).map(([name, { initial }]) => [name, initial])) as DueSetting;
const settingOf = ({ db, user }: YearContext) => readMemberSetting(db, user.id, key, unset);

/** Settings that the request leaves out get the values of a new member. */
export const writeDueSetting = (db: Database, userId: number, setting: Partial<DueSetting>) =>
  writeMemberSetting(db, userId, key, { ...unset, ...setting });

const answer = (context: YearContext) => {
  const setting = settingOf(context);
  return { ...setting, stateMark: `.${fieldStates(fields, setting)}` };
};

yearRead('notification/getAppNotificationsSetting', null, answer);
yearAction(
  'notification/updateAppNotificationsSetting',
  null,
  (context, body) => {
    const [sent, old] = [bodyOf(body), { id: 0, ...settingOf(context) }];
    const [setting] = readFields(fields, [sent], context, old);
    // The member may have changed the others on another page or device.
    leaveUntouched(fields, setting, old, sent['stateMark']);
    writeDueSetting(context.db, context.user.id, setting);
    return answer(context);
  },
  // Nobody is asked, so what was lost need not be followed either.
  { ...inClosedYear, follow: (body) => body },
);

type Due =
  | 'salesInvoicesCount'
  | 'billInvoicesCount'
  | 'receivedChecksCount'
  | 'paidChecksCount'
  | 'productsCount'
  | 'preYearSalesInvoicesCount'
  | 'preYearBillInvoicesCount'
  | 'installmentsCount';
type DueYears = 'preYearSalesInvoicesYears' | 'preYearBillInvoicesYears';
type Count = (context: YearContext, setting: DueSetting) => Partial<Record<Due, number> & Record<DueYears, number[]>>;
const counts: Count[] = [];

/** Tells the dashboard how many things are due; each area counts its own. */
export function countDue(count: Count): void {
  counts.push(count);
}

yearRead('notification/getAppNotifications', null, (context) => {
  const setting = settingOf(context);
  return Object.assign({ setting }, ...counts.map((count) => count(context, setting)));
});
