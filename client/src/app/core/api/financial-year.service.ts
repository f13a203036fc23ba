import { Injectable } from '@angular/core';
import { fromWireDate } from '@common/wire-date';
import { map } from 'rxjs';
import { FinancialYear } from '../models/financial-year';
import { toList, toModel } from './answers';
import { businessCaller, caller } from './caller';

const date = (text: string | null) => (text ? fromWireDate(text) : null);

@Injectable({ providedIn: 'root' })
export class FinancialYearService {
  private readonly call = caller();
  private readonly callInBusiness = businessCaller();

  readonly getCurrent = this.callInBusiness.get('financialYear/getCurrent', toModel(FinancialYear));
  readonly list = this.callInBusiness.get('financialYear/list', toList(FinancialYear));
  readonly updateSetting = this.call('financialYear/updateSetting');
  readonly getDocumentsDateRange = this.call.get(
    'financialYear/getDocumentsDateRange',
    map(({ min, max, allowEditOpeningBalance }) => ({ min: date(min), max: date(max), allowEditOpeningBalance })),
  );
  readonly deleteYear = this.call('financialYear/deleteYear', toModel(FinancialYear));
}
