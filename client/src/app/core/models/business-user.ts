import { Business } from './business';

export class BusinessUser {
  business = new Business();
  owner = false;
}
