import { fill, type Json } from './model';

/** The signed-in person. The first page knows this model: it imports nothing large. */
export class CloudUser {
  name = '';
  /** Address of the picture. */
  profileImage = '';
  lastLoginDate: Date | null = null;
  /** All addresses of the account have been verified. */
  confirmed = false;
  /** One of them has: without, nobody may own a business. */
  addressConfirmed = false;
  /** A phone number must be given first. */
  mobileRequired = false;
  privacyPinRequired = false;
  /** Minutes without a touch until signing out; 0 is off. */
  autoLogout = 0;
  /** The newest version of the client that the server knows. */
  version = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['lastLoginDate'] });
  }
}
