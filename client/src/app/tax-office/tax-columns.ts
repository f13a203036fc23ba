/*
 * Builds the columns of the tax grid, partly from the record's invoice and partly from its own tax
 * fields. Two local helpers supply the defaults for text and for coded values, and each column
 * overrides what differs. Cell templates are referred to by name, so the grid's view has to define
 * them under the same names.
 */
import { amountColumn, choiceColumn, dateColumn, filterByAny, inCurrency } from '@app/treasury/columns';
import { translator } from '@common/localization/translator';
import {
  buyerName,
  settlementMethodTexts,
  taxPatternTexts,
  taxStatusTexts,
  taxSubjectTexts,
  taxTypeTexts,
} from '@common/tax-invoice';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { TaxInvoice } from '@core/models/tax-invoice';
import type { Column } from '@kit/types';

export function taxColumns(business: Business, year: FinancialYear): Column<TaxInvoice>[] {
  // The extra settings are spread last and therefore win over the defaults; the serial column
  // becomes numeric this way.
  const text = (dataField: string, caption: Message, width: number, more: Column<TaxInvoice> = {}) => ({
    dataField,
    caption,
    width,
    allowHeaderFiltering: false,
    ...more,
  });
  // The width of 140 replaces any from choiceColumn, and callers can replace it again by
  // spreading: the settlement method ends at 120 and the status at 124.
  const choice = (field: string, caption: Message, texts: Record<number, string>, cellTemplate?: string) => ({
    ...choiceColumn(field, caption, texts),
    width: 140,
    allowHeaderFiltering: true,
    cellTemplate,
  });
  return [
    text('invoice.number', 'Invoice', 88, { cellTemplate: 'invoice' }),
    { ...dateColumn('invoice.dateTime', 'Date', business, year), width: 104 },
    {
      ...amountColumn<TaxInvoice>('invoice.totalAmount', business, ({ invoice }) => invoice!.currency),
      caption: inCurrency('Total-Amount', business.currency),
      place: 'figure',
    },
    text('invoice.contactTitle', 'Contact', 220, {
      cellTemplate: 'contact',
      whole: true,
      // The shown name comes from buyerName, which is no field of the record, so the filter looks
      // in the two stored names instead.
      calculateDisplayValue: ({ invoice }) => buyerName(invoice!),
      calculateFilterExpression: filterByAny(['invoice.contactTitle', 'invoice.contact.displayName']),
    }),
    { ...choice('type', 'Tax-Invoice-Type', taxTypeTexts, 'additional'), place: 'more' },
    { ...choice('pattern', 'Tax-Invoice-Pattern', taxPatternTexts, 'additional'), place: 'more' },
    choice('subject', 'Tax-Invoice-Subject', taxSubjectTexts),
    text('serial', 'Serial', 100, { dataType: 'number', format: '0' }),
    text('taxId', 'Tax-Invoice-Id', 210, { cellTemplate: 'code', whole: true }),
    { ...choice('settlementMethod', 'Settlement-Method', settlementMethodTexts), width: 120 },
    text('referenceInvoiceTaxId', 'Reference-Invoice-Tax-Id', 210, { cellTemplate: 'code', whole: true }),
    // The status column stays in sight.
    {
      ...choice('status', 'Status', taxStatusTexts, 'status'),
      width: 124,
      fixed: true,
      fixedPosition: 'end',
      place: 'second',
    },
    dateColumn('sendDateTime', 'Sent-Date', business, year),
    text('errors', 'Error', 100, {
      cellTemplate: 'errors',
      // Errors are stored one to a line, so a text with two line breaks is shown as 3 errors. An
      // empty or missing text is returned as it is, without a count.
      calculateDisplayValue: ({ errors }) => errors && translator().translate('Tax-Errors', errors.split('\n').length),
    }),
    text('invoice.contact.economicCode', 'Economic-Code', 140),
    text('invoice.contact.nationalCode', 'National-Code', 130),
  ];
}
