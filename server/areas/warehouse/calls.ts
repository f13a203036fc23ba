/*
 * Wraps the functions that declare year calls, so that their handlers run only in years that use
 * warehouses.
 */
import { yearAction, type YearContext, yearQuery, yearRead, yearRemove } from '../../http/calls';
import { refuse } from '../../http/refusal';

/** Lets calls be declared as usual, which only a year with warehouses answers. */
export function withWarehouses<Declare extends (...parts: any[]) => void>(declare: Declare): Declare {
  const guarded =
    (handler: (context: YearContext, ...rest: unknown[]) => unknown) =>
    (context: YearContext, ...rest: unknown[]) => {
      // Checked at each call, not at declaration, since the year comes with the context.
      refuse(!context.year.useInventorySystem && 'Warehouses-Are-Off');
      return handler(context, ...rest);
    };
  // Every function among the parts is wrapped as a handler; paths, rights and schemas pass
  // unchanged.
  return ((...parts) =>
    declare(...parts.map((part) => (typeof part === 'function' ? guarded(part) : part)))) as Declare;
}

export const warehouseRead = withWarehouses(yearRead);
export const warehouseQuery = withWarehouses(yearQuery);
export const warehouseAction = withWarehouses(yearAction);
export const warehouseRemove = withWarehouses(yearRemove);

export const idOf = ({ params }: YearContext) => Number(params['id']);
