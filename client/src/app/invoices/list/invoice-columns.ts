/*
 * Builds the column definitions of the invoice grid from the kind of invoice, the user's business
 * and the financial year. Small helpers make the recurring sorts of column, and the list at the
 * end puts them in order and lays widths and other exceptions over what the helpers give. Many
 * cells name a template, which the component that shows the grid has to provide.
 */
import { amountColumn, choiceColumn, dateColumn, dueDateColumn, inCurrency } from '@app/treasury/columns';
import { InvoiceStatus, WarehouseReceiptStatus } from '@common/enums';
import { joinFilters } from '@common/filter';
import type { InvoiceKind } from '@common/invoice-kinds';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import type { Invoice } from '@core/models/invoice';
import { staysInSight } from '@kit/grid/column-options';
import type { Column } from '@kit/types';
import { settledTitle } from './invoice-tabs';

const plain = { allowHeaderFiltering: false };

/**
 * The field's name serves as the name of the cell template as well, so renaming a field here means
 * renaming its template too.
 */
const choice = (dataField: string, caption: Message, names: Record<number, string>): Column => ({
  ...choiceColumn(dataField, caption, names),
  cellTemplate: dataField,
});

/** The columns of a list of invoices. Those that a small screen has no room for are shown from the grid's menu. */
export function invoiceColumns(
  kind: InvoiceKind,
  { business, allowTaxDataCollection }: BusinessUser,
  year: FinancialYear,
): Column<Invoice>[] {
  const traded = kind.isTraded;
  const date = (field: string, caption: Message) => ({ ...dateColumn(field, caption, business, year), width: 104 });
  // The currency is taken from each row's invoice and not from the business, as the two may
  // differ.
  const amount = (field: string, caption: Message): Column<Invoice> => ({
    ...amountColumn<Invoice>(field, business, ({ currency }) => currency),
    caption,
    width: 124,
    cellTemplate: 'amount',
  });
  const flag = (dataField: string, caption: Message): Column => ({
    ...plain,
    dataField,
    caption,
    cellTemplate: dataField,
    dataType: 'boolean',
    width: 60,
  });
  // Gives an empty list for kinds that aren't traded, so these columns don't exist there at all,
  // whereas one with visible set to false is still defined and merely hidden.
  const ofTrade = (...columns: Column[]) => (traded ? columns : []);
  // The order within each object matters, since what follows a spread wins: the tax column takes
  // its 72 over the 60 of flag, and the due date gets its own template.
  return [
    { ...plain, dataField: 'number', caption: 'Number', width: 72, cellTemplate: 'number' },
    date('dateTime', 'Date'),
    ...ofTrade(
      {
        ...plain,
        dataField: 'contact.displayName',
        caption: kind.contactTitle,
        minWidth: 180,
        cellTemplate: 'contact',
      },
      { ...plain, dataField: 'contactTitle', caption: 'Title', width: 160, visible: false },
    ),
    { ...plain, dataField: 'reference', caption: 'Reference', width: 100, visible: !kind.withCustomer },
    { ...plain, dataField: 'note', caption: 'Note', minWidth: 160, visible: !traded },
    { ...plain, dataField: 'project.title', caption: 'Project', width: 90 },
    {
      ...plain,
      dataField: 'salesman.name',
      caption: 'Salesman',
      width: 120,
      visible: false,
      available: kind.withCustomer,
    },
    ...ofTrade(
      { ...dueDateColumn('dueDate', 'Due-Date', business, year), width: 122, cellTemplate: 'dueDate' },
      {
        ...choice('status', 'Status', { [InvoiceStatus.Draft]: 'Draft', [InvoiceStatus.Approved]: 'Approved' }),
        width: 140,
      },
      flag('sent', 'Send'),
    ),
    {
      ...choice('warehouseReceiptStatus', 'Warehouse-Receipt-Status', {
        [WarehouseReceiptStatus.NoReceipt]: 'No-Receipt',
        [WarehouseReceiptStatus.Incomplete]: 'Incomplete',
        [WarehouseReceiptStatus.Complete]: 'Complete',
      }),
      // Asking for NoReceipt also demands trackedLines above 0, so an invoice with that status and
      // 0 tracked lines isn't found. Any other value or operation returns undefined and gets no
      // such condition.
      calculateFilterExpression: (value, operation) =>
        value === WarehouseReceiptStatus.NoReceipt && operation === '='
          ? joinFilters(['warehouseReceiptStatus', '=', value], ['trackedLines', '>', 0])
          : undefined,
      width: 124,
      available: year.useInventorySystem,
    },
    { ...amount('totalAmount', inCurrency('Total-Amount', business.currency)), ...staysInSight },
    ...ofTrade(
      { ...amount('paidAmount', settledTitle(kind)), visible: false },
      { ...amount('toPay', 'Rest'), ...staysInSight },
    ),
    {
      ...plain,
      dataField: 'document.number',
      caption: 'Document-Title',
      dataType: 'number',
      format: '#0',
      width: 76,
      cellTemplate: 'document',
    },
    { ...flag('inTaxCollect', 'Tax-Office-Short'), width: 72, available: kind.withCustomer && allowTaxDataCollection },
  ];
}
