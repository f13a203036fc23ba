import type { InvoiceType } from '../../../common/enums';
import { invoiceKinds, invoiceTypes } from '../../../common/invoice-kinds';
import type { ReadScope } from '../../records/fields';

/**
 * Whether reports and cards tell a member of the invoices of a type. The right to a report opens all that it sums up;
 * but whoever is kept to his or her own invoices of one type learns of the others only what he or she may view.
 */
export function isReported({ member }: Pick<ReadScope, 'member'>, type: InvoiceType): boolean {
  const isKept = (one: InvoiceType) => member!.permissions.has(invoiceKinds[one].rights.limit);
  if (!member || member.owner || !invoiceTypes.some(isKept)) return true;
  return isKept(type) || member.permissions.has(invoiceKinds[type].rights.view);
}
