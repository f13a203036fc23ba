/*
 * Runs a table of server refusals through the translator with English texts and compares all that
 * the user would read. The rows cover single codes, several codes in one text, lists of short
 * lines with and without a hint, and texts that come back unchanged.
 */
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { general } from '@common/texts/general';
import { ServerMessageTranslator } from './server-message-translator';

// Positions count from 0, so 11 reads as row 12. A code without a text comes back whole.
it.each([
  ['Transaction-0-Bank-Required', 'Row 1: select a bank.'],
  ['InvoiceItem-11-Invalid-UnitPrice', 'Row 12: the unit price is not valid.'],
  ['Transaction-0-Bank-Required\nTransaction-2-Cash-Required', 'Row 1: select a bank.\nRow 3: select a cash desk.'],
  ['Not-Enough-Quantity-Invoice-Items-0-3', 'There is not enough stock for these lines on this date or later:\n1 - 4'],
  [
    'Not-Enough-Quantity-Invoice-Items-2\nReopen it.',
    'There is not enough stock for these lines on this date or later:\n3\nReopen it.',
  ],
  ['Transaction-4-Product-Not-Found', 'Row 5: This product was not found. It may have been deleted.'],
  ['Transaction-5-Unheard-Of', 'Transaction-5-Unheard-Of'],
  ['Only 12 left', 'Only 12 left'],
  ['', ''],
])('"%s" reads "%s"', (text, message) => {
  registerTexts(general);
  useTranslator(new Translator('en'));
  expect(ServerMessageTranslator.translate(text)).toBe(message);
  useTranslator(new Translator('fa'));
});
