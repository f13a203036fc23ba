import type { FinancialYear } from '@core/models/financial-year';
import { PageUrl } from '@core/page-url';

type Linked = { id: number } | null | undefined;

const cardOf = (page: string) => (year: FinancialYear | null, record: Linked) =>
  year && record ? `${PageUrl.getAppUrl(year, page)}/${record.id}` : null;

/**
 * The beginnings of the cards' addresses; there are none without a record, and none for outsiders, who are in no year.
 */
export const contactCardOf = cardOf(PageUrl.RptContactCard);
export const productCardOf = cardOf(PageUrl.RptProductCard);
