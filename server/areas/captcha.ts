/*
 * Hands out a picture of some digits with two keys, and reads the same digits aloud to whoever
 * sends both keys back. Neither call needs a right.
 */
import { openRead } from '../http/calls';
import { FileAnswer } from '../http/file-answer';
import { notFound } from '../http/refusal';
import { drawCaptcha, speakCaptcha } from '../signin/captcha-media';

openRead(
  'captcha',
  null,
  ({ captchas }) => {
    const { key, audioKey, digits } = captchas.make();
    return { key, audioKey, image: drawCaptcha(digits) };
  },
  { perMinute: 60 },
);

openRead(
  'captcha/read/:key/:audioKey',
  null,
  ({ captchas, params, language }) => {
    const digits = captchas.digitsFor(params['key'], params['audioKey']);
    // Keys that lead to no digits are answered as an expired code.
    if (!digits) throw notFound('Code-Expired');
    return new FileAnswer(speakCaptcha(digits, language), 'audio/wav');
  },
  { perMinute: 60 },
);
