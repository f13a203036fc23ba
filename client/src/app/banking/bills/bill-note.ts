import type { BillHistoryItem } from '@common/calls/banking';
import { toLatinDigits } from '@common/localization/digits';
import { translator } from '@common/localization/translator';
import { billTitles, type BillType } from '@common/open-banking';
import type { BillInquiryResult } from '@core/models/open-banking';

/** The note of a bill's payment: its kind, the name that it was given or else its number, and its period. */
export function billNote(type: BillType, number: string, history: BillHistoryItem[], { from, to }: BillInquiryResult) {
  const t = translator();
  const title = history.find(({ param1 }) => param1 === number)?.title ?? '';
  const withNumber = !title || ((type === 'phone' || type === 'mobile') && !title.includes(number));
  const name = withNumber ? `${title} ${number}`.trim() : title;
  const till = to ? t.formatDate(to) : '';
  const period = from ? ` - (${t.translate('From')} ${t.formatDate(from)} - ${t.translate('Till')} ${till})` : '';
  return toLatinDigits(`${t.translate('Bill-Pay-Note', t.translate(billTitles[type].title))} - ${name}${period}`);
}
