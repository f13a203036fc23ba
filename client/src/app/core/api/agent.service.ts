import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { AgentProfile } from '../models/agent-profile';
import { toModel } from './answers';

/** What an agent earns by the months of a new user's first payment. */
export interface CommissionRow {
  name: string;
  c1: number;
  c3: number;
  c6: number;
  c12: number;
}

@Injectable({ providedIn: 'root' })
export class AgentService {
  private readonly http = inject(HttpService);

  profile(): HttpRequest<AgentProfile> {
    return this.http.get('agent/profile').pipe(toModel(AgentProfile));
  }

  approve(
    firstName: string,
    lastName: string,
    birthDate: Date | null,
    nationalCode: string,
    cardNumber: string,
    iban: string,
  ): HttpRequest<AgentProfile> {
    return this.change('approve', { firstName, lastName, birthDate, nationalCode, cardNumber, iban });
  }

  unApprove(): HttpRequest<unknown> {
    return this.http.post('agent/unApprove', {});
  }

  withdrawalRequest(amount: number, memo: string): HttpRequest<AgentProfile> {
    return this.change('withdrawalRequest', { amount, memo });
  }

  cancelWithdrawalRequest(): HttpRequest<AgentProfile> {
    return this.change('cancelWithdrawalRequest', {});
  }

  discountTokenRequest(amount: number): HttpRequest<AgentProfile> {
    return this.change('discountTokenRequest', { amount });
  }

  cancelDiscountToken(code: string): HttpRequest<AgentProfile> {
    return this.change('cancelDiscountToken', { code });
  }

  commissionTable(): HttpRequest<CommissionRow[]> {
    return this.http.get('agent/commissionTable');
  }

  adminCommentSeen(): HttpRequest<unknown> {
    return this.http.post('agent/adminCommentSeen', {});
  }

  private change(call: string, body: object): HttpRequest<AgentProfile> {
    return this.http.post(`agent/${call}`, body).pipe(toModel(AgentProfile));
  }
}
