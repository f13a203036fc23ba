/*
 * Offers administrators two repairs, which work out costs and stock sums anew. defineRepair wraps
 * both: it runs the repair and then writes the log entry, so a repair that throws leaves no entry.
 */
import type { Body, PathOf } from '../../../common/calls/described';
import { ActionType } from '../../../common/enums';
import { type YearContext, yearAction } from '../../http/calls';
import { yearReposting } from '../../records/year-events';
import { recostYear } from '../../stock/stock';
import { rebuildStockSums } from '../../stock/sums';

type Repair = PathOf<'POST'> & `updater/${string}`;

/** Declares a repair over the open year, in one transaction. On sound books it changes nothing. */
export function defineRepair<P extends Repair>(
  path: P,
  repair: (context: YearContext, body: Body<P>) => unknown,
): void {
  yearAction(path as Repair, 'admin', (context, body) =>
    context.db.inTransaction(() => {
      repair(context, body as Body<P>);
      context.log(ActionType.FinancialSetting, 0, '');
    }),
  );
}

defineRepair('updater/updateInvoiceDocument', (context) => {
  // Costs come first, so that whoever is told next finds them renewed.
  recostYear(context);
  yearReposting.tell(context);
});
defineRepair('updater/updateQuantity', ({ db }) => rebuildStockSums(db));
