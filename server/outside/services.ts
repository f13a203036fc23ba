import type { OpenBank } from './bank';
import type { BankLogins } from './bank-logins';
import type { GoogleSignIn } from './google';
import type { PaymentStandIn } from './payments';
import type { Registries } from './registries';
import type { SmsCarrier } from './sms-carrier';

// These services are added from here, since calls are described on a floor below that of the stand-ins.
declare module '../http/services' {
  interface Services {
    google: GoogleSignIn;
    payments: PaymentStandIn;
    carrier: SmsCarrier;
    bankLogins: BankLogins;
    openBank: OpenBank;
    registries: Registries;
  }
}
