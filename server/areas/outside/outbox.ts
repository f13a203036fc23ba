import { toWireDateTime } from '../../../common/wire-date';
import { openRead } from '../../http/calls';
import { html, pageAnswer } from '../../http/html';
import { isHere } from '../../http/own-address';
import { notFound } from '../../http/refusal';
import { translators } from '../../texts';

/** What would have left the house, the latest first. Every account's codes can be read here. */
openRead('outbox', null, (context) => {
  if (!isHere(context.settings, context.request)) throw notFound('Page-Not-Found');
  const messages = context.outbox.latest(100);
  return pageAnswer(
    context.language,
    translators[context.language].translate('Outbox'),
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
