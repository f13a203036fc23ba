import { HttpService } from '@core/http.service';
import type { Business } from '@core/models/business';
import type { Salesman } from '@core/models/salesman';
import { contactPicture } from '../contact/contact-picture';

/** The address of a salesman's picture: the contact's, if one is linked. */
export function salesmanPicture({ contact }: Salesman, business: Business): string {
  return contact?.imageKey ? contactPicture(contact, business) : `${HttpService.apiUrl}bdata/other/salesman.jpg`;
}
