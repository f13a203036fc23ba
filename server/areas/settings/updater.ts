import { ActionType } from '../../../common/enums';
import { type YearContext, yearAction } from '../../http/calls';
import { repostYear } from '../../stock/stock';
import { rebuildStockSums } from '../../stock/sums';

/** A repair over the open year: all of it or nothing. On sound books it changes nothing. */
export function defineRepair(name: string, repair: (context: YearContext) => unknown): void {
  yearAction(`updater/${name}`, 'admin', null, (context) =>
    context.db.transaction(() => {
      repair(context);
      context.log(ActionType.FinancialSetting, 0, '');
    }),
  );
}

defineRepair('updateInvoiceDocument', repostYear);
defineRepair('updateQuantity', ({ db }) => rebuildStockSums(db));
