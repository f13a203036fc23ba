import { anyField } from '@common/filter';
import { translator } from '@common/localization/translator';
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

/** A column of codes, each shown by its message key. */
export function choiceColumn(dataField: string, caption: Message, names: Record<number, string>): Column {
  const dataSource = Object.entries(names).map(([id, name]) => ({ id: Number(id), name }));
  const lookup = { dataSource, valueExpr: 'id', displayExpr: 'name' };
  return { dataField, caption, lookup, width: 132, allowHeaderFiltering: false };
}

/** A column of amounts. Each row has its own currency, and a foreign one is named. */
export function amountColumn<R>(
  dataField: string,
  business: Business,
  currencyOf: (row: R) => string | null,
): Column<R> {
  return {
    dataField,
    caption: 'Amount',
    dataType: 'number',
    format: '#,###.##',
    width: 150,
    allowHeaderFiltering: false,
    customizeText: ({ value, data }) => {
      const currency = (data && currencyOf(data)) || business.currency;
      const text = translator().formatCurrency(value, { currency });
      return currency === business.currency ? text : `${currency} ${text}`;
    },
  };
}

/** The filter of a column that shows what stands in one of several fields. */
export function filterByAny(fields: string[]): FilterExpression {
  return (value, operation) => anyField(fields, operation || 'contains', value);
}
