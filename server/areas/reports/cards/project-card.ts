/*
 * Answers the card of one project, of all projects together, or of what belongs to none. Invoices
 * give an entry each by type, while revenue and expense are summed by day from the journal lines.
 * Debts, profit and stock value come from shared calculations over the same period, so the card's
 * figures rest on one scope.
 */
import { InvoiceType, MainAccountType, TransactionType } from '../../../../common/enums';
import { Permission } from '../../../../common/permission';
import { yearQuery } from '../../../http/calls';
import { readChart } from '../../../kinds/account';
import { project } from '../../../kinds/project';
import { inScope } from '../../../ledger/reports';
import { translatorOf } from '../../../print/printing';
import { overProjects, profitOf, stockValue } from '../../../stock/statements';
import { Stage } from '../../../store/stage';
import { amountOf } from '../../../store/units';
import { scopeOf } from '../report';
import { approved } from '../trade/approved';
import { type CardReader, cardScope, onWire, type Period } from './card';
import { debtsIn } from './contact-balances';

type Entry = { date: string; amount: number };

/**
 * Each invoice stays an entry of its own, even if several share a date. `approved` gives the
 * condition together with its values, which must be bound in its order.
 */
function invoicesOf(reader: CardReader, period: Period, type: InvoiceType): Entry[] {
  const { text, values } = approved(reader, [type], period);
  const sql = `SELECT t.dateTime AS date, t.homeTotal AS amount FROM invoice t WHERE ${text} ORDER BY t.dateTime`;
  return reader.db.all<Entry>(sql, ...values).map(({ date, amount }) => ({ date: onWire(date), amount }));
}

/** What each day earned or cost on the accounts of a group, and the group's top account. */
function bookedOn(reader: CardReader, period: Period, group: MainAccountType, side: TransactionType) {
  const accounts = readChart(reader.db).filter(({ mainAccountType }) => mainAccountType === group);
  // Other stages are left out, since closing entries clear the accounts of revenue and expense and
  // would cancel the sums.
  const { sql, values } = inScope({ ...cardScope(reader, period), stages: [Stage.Opening, Stage.Ordinary] });
  // Amounts on the given side add and those on the other take off: for revenue, 500 credited and
  // 80 debited on one day give 420. The list of accounts fills the first placeholder, so it must
  // come before the values of the scope.
  const days = reader.db.all<Entry>(
    `SELECT document.dateTime AS date, sum(iif(line.type = ${side}, line.amount, -line.amount)) AS amount
     FROM journalLine AS line CROSS JOIN document ON document.id = line.documentId
     WHERE line.accountId IN (SELECT value FROM json_each(?)) AND ${sql.join(' AND ')} GROUP BY 1 ORDER BY 1`,
    JSON.stringify(accounts.map(({ id }) => id)),
    ...values,
  );
  const entries = days.map(({ date, amount }) => ({
    date: onWire(date),
    amount: amountOf(amount, reader.business.currency),
  }));
  // The top account is the one without a parent. The chart must have one in each group asked for,
  // or reading its id throws.
  return [entries, accounts.find(({ parentId }) => !parentId)!.id] as const;
}

yearQuery('report/getProjectCard', Permission.Reports_ProjectCard, (context, body) => {
  const period = scopeOf(context, body);
  const { projectId: id } = period;
  const [revenue, revenueAccountId] = bookedOn(context, period, MainAccountType.Revenue, TransactionType.Credit);
  const [expense, expenseAccountId] = bookedOn(context, period, MainAccountType.Expenses, TransactionType.Debit);
  // An id of 0 stands for all projects and one below zero for none, so neither has a record to
  // read and both get a translated title. The stock is valued at the period's end.
  return {
    project:
      id > 0 ? project.get(context, id) : { id, title: translatorOf(context).translate(id ? 'No-Project' : 'All') },
    sales: invoicesOf(context, period, InvoiceType.Sales),
    bills: invoicesOf(context, period, InvoiceType.Bill),
    salesReturn: invoicesOf(context, period, InvoiceType.SalesReturn),
    purchaseReturn: invoicesOf(context, period, InvoiceType.PurchaseReturn),
    wastage: invoicesOf(context, period, InvoiceType.Wastage),
    revenue,
    revenueAccountId,
    expense,
    expenseAccountId,
    ...debtsIn(context, period),
    profitOrLoss: amountOf(profitOf(context, period).profit, context.business.currency),
    inventory: amountOf(
      overProjects(period, (one) => stockValue(context, period.end, one)),
      context.business.currency,
    ),
  };
});
