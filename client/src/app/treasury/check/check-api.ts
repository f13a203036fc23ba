import type { LoadOptions, Page } from '@common/filter';
import { toList, toPage, toSaved } from '@core/api/answers';
import { BusinessService } from '@core/api/business.service';
import { YearApi } from '@core/api/entity-api';
import type { HttpRequest } from '@core/http-request';
import { ActionLog } from '@core/models/action-log';
import type { Business } from '@core/models/business';
import { Check } from '@core/models/check';
import { Document } from '@core/models/document';
import type { FinancialYear } from '@core/models/financial-year';
import type { Json } from '@core/models/model';
import { Receipt } from '@core/models/receipt';
import { map } from 'rxjs';

/** A receipt or payment that carries a cheque. */
export interface ReceiptLink {
  receipt: Receipt;
  isPayment: boolean;
  /** The number of the financial year in which it lies, if the server tells it. */
  year?: number;
}

/** What received and paid cheques answer alike. They are made by saving a receipt or a payment. */
export abstract class CheckApi extends YearApi<Check> {
  protected readonly model = Check;

  list(business: Business, year: FinancialYear, options: LoadOptions): Promise<Page<Check>> {
    return this.page(business, year, 'list', options, Check);
  }

  listObservable(business: Business, year: FinancialYear, options: LoadOptions): HttpRequest<Page<Check>> {
    return this.send(business, year, 'list', options).pipe(toPage(Check));
  }

  /** All cheques of the year. */
  list2(business: Business, year: FinancialYear): HttpRequest<Check[]> {
    return this.read(business, year, 'list2').pipe(toList(Check));
  }

  history(business: Business, year: FinancialYear, id: number): HttpRequest<ActionLog[]> {
    return this.read(business, year, `history/${id}`).pipe(toList(ActionLog));
  }

  /** Takes back all that was done with the cheque. */
  deleteDocuments(business: Business, year: FinancialYear, id: number): HttpRequest<Check> {
    return this.erase(business, year, `deleteDocuments/${id}`).pipe(toSaved(Check));
  }

  delete(business: Business, year: FinancialYear, id: number): HttpRequest<unknown> {
    return this.erase(business, year, `delete/${id}`);
  }

  getDocuments(business: Business, year: FinancialYear, id: number): HttpRequest<Document[]> {
    return this.read(business, year, `getDocuments/${id}`).pipe(toList(Document));
  }

  getReceipts(business: Business, year: FinancialYear, id: number): HttpRequest<ReceiptLink[]> {
    return this.read(business, year, `getReceipts/${id}`).pipe(
      map((links: Json[]) =>
        links.map(({ receipt, isPayment }) => ({ receipt: new Receipt(receipt), isPayment, year: receipt.year })),
      ),
    );
  }

  /** Whether a cheque of this side has the number already. */
  duplicateNumber(business: Business, year: FinancialYear, number: string): HttpRequest<boolean> {
    return this.send(business, year, 'duplicateNumber', { number });
  }

  /** One step in a cheque's life; the answer is the cheque after it. */
  protected step(business: Business, year: FinancialYear, path: string, body: object): HttpRequest<Check> {
    return this.send(business, year, path, body).pipe(toSaved(Check));
  }

  private erase(business: Business, year: FinancialYear, path: string): HttpRequest<any> {
    return this.http.delete(this.area + path, BusinessService.getHeader(business, year));
  }
}
