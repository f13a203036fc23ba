import { randomBytes, randomInt } from 'node:crypto';
import { Refusal } from '../http/refusal';
import type { Outbox } from '../outside/outbox';
import type { Settings } from '../settings';

interface Captcha {
  digits: string;
  audioKey: string;
  expires: number;
}

const lifetime = 5 * 60 * 1000;
const mostAtOnce = 10_000;

/** Digits that a person reads from a picture or hears. Each captcha is good for one try. */
export class Captchas {
  private readonly waiting = new Map<string, Captcha>();

  constructor(
    private readonly settings: Settings,
    private readonly outbox: Outbox,
  ) {}

  make(): Captcha & { key: string } {
    const key = randomBytes(16).toString('base64url');
    const captcha = {
      digits: String(randomInt(100_000)).padStart(5, '0'),
      audioKey: randomBytes(16).toString('base64url'),
      expires: Date.now() + lifetime,
    };
    // They stand in the order of their making, so the first is the oldest.
    for (const [oldKey, { expires }] of this.waiting) {
      if (expires > Date.now() && this.waiting.size < mostAtOnce) break;
      this.waiting.delete(oldKey);
    }
    this.waiting.set(key, captcha);
    if (this.settings.forTests) this.outbox.send({ kind: 'captcha', to: key, text: captcha.digits });
    return { key, ...captcha };
  }

  /** The digits to be spoken; undefined when the captcha is gone or the other key is wrong. */
  digitsFor(key: string, audioKey: string): string | undefined {
    const captcha = this.waiting.get(key);
    return captcha?.audioKey === audioKey && captcha.expires > Date.now() ? captcha.digits : undefined;
  }

  /** Refuses wrong digits. The captcha is used up either way. */
  check(key: string, digits: string): void {
    const captcha = this.waiting.get(key);
    this.waiting.delete(key);
    if (!captcha || captcha.expires < Date.now() || captcha.digits !== digits) throw new Refusal('Wrong-Captcha');
  }
}
