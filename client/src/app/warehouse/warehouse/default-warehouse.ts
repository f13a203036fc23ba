import type { BusinessUser } from '@core/models/business-user';
import type { Warehouse } from '@core/models/warehouse';

/**
 * The warehouse to begin with: the member's own, else the business's, else the first by code, as on the server. So a
 * second warehouse doesn't end the use of the one that was there alone.
 */
export function defaultWarehouse({ defaults }: BusinessUser, warehouses: Warehouse[] = []): Warehouse | null {
  return (
    warehouses.find(({ code }) => code === defaults.warehouse) ??
    warehouses.find(({ isDefault }) => isDefault) ??
    warehouses[0] ??
    null
  );
}
