/*
 * Turns known answers of the server into notices that give the reason, and leaves other failures
 * to the default handler.
 */
import { type ErrorHandler, HttpFailure } from '@core/http-request';
import type { HttpService } from '@core/http.service';
import { notifyError } from '@kit/layers/notify';
import { throwError } from 'rxjs';

/**
 * The first entry whose text occurs anywhere in the answer wins, so a text that contains another
 * one has to stand before it.
 */
const refusals: [answer: string, notice: MessageKey, time: number][] = [
  ['Invoice-Has-Payment', 'Unable-To-Delete-Because-Invoice-Has-Payment', 6000],
  ['Invoice-Has-WarehouseReceipt', 'Unable-To-Delete-Because-Invoice-Has-WarehouseReceipt', 6000],
  ['Invoice-In-Tax-Collect', 'Unable-To-Delete-Because-Invoice-In-Tax-Collect', 6000],
  ['Invoice-In-Installment-Agreement', 'Unable-To-Delete-Invoice-In-Installment-Agreement', 6000],
  ['Invoice-Not-Found', 'Invoice-Not-Found', 6000],
  ['Invalid-Invoice-Status', 'Invoice-Is-Draft', 2000],
];

/** Tells why invoices were not deleted, or their status not changed. */
export function explainInvoiceRefusal(http: HttpService): ErrorHandler {
  return (failure) => {
    // Only answers with status 400 or 404 are searched; a 500 goes to the default handler even if
    // it contains a known text.
    const answer = failure instanceof HttpFailure && [400, 404].includes(failure.status) ? failure.error : '';
    const known = refusals.find(([text]) => answer.includes(text));
    if (!known) return http.defaultErrorHandler(failure);
    notifyError(known[1], known[2]);
    // The failure is passed on after the notice, so that the caller's stream still ends in an
    // error and not as a success.
    return throwError(() => failure);
  };
}
