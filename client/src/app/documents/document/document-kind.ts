import { inject } from '@angular/core';
import { Permission } from '@common/permission';
import { DocumentService } from '@core/api/document.service';
import { ExportService } from '@core/api/export.service';
import type { Business } from '@core/models/business';
import type { Document } from '@core/models/document';
import type { FinancialYear } from '@core/models/financial-year';

/**
 * The part of the description that the view and the editor of a journal document have in common. It is made while they
 * are built.
 */
export function documentKind(business: Business, year: FinancialYear) {
  const service = inject(DocumentService);
  const exportService = inject(ExportService);
  return {
    title: 'Document-Title' as const,
    historyType: 'Document' as const,
    archiveType: 'Document',
    notePrefix: 'document-',
    viewPermission: Permission.Document_View,
    savePermission: Permission.Document_Save,
    printPermission: Permission.Document_Print,
    load: (id: number, from = year) => service.get(business, from, id),
    save: (document: Document) => service.save(business, year, document.toIdObject()),
    excel: ({ id, number }: Document) => ({
      request: exportService.document(business, year, { id }),
      name: `${number}.xlsx`,
    }),
  };
}
