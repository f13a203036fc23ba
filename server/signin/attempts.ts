import { madeText } from '../../common/localization/message';
import { Refusal } from '../http/refusal';
import { clock } from '../store/clock';

const minutes = 15;

/** Holds back who guesses: so many attempts for each account, PIN and address, then a pause. */
export class Attempts {
  private readonly counts = new Map<string, { count: number; until: number }>();

  constructor(private readonly unlimited: boolean) {}

  /** Counts an attempt before it is made, so that many at once don't slip through. */
  count(who: string, most: number): void {
    if (this.unlimited) return;
    const now = clock.time();
    for (const [old, { until }] of this.counts) {
      if (until > now) break;
      this.counts.delete(old);
    }
    const entry = this.counts.get(who) ?? { count: 0, until: now + minutes * 60_000 };
    this.counts.set(who, entry);
    if (entry.count >= most) {
      throw new Refusal(madeText(`Execution-Limit-Retry-In ${Math.ceil((entry.until - now) / 1000)}`));
    }
    entry.count++;
  }

  /**
   * Counts an attempt on what belongs to somebody, who may come from elsewhere: one stranger alone can't use up all that
   * are allowed, and so shut the owner out.
   */
  countOn(target: string, ip: string, most: number, mostOfAll: number): void {
    this.count(`${target} from ${ip}`, most);
    this.count(target, mostOfAll);
  }

  /** An attempt that was no guess; of many people with one address, others may have failed. */
  takeBack(who: string): void {
    const entry = this.counts.get(who);
    if (entry) entry.count--;
  }

  /** The right person came: earlier slips don't count any more. */
  forget(who: string): void {
    this.counts.delete(who);
  }

  /** The same for what `countOn` has counted. */
  forgetOn(target: string, ip: string): void {
    [target, `${target} from ${ip}`].forEach((who) => this.forget(who));
  }
}
