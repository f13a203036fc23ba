import type { BusinessUser } from '@core/models/business-user';
import type { Warehouse } from '@core/models/warehouse';

/** The warehouse to begin with: the member's own, else the business's, else the only one. */
export function defaultWarehouse({ defaults }: BusinessUser, warehouses: Warehouse[] = []): Warehouse | null {
  return (
    warehouses.find(({ code }) => code === defaults.warehouse) ??
    warehouses.find(({ isDefault }) => isDefault) ??
    (warehouses.length === 1 ? warehouses[0] : null)
  );
}
