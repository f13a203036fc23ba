import { translator } from '@common/localization/translator';

/** The code of the petty cashes holds that of the cash desks, so it is taken out first. */
const obstacles = [
  'Balance-Sheet-Is-Not-Balance',
  'Bank-Balance-Is-Credit',
  'Petty-Cash-Balance-Is-Credit',
  'Cash-Balance-Is-Credit',
  'Product-Quantity-Is-Negative',
];
const [retry, documents] = ['Execution-Limit-Retry-In', 'Closing-Documents-Exist'];

/** The server's reasons for not closing a year, as lines of plain text. */
export function closingRefusal(text: string): string {
  const say = (key: string, ...values: string[]) => translator().translate(key, ...values);
  const lines = [say('Unable-To-Close-Financial-Year'), ''];
  for (const code of obstacles) {
    if (!text.includes(code)) continue;
    lines.push(say(code));
    text = text.replace(code, '').trim();
  }
  if (text.includes(retry)) {
    const minutes = Math.ceil(Number(text.slice(retry.length + 1)) / 60);
    lines.push(say(retry, `${say(String(minutes))} ${say('Minutes', String(minutes))}`));
  } else if (text.includes(documents)) lines.push(say(documents, text.replace(`${documents}-`, '')));
  else if (text) lines.push(say(text));
  return lines.join('\n');
}
