import { yearName } from '@app/businesses/basis-choices';
import { calendars } from '@common/localization/calendar';
import type { Business } from '@core/models/business';
import { FinancialYear } from '@core/models/financial-year';

/**
 * The year that follows one: it begins on the next day, lasts a year of the business's calendar, and keeps its stock in
 * the same way.
 */
export function yearAfter(business: Business, { endDate: last, ...before }: FinancialYear): FinancialYear {
  const calendar = calendars[business.calendar];
  const { year, month, day } = calendar.read(last);
  const startDate = calendar.date(year, month, day + 1);
  const start = calendar.read(startDate);
  const endDate = calendar.date(start.year + 1, start.month, start.day - 1);
  const { inventoryMethod, useInventorySystem } = before;
  return new FinancialYear({ name: yearName(endDate), startDate, endDate, inventoryMethod, useInventorySystem });
}
