/*
 * Describes the fields of a warehouse; its keeper, phone and address share the box `general`.
 */
import { code, flag, text } from './fields';

export const warehouseRecord = {
  code: code(4),
  name: text(100, { label: 'Name', required: true }),
  warehouseKeeper: text(100, { label: 'Warehouse-Keeper', box: 'general' }),
  phone: text(50, { label: 'Phone', typed: 'tel', box: 'general' }),
  address: text(1000, { label: 'Address', box: 'general' }),
  active: flag(true),
  isDefault: flag(false),
};
