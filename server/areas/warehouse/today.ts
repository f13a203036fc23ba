import { toDay } from '../../../common/wire-date';
import type { YearInfo } from '../../store/book';

/** Today, or the year's nearest day; as a date of the wire. */
export function todayIn({ startDate, endDate }: YearInfo): string {
  return `${[startDate, toDay(new Date()), endDate].sort()[1]}T00:00:00`;
}
