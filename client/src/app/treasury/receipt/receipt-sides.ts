import { inject, Injectable } from '@angular/core';
import { ReceiptKind } from '@common/enums';
import { ExportService } from '@core/api/export.service';
import { PaymentService } from '@core/api/payment.service';
import { type ReceiptApi, ReceiptService } from '@core/api/receipt.service';
import type { Business } from '@core/models/business';
import type { FinancialYear } from '@core/models/financial-year';
import type { Receipt } from '@core/models/receipt';

/** What the screens of receipts and payments take from the side that they show. */
@Injectable({ providedIn: 'root' })
export class ReceiptSides {
  private readonly receiptService = inject(ReceiptService);
  private readonly paymentService = inject(PaymentService);
  private readonly exportService = inject(ExportService);

  api(kind: ReceiptKind): ReceiptApi {
    return kind === ReceiptKind.Payment ? this.paymentService : this.receiptService;
  }

  /** What editor and view say alike. Files and notes of payments lie among those of receipts. */
  describe(kind: ReceiptKind, business: Business, year: FinancialYear) {
    return {
      historyType: ReceiptKind[kind] as 'Receipt' | 'Payment',
      archiveType: 'Receipt',
      notePrefix: 'receipt-',
      load: (id: number, from = year) => this.api(kind).get(business, from, id),
      excel: (receipt: Receipt) => ({
        request: this.exportService.receiptSingle(business, year, kind, receipt),
        name: `${receipt.number} - ${receipt.description}.xlsx`,
      }),
    };
  }
}
