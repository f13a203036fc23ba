import { DateHelper } from '@core/date-helper';
import type { HttpRequest } from '@core/http-request';
import type { Account } from '@core/models/account';
import type { Bank } from '@core/models/bank';
import type { Cash } from '@core/models/cash';
import type { Check } from '@core/models/check';
import type { Contact } from '@core/models/contact';
import type { PettyCash } from '@core/models/petty-cash';

/**
 * What may be asked besides the day. "holder" is one of the three kinds; "party" an account, a contact or both. "own"
 * only shows the bank account that the cheque names itself.
 */
export type StepField = 'holder' | 'own' | 'bank' | 'fee' | 'reference' | 'note' | 'contact' | 'party';

/** One step in the life of a cheque, while the user is asked about it. */
export class CheckStep {
  date = DateHelper.today();
  bank: Bank | null = null;
  cash: Cash | null = null;
  pettyCash: PettyCash | null = null;
  fee = 0;
  reference = '';
  note = '';
  contact: Contact | null = null;
  account: Account | null = null;

  constructor(
    readonly title: Message,
    readonly check: Check,
    readonly fields: StepField[],
    readonly send: (step: CheckStep, rate: number) => HttpRequest<Check>,
  ) {}
}
