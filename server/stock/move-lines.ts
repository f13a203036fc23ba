import { AccountingMethod, AccountType } from '../../common/enums';
import type { Role } from '../kinds/account';
import { ownWords } from '../ledger/own-words';
import { type EntryLine, roleLines } from '../ledger/posting';
import type { BusinessInfo } from '../store/book';
import type { Database } from '../store/database';
import { amountOf } from '../store/units';
import { MoveKind, type StockMove } from './moves';

const { CostOfGoodsSold, Inventory, Purchase, PurchaseReturns } = AccountType;
const { InventoryAdjustment, InventoryAdjustmentExpense, InventoryAdjustmentIncome } = AccountType;

/**
 * The accounts on which a move's cost is debited and credited. Without a credit, the record's own lines are the other
 * side.
 */
const sides: Record<AccountingMethod, Partial<Record<MoveKind, [debit: Role, credit?: Role]>>> = {
  [AccountingMethod.Perpetual]: {
    [MoveKind.Opening]: [Inventory],
    [MoveKind.Bill]: [Inventory],
    [MoveKind.Sale]: [CostOfGoodsSold, Inventory],
    [MoveKind.SalesReturn]: [Inventory, CostOfGoodsSold],
    [MoveKind.PurchaseReturn]: [PurchaseReturns, Inventory],
    [MoveKind.Wastage]: [InventoryAdjustmentExpense, Inventory],
    [MoveKind.Shortage]: [InventoryAdjustmentExpense, Inventory],
    [MoveKind.Surplus]: [Inventory, InventoryAdjustmentIncome],
  },
  [AccountingMethod.Periodic]: {
    [MoveKind.Opening]: [Inventory],
    [MoveKind.Bill]: [Purchase],
    [MoveKind.Wastage]: [InventoryAdjustmentExpense, InventoryAdjustment],
    [MoveKind.Shortage]: [InventoryAdjustmentExpense, InventoryAdjustment],
    [MoveKind.Surplus]: [InventoryAdjustment, InventoryAdjustmentIncome],
  },
};

/** The accounts that count pieces. `PurchaseReturns` counts them too, on the return's own line. */
const counting: Role[] = [Inventory, Purchase, CostOfGoodsSold];

/** The lines that a costed move of the books adds to its record's document. */
export function linesOfMove(db: Database, business: BusinessInfo, move: StockMove): EntryLine[] {
  const { debit, credit } = roleLines(db);
  const pair = (roles: [Role, Role?], units: number, quantity: number) =>
    (roles as Role[]).map((role, place) =>
      (place === 0 ? debit : credit)(role, amountOf(units, business.currency), {
        detailId: counting.includes(role) || role === PurchaseReturns ? move.productId : 0,
        quantity: counting.includes(role) ? quantity : 0,
        projectId: move.projectId,
        moveId: move.id,
      }),
    );
  const roles = sides[business.accountingMethod][move.kind];
  // Pieces were sold before they came: this is what they really cost beyond that.
  const { name = '' } =
    (move.correction && db.get<{ name: string }>('SELECT name FROM product WHERE id = ?', move.productId)) || {};
  const description = ownWords('Cost-Of-Sold-Before', name);
  const corrects = move.correction !== 0 && business.accountingMethod === AccountingMethod.Perpetual;
  return [
    ...(roles ? pair(roles, move.cost, Math.abs(move.quantity)) : []),
    ...(corrects
      ? pair([CostOfGoodsSold, Inventory], move.correction, 0).map((line) => ({ ...line, description }))
      : []),
  ];
}
