import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { isUnanswered } from '@core/http-request';
import { notifyForLong } from '@kit/layers/notify';
import { retry, throwError, timer } from 'rxjs';

/** The milliseconds in which a scan without an answer is asked for again, and those between two tries. */
const patience = 8000;
const pause = 1000;

/** Asks again for what a scan names, while no answer comes. */
export function askAgain<T>() {
  const since = Date.now();
  const delay = (failure: unknown) =>
    isUnanswered(failure) && Date.now() - since < patience ? timer(pause) : throwError(() => failure);
  return retry<T>({ delay });
}

/** Tells which scans have had no answer, and how many of each, until they are scanned again or somebody closes that. */
export class LostScans {
  private readonly pieces = new Map<string, number>();
  private notice?: HTMLElement;

  add(code: string): void {
    if (!this.notice?.isConnected) this.pieces.clear();
    this.count(code, 1);
  }

  found(code: string): void {
    if (this.notice?.isConnected && this.pieces.has(code)) this.count(code, -1);
  }

  private count(code: string, change: number): void {
    const count = (this.pieces.get(code) ?? 0) + change;
    if (count) this.pieces.set(code, count);
    else this.pieces.delete(code);
    this.notice?.remove();
    if (!this.pieces.size) return;
    const lines = [...this.pieces].map(([lost, times]) => `\u2066${lost}${times > 1 ? ` × ${times}` : ''}\u2069`);
    this.notice = notifyForLong(madeText(translator().translate('Scans-Lost', lines.join('\n'))));
  }
}
