import { type Schema, type Static, Type } from '../../../common/calls/schema';
import { ActionType } from '../../../common/enums';
import { type YearContext, yearAction } from '../../http/calls';
import { repostYear } from '../../stock/stock';
import { rebuildStockSums } from '../../stock/sums';

/** A repair over the open year: all of it or nothing. On sound books it changes nothing. */
export function defineRepair<M extends Record<string, Schema>>(
  name: string,
  repair: (context: YearContext, body: { [K in keyof M]: Static<M[K]> }) => unknown,
  members?: M,
): void {
  yearAction(`updater/${name}`, 'admin', members ? Type.Object(members) : null, (context, body) =>
    context.db.transaction(() => {
      repair(context, body as never);
      context.log(ActionType.FinancialSetting, 0, '');
    }),
  );
}

defineRepair('updateInvoiceDocument', repostYear);
defineRepair('updateQuantity', ({ db }) => rebuildStockSums(db));
