/*
 * Asks how the closing of a financial year turns out and closes it, answering `close` with a
 * `FinancialYear` model.
 */
import { Injectable } from '@angular/core';
import { FinancialYear } from '../models/financial-year';
import { toModel } from './answers';
import { caller } from './caller';

@Injectable({ providedIn: 'root' })
export class CloseFinancialYearService {
  private readonly call = caller();

  readonly getResult = this.call.get('closeFinancialYear/getResult');
  readonly close = this.call('closeFinancialYear/close', toModel(FinancialYear));
}
