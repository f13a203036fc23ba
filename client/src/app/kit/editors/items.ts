/** How a control reads its items: a field's name, or a function. Without one the item itself counts. */
export type ItemExpression<T, R = unknown> = string | ((item: T) => R) | null | undefined;

/** The value of a field, dotted for a linked record's, or what the function gives. */
export function readItem(item: any, expression: ItemExpression<any>): any {
  if (!expression || item === null || item === undefined) return item;
  if (typeof expression === 'function') return expression(item);
  return expression.split('.').reduce((part, name) => part?.[name], item);
}
