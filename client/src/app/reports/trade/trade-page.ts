/*
 * Gives the reports over invoices what they share: the trade service, a status column, and the
 * file settings for reports whose print and export ask the same as their read.
 */
import { Directive, inject } from '@angular/core';
import type { TableId } from '@common/print/table-columns';
import { invoiceStates } from '@common/reports/invoice-lines';
import type { FurtherReport, ReportQuestion } from '@core/api/file-api';
import { TradeReportService } from '@core/api/trade-report.service';
import type { IconName } from '@kit/icons/icon.component';
import { type ReportColumn, type Tone, toned } from '../frame/report-columns';
import { type ReportConfig, ReportPage } from '../frame/report-page';

/**
 * The state of an invoice is the position in this list and in the icons below, so both must keep
 * the same order.
 */
const stateTones: Tone[] = ['orange', 'blue', 'green', 'purple'];
const stateIcons: IconName[] = ['draft', 'success', 'checks', 'reply'];

/** A report over invoices. */
@Directive()
export abstract class TradePage<Row> extends ReportPage<Row> {
  protected readonly trade = inject(TradeReportService);

  /** The files of a report whose print and export are sent the same as its read. */
  protected files<Name extends FurtherReport & TableId>(
    name: Name,
    asked: () => ReportQuestion<Name>,
  ): Partial<ReportConfig<Row, Row[]>> {
    // Makes the file name from the report's name: `invoiceItems` becomes `invoice-items`.
    return {
      file: name.replace(/[A-Z]/g, (letter) => `-${letter.toLowerCase()}`),
      tableId: name,
      // `asked` is called at the click, so the print follows the choices made by then.
      print: (setting, grid) => this.printService.report(...this.books, name, asked(), grid, setting),
      excel: (grid) => this.exportService.report(...this.books, name, asked(), grid),
    };
  }

  /**
   * The type of `this` lets only pages whose rows have a numeric state call this.
   */
  protected stateColumn(this: TradePage<Row & { state: number }>): ReportColumn<Row & { state: number }> {
    return this.column.named('state', 'Status', invoiceStates, {
      ...toned(({ state }) => stateTones[state]),
      icon: ({ state }) => stateIcons[state],
    });
  }
}
