/*
 * Builds the plain object that describes an aggregated document: its titles, permissions, and the
 * functions to load, save and export it, all bound to one business and financial year. The editor
 * and the view each spread it into their own configuration.
 */
import { inject } from '@angular/core';
import { Permission } from '@common/permission';
import { DocumentAggregationService } from '@core/api/document-aggregation.service';
import { ExportService } from '@core/api/export.service';
import type { Business } from '@core/models/business';
import type { DocumentAggregation } from '@core/models/document-aggregation';
import type { FinancialYear } from '@core/models/financial-year';

/**
 * The part of the description that the view and the editor of an aggregated document have in common. It is made while
 * they are built.
 */
export function aggregationKind(business: Business, year: FinancialYear) {
  // Calls to inject work only in an injection context, so this function has to run while a
  // component is constructed, for instance from a field initializer.
  const service = inject(DocumentAggregationService);
  const exportService = inject(ExportService);
  return {
    title: 'Document-Aggregation-Title' as const,
    historyType: 'DocumentAggregation' as const,
    archiveType: 'DocumentAggregation',
    notePrefix: 'document-aggregation-',
    viewPermission: Permission.Document_Aggregation_View,
    savePermission: Permission.Document_Aggregation_Save,
    printPermission: Permission.Document_Aggregation_Print,
    load: (id: number) => service.get(business, year, id),
    save: (document: DocumentAggregation) => service.save(business, year, document.toIdObject()),
    // The id picks what is exported and the number names the file: number 12 gives 12.xlsx.
    excel: ({ id, number }: DocumentAggregation) => ({
      request: exportService.documentAggregation(business, year, { id }),
      name: `${number}.xlsx`,
    }),
  };
}
