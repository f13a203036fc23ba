import { ApplicationRef, inject, Injectable } from '@angular/core';
import type { PrintFormType } from '@common/print/form-type';
import type { InvoiceListParameters } from '@common/print/table-columns';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { showComponent } from '@kit/layers/show-component';
import { Observable, of } from 'rxjs';
import { PrintSettingFragmentComponent } from './print-setting-fragment.component';
import { TableSetting } from './table-setting';

/** Asks how a table is to be printed. The answer is the setting, or none at all when the user prints no table. */
@Injectable({ providedIn: 'root' })
export class PrintSettingService {
  private readonly app = inject(ApplicationRef);
  private readonly uiHelperService = inject(UiHelperService);

  /** Asks for the setting; null, without a question, for a table whose columns can't be chosen. */
  show(id: string, parameters: InvoiceListParameters | null = null, pdf = false): Observable<TableSetting | null> {
    return this.ask(id, parameters, { pdf });
  }

  /** Asks for the setting and offers designed templates too; with one of them the dialog prints the rows itself. */
  showTemplate(
    id: string,
    businessUser: BusinessUser,
    financialYear: FinancialYear,
    templateType: PrintFormType,
    objectIds: number[] | null,
  ): Observable<TableSetting | null> {
    return this.ask(id, null, { businessUser, financialYear, templateType, objectIds, showTemplate: true });
  }

  private ask(id: string, extra: InvoiceListParameters | null, more: object): Observable<TableSetting | null> {
    const language = this.uiHelperService.getLanguage();
    const tableSetting = TableSetting.load(language, id, extra);
    if (!tableSetting) return of(null);
    return new Observable((subscriber) => {
      const inputs = { tableSetting, tableSettingId: id, extra, ...more };
      const dialog = showComponent(this.app, PrintSettingFragmentComponent, inputs);
      document.body.append(dialog.location.nativeElement);
      dialog.instance.close.subscribe((print) => {
        if (print) {
          tableSetting.save(language);
          subscriber.next(tableSetting);
        }
        setTimeout(() => subscriber.complete());
      });
      return () => {
        dialog.destroy();
        dialog.location.nativeElement.remove();
      };
    });
  }
}
