import { Directive, inject, Input } from '@angular/core';
import { type BankRequest, FaraboomService } from '@core/api/faraboom.service';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { runRequest } from '@core/run-request';
import { notifyError } from '@kit/layers/notify';

/** The base of the parts of the banking page that call the bank's services. */
@Directive()
export abstract class BankScreen {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  loading = false;
  protected readonly api = inject(FaraboomService);

  protected get business(): Business {
    return this.businessUser.business;
  }

  /** Makes a call, which shows as `loading`. The user is told of the bank's refusal, which goes no further. */
  protected ask<T>(request: BankRequest<T>, done: (data: T) => void): void {
    runRequest(
      request,
      (on) => (this.loading = on),
      ({ success, data, errorMessage }) => (success ? done(data) : notifyError(errorMessage)),
    );
  }
}
