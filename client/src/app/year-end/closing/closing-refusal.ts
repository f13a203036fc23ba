import { type MadeText, madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';

/**
 * The petty cashes stand before the cash desks, whose code is a part of theirs: each code is taken out once it was
 * found.
 */
const obstacles: MessageKey[] = [
  'Balance-Sheet-Is-Not-Balance',
  'Bank-Balance-Is-Credit',
  'Petty-Cash-Balance-Is-Credit',
  'Cash-Balance-Is-Credit',
  'Product-Quantity-Is-Negative',
  'Inventory-Differs-From-Stock',
];
const [retry, documents]: MessageKey[] = ['Execution-Limit-Retry-In', 'Closing-Documents-Exist'];

/** The server's reasons for not closing a year, as lines of plain text. */
export function closingRefusal(text: string): MadeText {
  const t = translator();
  const lines = [t.translate('Unable-To-Close-Financial-Year'), ''];
  for (const code of obstacles) {
    if (!text.includes(code)) continue;
    lines.push(t.translate(code));
    text = text.replace(code, '').trim();
  }
  if (text.includes(retry)) {
    const minutes = Math.ceil(Number(text.slice(retry.length + 1)) / 60);
    lines.push(t.translate(retry, t.convertDigits(`${minutes} ${t.translate('Minutes', minutes)}`)));
  } else if (text.includes(documents)) lines.push(t.translate(documents, text.replace(`${documents}-`, '')));
  else lines.push(...text.split(/\n+/).flatMap((line) => t.translate(line) || []));
  return madeText(lines.join('\n'));
}
