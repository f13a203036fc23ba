import { currencyUnit } from '@common/localization/currency-name';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { CurrencyHelper } from '@core/currency-helper';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import { Utils } from '@core/utils';
import type { Column, FilterExpression } from '@kit/types';

/** The number of a record, drawn by the page's template of that name. */
export function numberColumn(dataField: string, caption: Message, cellTemplate: string): Column {
  return { dataField, caption, cellTemplate, dataType: 'number', format: '#0', width: 80, allowHeaderFiltering: false };
}

/** A day, filtered by the months of the year. */
export function dateColumn(dataField: string, caption: Message, business: Business, year: FinancialYear): Column {
  return {
    dataField,
    caption,
    dataType: 'date',
    width: 120,
    headerFilter: Utils.createDateHeaderFilter(business, year),
    calculateFilterExpression: Utils.calcDateHeaderFilter(dataField),
  };
}

/** A day on which something is due, filtered by the months in which that may be. */
export function dueDateColumn(dataField: string, caption: Message, business: Business, year: FinancialYear): Column {
  const headerFilter = Utils.createDueDateHeaderFilter(business, year);
  return { ...dateColumn(dataField, caption, business, year), headerFilter };
}

/** A column of codes, each shown by its message key. */
export function choiceColumn(dataField: string, caption: Message, names: Record<number, string>): Column {
  const dataSource = Object.entries(names).map(([id, name]) => ({ id: Number(id), name }));
  const lookup = { dataSource, valueExpr: 'id', displayExpr: 'name' };
  return { dataField, caption, lookup, width: 132, allowHeaderFiltering: false };
}

/** The head of a column of amounts, which names their currency once for all rows. */
export function inCurrency(caption: Message, currency: string): Message {
  return madeText(`${translator().translate(caption)} (${currencyUnit(translator(), currency)})`);
}

/** A column of amounts. A row in another currency than the head's names its own. */
export function amountColumn<R>(
  dataField: string,
  business: Business,
  currencyOf: (row: R) => string | null,
): Column<R> {
  return {
    dataField,
    caption: inCurrency('Amount', business.currency),
    dataType: 'number',
    format: '#,###.##',
    width: 150,
    allowHeaderFiltering: false,
    customizeText: ({ value, data }) => CurrencyHelper.named(business, value, data && currencyOf(data)),
  };
}

/**
 * The filter of a column that shows what stands in one of several fields, or in some of them together. The choices of its
 * header filter are values of the column's own field.
 */
export function filterByAny(fields: string[]): FilterExpression {
  return (value, operation, target) =>
    target === 'headerFilter' ? undefined : Utils.createMainSearchFilter(fields, value, operation);
}

/** All that a cell shows of a linked bank account. */
export const bankParts = (link: string): string[] =>
  ['name', 'code', 'branch', 'accountNumber'].map((part) => `${link}.${part}`);
