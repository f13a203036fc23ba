import { fill, type Json } from './model';

/** The signed-in person. The first page knows this model: it imports nothing large. */
export class CloudUser {
  /** Tells people of one name apart; other servers don't send it. */
  id = 0;
  name = '';
  /** The address of the picture. */
  profileImage = '';
  lastLoginDate: Date | null = null;
  /** Whether all addresses of the account have been verified. */
  confirmed = false;
  /** Whether one of them has been verified: without, nobody may own a business. */
  addressConfirmed = false;
  /** What still opens the account until the address given in its place is verified; empty from other servers. */
  formerAddress = '';
  /** A verified address to which no codes go yet, for it is new to the account; empty from other servers. */
  waitingAddress = '';
  /** Whether a phone number must be given first. */
  mobileRequired = false;
  privacyPinRequired = false;
  /** The minutes without a touch after which the user is signed out; 0 for never. */
  autoLogout = 0;
  /** The newest version of the client that the server knows. */
  version = 0;
  /** The mark of the profile as its save has left it. */
  stateMark?: string;

  constructor(json?: Json) {
    fill(this, json, { dates: ['lastLoginDate'] });
  }
}
