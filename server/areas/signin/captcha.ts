/*
 * Hands out a captcha as a picture with two keys, and reads the same digits aloud as a WAV file to
 * whoever sends both keys back.
 */
import { openRead } from '../../http/calls';
import { FileAnswer } from '../../http/file-answer';
import { notFound } from '../../http/refusal';

// Drawing is loaded when it is first needed: the server starts without it.
const media = () => import('../../signin/captcha-media');

openRead(
  'captcha',
  null,
  async ({ captchas }) => {
    const { key, audioKey, digits } = captchas.make();
    return { key, audioKey, image: (await media()).drawCaptcha(digits) };
  },
  { perMinute: 60 },
);

openRead(
  'captcha/read/:key/:audioKey',
  null,
  async ({ captchas, params, language }) => {
    const digits = captchas.digitsFor(params['key'], params['audioKey']);
    // Without digits for this pair of keys the call ends before any sound is made.
    if (!digits) throw notFound('Code-Expired');
    return new FileAnswer((await media()).speakCaptcha(digits, language), 'audio/wav');
  },
  { perMinute: 60 },
);
