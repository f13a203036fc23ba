import { notifyWarning } from '@kit/layers/notify';

/** Of several pasted cells the first, for a field takes one; the user is told that the others are left out. */
export function firstPasted(text: string): string {
  const [first, ...others] = text.trim().split(/[\t\r\n]+/);
  if (others.length) notifyWarning('Pasted-First-Cell');
  return first;
}
