import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { notifyForLong } from '@kit/layers/notify';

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
