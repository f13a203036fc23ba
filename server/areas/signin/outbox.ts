import { toWireDateTime } from '../../../common/wire-date';
import { openRead, type OpenContext } from '../../http/calls';
import { html, pageAnswer } from '../../http/html';
import { notFound } from '../../http/refusal';
import { isLocal } from '../../settings';
import { translators } from '../../texts';

/**
 * Codes can be read here, so it is only for whoever sits at this machine: not for a site whose name was made to point
 * here, and not for visitors who come through another server.
 */
function isHere({ settings, request }: OpenContext): boolean {
  const forwarded = ['forwarded', 'x-forwarded-for', 'x-real-ip', 'via'].some((name) => name in request.headers);
  return isLocal(settings) && ['127.0.0.1', 'localhost', '[::1]'].includes(request.hostname) && !forwarded;
}

/** What would have left the house, the latest first. */
openRead('outbox', null, (context) => {
  if (!isHere(context)) throw notFound('Page-Not-Found');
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
