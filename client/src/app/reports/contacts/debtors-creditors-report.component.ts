/*
 * Lists the balances of contacts, either held on the device or paged by the server, depending on
 * how many there are. The first read asks for up to `mostHeld` rows of all views and for the total
 * count. If the total fits, `rows` narrows the held rows by the chosen view; if not, it hands the
 * grid a load function that uses the first answer as long as it can and then asks the server.
 * Print and Excel don't use the held rows: they send the period, the view and the grid's options.
 */
import { Component, inject } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CategoryType, TransactionType } from '@common/enums';
import type { LoadOptions, Page } from '@common/filter';
import { type ContactBalanceRow, isInBalanceView, netBalance } from '@common/reports/contact-balances';
import { CardReportService } from '@core/api/card-report.service';
import type { Grid } from '@core/api/file-api';
import { contactCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { staysInSight } from '@kit/grid/column-options';
import { toned } from '../frame/report-columns';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

/**
 * Names the side of the net balance of the given rows. Zero is tested first, so the type doesn't
 * matter then; a net of 200 of type debit gives `Debit-Short`.
 */
function sideOf(rows: ContactBalanceRow[]): string {
  const { balance, balanceType } = netBalance(rows);
  return !balance ? 'Zero-Short' : balanceType === TransactionType.Debit ? 'Debit-Short' : 'Credit-Short';
}

/** The most contacts that are filtered and added up on the device; of more the server sends pages. */
const mostHeld = 2000;

/** Shows who owes the business, and whom it owes. */
@Component({
  selector: 'app-debtors-creditors-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class DebtorsCreditorsReportComponent extends ReportPage<ContactBalanceRow, Page<ContactBalanceRow>> {
  private readonly cards = inject(CardReportService);
  private readonly type = new ReportChoice('View', ['All', 'Debtors', 'Creditors', 'Zero-Balance']);
  private readonly category = categoryColumn([CategoryType.Contact], 'contact.');

  protected describe(): ReportConfig<ContactBalanceRow, Page<ContactBalanceRow>> {
    const { column, type } = this;
    const secondary = { place: 'more' } as const;
    const [balance, side] = column.balance();
    // Green for debit and blue for credit. A zero balance gives false, and so no tone.
    const tone = toned<ContactBalanceRow>(
      (row) => !!row.balance && (row.balanceType === TransactionType.Debit ? 'green' : 'blue'),
    );
    // `view` is left at 0 by the first read, whatever is chosen, so that its answer can serve each
    // view. Only `page` passes the chosen one.
    const read = (loadOptions: LoadOptions, view = 0) =>
      this.cards.getDebtorsCreditors(...this.books, { ...this.range, view, loadOptions });
    // Gives a page of contacts. The first answer has what the first pages show, until something else is asked for.
    const page = async (first: Page<ContactBalanceRow>, options: LoadOptions) => {
      // Without a `take` the sum below is infinite, so such a request goes to the server and is
      // not cut to the rows at hand.
      const { skip = 0, take = Infinity, filter, sort } = options;
      // The page must lie wholly within the first answer: skip 1950 and take 50 end at 2000 and
      // are served from it, skip 2000 and take 50 are not. A view, filter or sort also needs the
      // server, since the held rows are only a part of all contacts.
      const isThere = skip + take <= mostHeld && !type.value && !filter && !sort?.length;
      // The spread keeps the total count of the first answer, so the grid still knows of the pages
      // beyond the slice.
      return isThere ? { ...first, data: first.data.slice(skip, skip + take) } : read(options, type.value).toPromise();
    };
    // The choice goes out as `type` here, where `read` calls it `view`.
    const asked = (gridOptions: Grid) => ({ ...this.range, type: type.value, gridOptions });
    return {
      title: 'Debtors-Creditors',
      filters: ['dates', type, 'project', 'documents'],
      balances: true,
      type,
      // The count must be asked for, as `rows` decides by it: 2000 contacts are held, 2001 are
      // paged.
      read: () => read({ take: mostHeld, requireTotalCount: true }),
      rows: (first) =>
        first.totalCount! > mostHeld
          ? { keyColumn: 'contact.id', loadFunction: (options) => page(first, options) }
          : first.data.filter((row) => isInBalanceView(row, type.value)),
      // The spreads come before the settings of a column, so what is written after them wins.
      columns: () => [
        column.link('contact.code', 'Code', {
          width: 84,
          href: (row) => contactCardOf(this.financialYear, row.contact),
        }),
        { ...this.category, ...secondary, width: 120 },
        column.text('contact.displayName', 'Name', { minWidth: 150 }),
        column.text('contact.phone', 'Phone', { ...secondary, width: 100 }),
        column.text('contact.mobile', 'Mobile', { ...secondary, width: 100 }),
        column.flag('contact.isVendor', 'Vendor', { ...secondary, width: 100 }),
        column.flag('contact.isCustomer', 'Customer', { ...secondary, width: 94 }),
        column.flag('contact.isShareHolder', 'Share-Holder', { ...secondary, width: 112 }),
        column.debit('debit', { ...secondary, total: true, width: 130 }),
        column.credit('credit', { ...secondary, total: true, width: 130 }),
        {
          ...balance,
          ...tone,
          ...staysInSight,
          place: 'figure',
          width: 130,
          // Balances are amounts with a side, so the total is the net of the rows and not their
          // plain sum. `sideOf` nets the same way, which keeps figure and side in agreement.
          total: (rows) => netBalance(rows).balance,
        },
        { ...side, ...staysInSight, allowSorting: false, total: sideOf },
      ],
      grid: { stateKey: 'grid-debtors-creditors', serverSide: true },
      file: 'debtors-creditors',
      tableId: 'debtorsCreditors',
      // `asked` turns the grid's options into `gridOptions`; only the print adds the table
      // setting.
      print: (tableSetting, grid) =>
        this.printService.debtorsCreditors(...this.books, { ...asked(grid), tableSetting }),
      excel: (grid) => this.exportService.debtorsCreditors(...this.books, asked(grid)),
    };
  }
}
