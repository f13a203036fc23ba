import { Account } from '@core/models/account';
import { Bank } from '@core/models/bank';
import { Business } from '@core/models/business';
import { Cash } from '@core/models/cash';
import { Category } from '@core/models/category';
import { Contact } from '@core/models/contact';
import { Document } from '@core/models/document';
import { Invoice } from '@core/models/invoice';
import { PettyCash } from '@core/models/petty-cash';
import { Product } from '@core/models/product';
import { Project } from '@core/models/project';
import { Salesman } from '@core/models/salesman';
import { Warehouse } from '@core/models/warehouse';
import { WarehouseReceipt } from '@core/models/warehouse-receipt';

/** Records that others only refer to: a change within one is no change of the record that names it. */
const linked = [Product, Contact, Project, Warehouse, Salesman, Account, Bank, Cash, PettyCash, Category];

/** A record's lines are edited, and handed over, as rows of their own. */
function leftOut(instance: unknown): string[] {
  if (instance instanceof Document) return ['transactions'];
  if (instance instanceof Invoice) return ['items'];
  if (instance instanceof WarehouseReceipt) return ['invoice', 'items'];
  return [];
}

/** The state of an edited object as a text; the same state always gives the same text. */
export function createSnapShot(instance: unknown): string {
  if (instance === null || instance === undefined) return '';
  // These two are edited whole, so only their category is a link.
  const links = instance instanceof Contact || instance instanceof Product ? [Category] : linked;
  const skipped = leftOut(instance);
  return JSON.stringify(instance, function (this: any, key, value) {
    const part = this[key];
    if (part !== instance && links.some((kind) => part instanceof kind)) return part.id;
    if (part instanceof Business || (part instanceof Invoice && Array.isArray(instance))) return undefined;
    return skipped.includes(key) ? undefined : value;
  });
}
