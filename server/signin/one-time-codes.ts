import { Refusal } from '../http/refusal';
import { clock } from '../store/clock';

interface Waiting<T> {
  code: string;
  data: T;
  tries: number;
  expires: number;
}

const mostAtOnce = 10_000;

/**
 * Short codes that somebody has to repeat. Each works once, for a while and for a few tries. They are kept in memory
 * only: a code so short can be worked out from its hash.
 */
export class OneTimeCodes<T = null> {
  private readonly waiting = new Map<string, Waiting<T>>();

  constructor(private readonly tries: number) {}

  put(key: string, code: string, seconds: number, data: T): void {
    // They stand in the order of their making, so the first are the oldest.
    for (const [oldKey, { expires }] of this.waiting) {
      if (expires > clock.time() && this.waiting.size < mostAtOnce) break;
      this.waiting.delete(oldKey);
    }
    this.waiting.delete(key);
    this.waiting.set(key, { code, data, tries: this.tries, expires: clock.time() + seconds * 1000 });
  }

  /** Whole seconds for which the key's code still works. */
  remaining(key: string): number {
    const expires = this.waiting.get(key)?.expires ?? 0;
    return Math.max(0, Math.ceil((expires - clock.time()) / 1000));
  }

  peek(key: string): { code: string; data: T } | undefined {
    return this.remaining(key) > 0 ? this.waiting.get(key) : undefined;
  }

  /** Answers what was kept with the code; refuses another code. */
  use(key: string, code: string, refusal: MessageKey = 'Wrong-Code'): T {
    const waiting = this.waiting.get(key);
    if (!waiting || this.remaining(key) === 0) throw new Refusal('Code-Expired');
    waiting.tries--;
    if (waiting.code === code || waiting.tries === 0) this.waiting.delete(key);
    if (waiting.code !== code) throw new Refusal(refusal);
    return waiting.data;
  }
}

const tries = 5;

/** Codes that are on their way to people, by what they are for. */
export class Codes {
  /** By the key that the first step of signing in answered. */
  readonly login = new OneTimeCodes<{ userId: number; passwordHash: string | null }>(tries);
  /** By address, whether an account has it or not: the answers must not tell. */
  readonly reset = new OneTimeCodes<{ userId: number | undefined; isUsed?: boolean }>(tries);
  /** By user: who repeats it can read the address's mail or messages. */
  readonly email = new OneTimeCodes<{ address: string }>(tries);
  readonly phone = new OneTimeCodes<{ address: string }>(tries);
  /** By user: allows to change a confirmed address. */
  readonly change = new OneTimeCodes(tries);
  /** By user: the proof that the change code was right; it serves for several saves. */
  readonly changeKeys = new OneTimeCodes<{ sessionId: number }>(tries);
}
