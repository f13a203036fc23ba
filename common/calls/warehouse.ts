import { post } from './describe';
import { asDay, form, gridOptions, layout, list, option, optional } from './parts';
import { Type } from './schema';

const { loadOptions, idList } = list;
const one = { id: Type.Integer() };
const wireDay = asDay(Type.String({ pattern: '^\\d{4}-\\d\\d-\\d\\d' }));
const showSubUnit = optional(Type.Boolean());
const inventory = {
  warehouseId: Type.Integer(),
  tab: Type.Integer(),
  start: optional(wireDay),
  end: optional(wireDay),
  showSubUnit,
};
const allInventory = { tab: Type.Integer(), showSubUnit, gridOptions };

export const warehouse = {
  'print/warehouseReceipt': post({ ...form, showInventory: option(Type.Boolean()) }),
  'export/warehouseReceiptSingle': post(one),
  'print/warehouseReceiptList': post({ ...list, ...layout }),
  'export/warehouseReceiptList': post({ loadOptions, idList }),
  'print/stockTaking': post(one),
  'print/stockTakingList': post({ loadOptions, idList, ...layout }),
  'print/warehouseInventory': post({
    ...inventory,
    ...{ loadOptions, gridOptions, ...layout },
    // The page offers no choice of columns.
    tableSetting: Type.Optional(layout.tableSetting),
  }),
  'export/warehouseInventory': post(inventory),
  'print/allInventory': post({ ...allInventory, ...layout }),
  'export/allInventory': post(allInventory),
};
