import { randomBytes, randomInt } from 'node:crypto';
import type { Settings } from '../settings';
import type { Outbox } from '../store/outbox';
import { OneTimeCodes } from './one-time-codes';

const lifetime = 5 * 60;
/** Turned and crossed out, 1 looks like 7. */
const readable = '023456789';

/** Digits that a person reads from a picture or hears. Each captcha is good for one try. */
export class Captchas {
  private readonly codes = new OneTimeCodes<{ audioKey: string }>(1);

  constructor(
    private readonly settings: Settings,
    private readonly outbox: Outbox,
  ) {}

  make(): { key: string; audioKey: string; digits: string } {
    const key = randomBytes(16).toString('base64url');
    const audioKey = randomBytes(16).toString('base64url');
    const digits = Array.from({ length: 5 }, () => readable[randomInt(readable.length)]).join('');
    this.codes.put(key, digits, lifetime, { audioKey });
    if (this.settings.forTests) this.outbox.send({ kind: 'captcha', to: key, text: digits });
    return { key, audioKey, digits };
  }

  /** The digits to be spoken; undefined when the captcha is gone or the other key is wrong. */
  digitsFor(key: string, audioKey: string): string | undefined {
    const captcha = this.codes.peek(key);
    return captcha?.data.audioKey === audioKey ? captcha.code : undefined;
  }

  /** Refuses wrong digits. The captcha is used up either way. */
  check({ captcha, captchaKey }: { captcha: string; captchaKey: string }): void {
    this.codes.use(captchaKey, captcha, 'Wrong-Captcha');
  }
}
