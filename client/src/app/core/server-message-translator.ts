import { translator } from '@common/localization/translator';

/** "Transaction-2-Invalid-Account": the third line has no valid account. */
const lineFault = /\b(Transaction|InvoiceItem|StockTakingItem)-(\d+)(-[\w-]+)/g;
/** "Not-Enough-Quantity-Invoice-Items-0-3": the first and the fourth line. */
const shortLines = /^(Not-Enough-Quantity-(?:Invoice|Warehouse)-Items)((?:-\d+)+)$/;

/** Refusals of records with lines name the line by its position, counted from 0; people count from 1. */
export class ServerMessageTranslator {
  /** What the user reads. A text that names no line comes back unchanged. */
  static translate(text: string): string {
    const texts = translator();
    const [, key, places] = shortLines.exec(text) ?? [];
    if (key) {
      const rows = places.slice(1).split('-');
      return `${texts.translate(key)}\n${texts.convertDigits(rows.map((row) => Number(row) + 1).join(' - '))}`;
    }
    return text.replace(lineFault, (code, line, row, fault) => {
      const message = `${line}-${fault}`;
      return message in texts.map ? texts.translate(message, Number(row) + 1) : code;
    });
  }
}
