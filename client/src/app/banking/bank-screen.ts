import { Directive, inject, Input } from '@angular/core';
import { type BankRequest, FaraboomService } from '@core/api/faraboom.service';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { notifyError } from '@kit/layers/notify';

/** A part of the banking page that calls the bank's services. */
@Directive()
export abstract class BankScreen {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  loading = false;
  protected readonly api = inject(FaraboomService);

  protected get business(): Business {
    return this.businessUser.business;
  }

  /** Shows as `loading`; the bank's refusal is told and goes no further. */
  protected ask<T>(request: BankRequest<T>, done: (data: T) => void): void {
    runRequest(
      request,
      (on) => (this.loading = on),
      ({ success, data, errorMessage }) => (success ? done(data) : notifyError(errorMessage)),
    );
  }
}
