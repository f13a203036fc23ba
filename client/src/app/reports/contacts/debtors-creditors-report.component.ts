import { Component, inject } from '@angular/core';
import { categoryColumn } from '@app/masterdata/category/category-column';
import { CategoryType, TransactionType } from '@common/enums';
import { type ContactBalanceRow, isInBalanceView, netBalance } from '@common/reports/contact-balances';
import { CardReportService } from '@core/api/card-report.service';
import type { Grid } from '@core/api/file-api';
import { contactCardOf } from '../cards/card-links';
import { ReportChoice } from '../frame/report-choice';
import { toned } from '../frame/report-columns';
import { type ReportConfig, ReportPage } from '../frame/report-page';
import { ReportComponent } from '../frame/report.component';

function sideOf(rows: ContactBalanceRow[]): string {
  const { balance, balanceType } = netBalance(rows);
  return !balance ? 'Zero-Short' : balanceType === TransactionType.Debit ? 'Debit-Short' : 'Credit-Short';
}

/** Who owes the business, and whom it owes. */
@Component({
  selector: 'app-debtors-creditors-report',
  imports: [ReportComponent],
  template: `<app-report [page]="this" />`,
})
export class DebtorsCreditorsReportComponent extends ReportPage<ContactBalanceRow> {
  private readonly cards = inject(CardReportService);
  private readonly type = new ReportChoice('View', ['All', 'Debtors', 'Creditors', 'Zero-Balance']);
  private readonly category = categoryColumn([CategoryType.Contact], 'contact.');

  protected describe(): ReportConfig<ContactBalanceRow, ContactBalanceRow[]> {
    const { column, type } = this;
    const secondary = { place: 'more' } as const;
    const [balance, side] = column.balance();
    const tone = toned<ContactBalanceRow>(
      (row) => !!row.balance && (row.balanceType === TransactionType.Debit ? 'green' : 'blue'),
    );
    const asked = (gridOptions: Grid) => ({ ...this.range, type: type.value, gridOptions });
    return {
      title: 'Debtors-Creditors',
      filters: ['dates', type, 'project', 'documents'],
      type,
      read: () => this.cards.getDebtorsCreditors(...this.books, this.range),
      rows: (all) => all.filter((row) => isInBalanceView(row, type.value)),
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
        { ...balance, ...tone, place: 'figure', width: 130, total: (rows) => netBalance(rows).balance },
        { ...side, allowSorting: false, total: sideOf },
      ],
      grid: { stateKey: 'grid-debtors-creditors' },
      file: 'debtors-creditors',
      tableId: 'debtorsCreditors',
      print: (tableSetting, grid) =>
        this.printService.debtorsCreditors(...this.books, { ...asked(grid), tableSetting }),
      excel: (grid) => this.exportService.debtorsCreditors(...this.books, asked(grid)),
    };
  }
}
