import { translator } from '@common/localization/translator';
import { notifyError } from '@kit/layers/notify';
import { throwError } from 'rxjs';
import { type ErrorHandler, HttpFailure, isUnanswered } from './http-request';
import type { HttpService } from './http.service';

/** Finds the line in "Transaction-2-Invalid-Account", which says that the third line has no valid account. */
const lineFault = /\b(Transaction|InvoiceItem|StockTakingItem)-(\d+)(-[\w-]+)/g;
/** Finds the lines in "Not-Enough-Quantity-Invoice-Items-0-3", which names the first and the fourth; a hint may follow. */
const shortLines = /^(Not-Enough-Quantity-(?:Invoice|Warehouse)-Items)((?:-\d+)+)(\n.*)?$/s;

/** Tells the row on the screen of a line that was sent, or its name: empty rows are not sent. */
type RowOf = (line: number) => number | string;

/**
 * Translates the refusals of records with lines. They name a line by its position, counted from 0; people count from 1.
 */
export class ServerMessageTranslator {
  /** The text that the user reads. One that names no line comes back unchanged. */
  static translate(text: string, rowOf: RowOf = (line) => line + 1): string {
    const texts = translator();
    const [, key, places, hint = ''] = shortLines.exec(text) ?? [];
    if (key) {
      const rows = places.slice(1).split('-');
      return `${texts.translate(key)}\n${texts.convertDigits(rows.map((row) => rowOf(Number(row))).join(' - '))}${hint}`;
    }
    return text.replace(lineFault, (code, line, row, fault) => {
      const message = `${line}-${fault}`;
      if (message in texts.map) return texts.translate(message, rowOf(Number(row)));
      // What a line names may be gone, as what a record names.
      const general = fault.slice(1);
      return general in texts.map ? texts.translate('Line-Fault', rowOf(Number(row)), texts.translate(general)) : code;
    });
  }
}

/**
 * The error handler of a save: the refusal stays on the screen long enough to mend the rows that it names. Where only a
 * part of the work failed, `saved` says first what was done.
 */
export function explainRefusal(http: HttpService, rowOf?: RowOf, saved: Message = ''): ErrorHandler {
  return (failure) => {
    const refused = failure instanceof HttpFailure && [400, 404].includes(failure.status) && failure.error;
    if (!refused) {
      notifyError(saved, 10_000);
      // One notice is enough for one lost answer.
      return saved && isUnanswered(failure) ? throwError(() => failure) : http.defaultErrorHandler(failure);
    }
    const text = translator().translate(ServerMessageTranslator.translate(failure.error, rowOf));
    notifyError(saved ? `${translator().translate(saved)}\n${text}` : text, 60_000);
    return throwError(() => failure);
  };
}
