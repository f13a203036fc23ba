import { NotificationPosition } from '@common/enums';
import { fill, type Json } from './model';

/** A notice of the service to the user. */
export class Notification {
  id = 0;
  /** The text as markup. */
  text = '';
  /** Whether the user may close the notice; then it isn't shown again on this device. */
  allowDismiss = false;
  position = NotificationPosition.Message;

  constructor(json?: Json) {
    fill(this, json);
  }
}

/** The things that the dashboard counts as due, and how many days ahead. */
export class AppNotificationsSetting {
  showSalesInvoices = true;
  showBillInvoices = true;
  showReceivedChecks = true;
  showPaidChecks = true;
  showProducts = true;
  salesInvoiceDays = 0;
  billInvoiceDays = 0;
  receivedCheckDays = 0;
  paidCheckDays = 0;
  installmentDays = 0;

  constructor(json?: Json) {
    fill(this, json);
  }
}

/** The numbers of things that are due. */
export class AppNotifications {
  salesInvoicesCount = 0;
  billInvoicesCount = 0;
  receivedChecksCount = 0;
  paidChecksCount = 0;
  productsCount = 0;
  preYearSalesInvoicesCount = 0;
  preYearBillInvoicesCount = 0;
  /** The numbers of the years from which those invoices are; a server that tells none means the last year. */
  preYearSalesInvoicesYears: number[] = [];
  preYearBillInvoicesYears: number[] = [];
  installmentsCount = 0;
  setting: AppNotificationsSetting | null = null;

  constructor(json?: Json) {
    fill(this, json, { links: { setting: AppNotificationsSetting } });
  }

  get shouldShow(): boolean {
    return [
      this.salesInvoicesCount,
      this.billInvoicesCount,
      this.receivedChecksCount,
      this.paidChecksCount,
      this.productsCount,
      this.preYearSalesInvoicesCount,
      this.preYearBillInvoicesCount,
      this.installmentsCount,
    ].some((count) => count > 0);
  }
}
