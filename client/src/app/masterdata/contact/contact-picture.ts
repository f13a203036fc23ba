import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { Contact } from '@core/models/contact';

/** The address of a contact's picture; one that was just chosen is its own address. */
export function contactPicture({ imageKey }: Contact, business: Business): string {
  if (imageKey.startsWith('data:')) return imageKey;
  const picture = imageKey ? `${business.key}/contact/${imageKey}` : 'other/contact.jpg';
  return `${HttpService.apiUrl}bdata/${picture}`;
}
