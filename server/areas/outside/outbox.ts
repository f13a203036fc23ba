import { toWireDateTime } from '../../../common/wire-date';
import { openRead } from '../../http/calls';
import { html, pageAnswer } from '../../http/html';
import { isHere } from '../../http/own-address';
import { notFound } from '../../http/refusal';
import { translators } from '../../texts';

/**
 * What would have left the house, the latest first. Every account's codes can be read here, so a server that others reach
 * shows them only to who can read its data folder: by `server/outbox.ts`.
 */
openRead('outbox', null, (context) => {
  const translator = translators[context.language];
  if (!isHere(context.settings, context.request)) throw notFound(translator.translate('Messages-Stay'));
  const messages = context.outbox.latest(100);
  return pageAnswer(
    context.language,
    translator.translate('Outbox'),
    html`${messages.map(
      ({ to, subject, text, sentAt }) =>
        html`<article>
          <small dir="ltr">${toWireDateTime(new Date(sentAt)).replace('T', ' ')} · ${to}</small>
          <strong>${subject ?? ''}</strong>
          <p>${text}</p>
        </article>`,
    )}`,
  );
});
