import { Injectable } from '@angular/core';
import { businessCaller } from './caller';

/** The business's connection to the gateway through which customers pay online. */
@Injectable({ providedIn: 'root' })
export class PayPingService {
  private readonly call = businessCaller();

  readonly getAttachUrl = this.call('payPing/getAttachUrl');
  readonly detach = this.call('payPing/detach');
}
