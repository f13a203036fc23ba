/*
 * Offers the requests of an agent as ready-made functions, built once from a shared caller. Those
 * whose answer is an agent profile turn it into a model first; the others name no conversion.
 */
import { Injectable } from '@angular/core';
import { AgentProfile } from '../models/agent-profile';
import { toModel } from './answers';
import { openCaller } from './caller';

@Injectable({ providedIn: 'root' })
export class AgentService {
  /**
   * Must stay above the other fields: they are initialised in order and use it at once.
   */
  private readonly call = openCaller();

  readonly profile = this.call.get('agent/profile', toModel(AgentProfile));
  readonly approve = this.call('agent/approve', toModel(AgentProfile));
  readonly unApprove = this.call('agent/unApprove');
  readonly withdrawalRequest = this.call('agent/withdrawalRequest', toModel(AgentProfile));
  readonly cancelWithdrawalRequest = this.call('agent/cancelWithdrawalRequest', toModel(AgentProfile));
  readonly discountTokenRequest = this.call('agent/discountTokenRequest', toModel(AgentProfile));
  readonly cancelDiscountToken = this.call('agent/cancelDiscountToken', toModel(AgentProfile));
  readonly commissionTable = this.call.get('agent/commissionTable');
  readonly adminCommentSeen = this.call('agent/adminCommentSeen');
}
