import { amountInCell } from '@common/print/excel-file';

/**
 * The percent that is about to be pasted, of several cells the first: 9 for "9%"; null for anything else. The boxes of
 * amounts take the figure alone, so its sign has to be read before.
 */
export function pastedPercent({ clipboardData }: ClipboardEvent): number | null {
  const [text] = (clipboardData?.getData('text') ?? '').trim().split(/[\t\r\n]/);
  const share = amountInCell(text);
  const percent = typeof share === 'string' ? parseFloat(share) : NaN;
  return percent >= 0 ? percent : null;
}
