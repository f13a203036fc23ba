/*
 * Binds the labels, print permission and server calls of a transfer to one business and year.
 */
import { inject } from '@angular/core';
import { Permission } from '@common/permission';
import { MoneyTransferService } from '@core/api/money-transfer.service';
import { PrintService } from '@core/api/print.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { MoneyTransfer } from '@core/models/money-transfer';

/** What the editor and the view of a transfer say alike. Called where they are made. */
export function transferConfig(business: Business, year: FinancialYear) {
  // Both services are injected here, so the function must run in an injection context; a call from
  // a later event handler would throw.
  const transferService = inject(MoneyTransferService);
  const printService = inject(PrintService);
  return {
    title: 'Transfer' as const,
    historyType: 'MoneyTransfer' as const,
    archiveType: 'MoneyTransfer',
    notePrefix: 'money-transfer-',
    printPermission: Permission.Transfer_Print,
    // Another year may be passed to load a transfer from there; printing keeps to the year given
    // above.
    load: (id: number, from = year) => transferService.get(business, from, id),
    print: ({ id, number, description }: MoneyTransfer) => ({
      request: printService.transfer(business, year, { idList: [id] }),
      name: `${number} - ${description}.pdf`,
    }),
  };
}
