import { InstallmentAgreementStatus } from '../../../common/enums';
import { type Filter, joinFilters } from '../../../common/filter';
import { Permission } from '../../../common/permission';
import { toDay } from '../../../common/wire-date';
import { yearQuery } from '../../http/calls';
import { addDays } from '../../ledger/periods';
import { clock } from '../../store/clock';
import { countDue } from '../dashboard/notification';
import { installment, installmentRows, isAskedFor } from './agreement';

const inDays = (days: number) => `${addDays(toDay(clock.now()), days)}T00:00:00`;

/** What is owed and due up to so many days from today. The money on the contact's account has paid the rest. */
const dueWithin = (days: number) => joinFilters(['date', '<=', inDays(days)], isAskedFor, ['owedPart', '>', 0])!;

yearQuery('report/getNotPaidInstallments', Permission.Installment_View, (context, { days }) =>
  installmentRows(context, dueWithin(days)),
);

countDue((context, { installmentDays }) => {
  if (!context.can(Permission.Installment_View)) return { installmentsCount: 0 };
  // The notice leads to the report, which shows the running agreements then.
  const running: Filter = ['agreement.status', '=', InstallmentAgreementStatus.InProgress];
  const filter = joinFilters(dueWithin(installmentDays), running, ['date', '>=', inDays(0)]);
  return { installmentsCount: installment.page(context, { filter, take: 1, requireTotalCount: true }).totalCount };
});
