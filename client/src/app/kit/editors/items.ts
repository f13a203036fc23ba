import { fieldValue } from '@common/filter';

/**
 * The way in which a control reads its items: a field's name, dotted for a linked record's, or a function. Without it
 * the item itself counts.
 */
export type ItemExpression<T> = string | ((item: T) => unknown) | null | undefined;

export function readItem(item: any, expression: ItemExpression<any>): any {
  if (!expression || item === null || item === undefined) return item;
  return typeof expression === 'function' ? expression(item) : fieldValue(item, expression);
}
