import type { EventEmitter, Type } from '@angular/core';

/** The views that other areas open through `ItemsViewService`, which also says with what inputs. */
export const viewNames = [
  'document',
  'documentAggregation',
  'transactions',
  'invoice',
  'receipt',
  'warehouseReceipt',
  'transfer',
  'installmentAgreement',
  'contact',
] as const;
export type ViewName = (typeof viewNames)[number];

export interface View {
  /** Tells that the view wants to be closed. */
  closeClick: EventEmitter<void>;
}

export const registeredViews: ReadonlyMap<ViewName, () => Promise<Type<View>>> = new Map();

/**
 * Registers a view. Areas call it in their routes files, so that every screen can open the view and none carries its
 * code.
 */
export function registerView(name: ViewName, load: () => Promise<Type<View>>): void {
  (registeredViews as Map<ViewName, unknown>).set(name, load);
}
