import type { Contact } from '@core/models/contact';
import type { Invoice } from '@core/models/invoice';
import type { Receipt } from '@core/models/receipt';

/** On whom the books hold what a stored record has paid, where its invoice has got another contact since. */
export function formerParty({ id, items }: Receipt, invoice: Invoice | null): Contact | null {
  const booked = id && invoice ? items?.[0]?.contact : null;
  return booked && booked.id !== invoice!.contact?.id ? booked : null;
}
