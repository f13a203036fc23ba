import { newRandomId } from '../random-id';
import { BusinessMember } from './business-member';
import { fill, type Json } from './model';

/** A line of an agent's account: a commission, a payout or a discount code. */
export class AgentTransaction {
  id = newRandomId();
  dateTime = new Date();
  /** The amount in tomans, as all amounts of agents. */
  amount = 0;
  description = '';
  /** The business whose first payment brought the commission. */
  businessName = '';
  userName = '';
  discountToken = '';
  withdrawalRequest = false;
  withdrawalRequestMemo = '';
  withdrawalProcessed = false;
  withdrawalDate: Date | null = null;
  withdrawalMemo = '';

  constructor(json?: Json) {
    // The server's own id says nothing here; the line needs one that can name an element.
    const { id } = this;
    fill(this, json, { dates: ['dateTime', 'withdrawalDate'] });
    this.id = id;
  }

  get isCommission(): boolean {
    return this.amount > 0 && !!this.businessName && !!this.userName && !this.withdrawalRequest && !this.discountToken;
  }
}

const commissionsForWithdrawal = 3;

/** A user as a sales agent. */
export class AgentProfile {
  approved = false;
  /** The code that new users give when they register. */
  code = '';
  adminComments = '';
  firstName = '';
  lastName = '';
  birthDate: Date | null = null;
  nationalCode = '';
  cardNumber = '';
  iban = '';
  bank = '';
  balance = 0;
  /** The users whom the agent has brought. */
  users: BusinessMember[] = [];
  transactions: AgentTransaction[] = [];

  constructor(json?: Json) {
    fill(this, json, { dates: ['birthDate'], lists: { users: BusinessMember, transactions: AgentTransaction } });
    this.users ??= [];
    this.transactions ??= [];
  }

  get allowWithdrawal(): boolean {
    return this.transactions.filter(({ isCommission }) => isCommission).length >= commissionsForWithdrawal;
  }
}
