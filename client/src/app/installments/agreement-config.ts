/*
 * Holds what the screens of an agreement share: the common description with its loader, the text
 * of a period, and a member's permissions turned into plain flags. The flags are what
 * `allowedCommands` combines with the state of an instalment.
 */
import { inject } from '@angular/core';
import { Permission } from '@common/permission';
import { InstallmentService } from '@core/api/installment.service';
import type { Business } from '@core/models/business';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { translator } from '@common/localization/translator';

/** The part of the description that an agreement's editor and its view have in common. */
export function agreementConfig(business: Business, year: FinancialYear) {
  // `inject` works only in an injection context, so call this from a field initializer or a
  // constructor, as the editor does.
  const service = inject(InstallmentService);
  return {
    title: 'Installment-Agreement' as const,
    historyType: 'InstallmentAgreement' as const,
    archiveType: 'InstallmentAgreement',
    notePrefix: 'installment-agreement-',
    viewPermission: Permission.Installment_View,
    savePermission: Permission.Installment_Save,
    load: (id: number) => service.get(business, year, id),
  };
}

export const periodText = (days: number) =>
  translator().convertDigits(`${days} ${translator().translate('Days', days)}`);

/** The rights of a member in an agreement's view. A screen that only shows it allows no actions. */
export function agreementRights(member: BusinessUser, allowAction: boolean) {
  // Both permissions are needed: a member who may save, view and delete receipts but lacks
  // Receipt_Contact gets none of the three flags. Saving and viewing don't depend on
  // `allowAction`.
  const withReceipts = (right: Permission) => member.hasPermission([Permission.Receipt_Contact, right]);
  return {
    allowEdit: allowAction && member.hasPermission(Permission.Installment_Save),
    allowCommands: allowAction && member.hasPermission(Permission.Installment_Commands),
    allowPrint: member.hasPermission(Permission.Installment_Print),
    allowSaveReceipt: withReceipts(Permission.Receipt_Save),
    allowViewReceipt: withReceipts(Permission.Receipt_View),
    allowDeleteReceipt: allowAction && withReceipts(Permission.Receipt_Delete),
  };
}
export type AgreementRights = ReturnType<typeof agreementRights>;
