/*
 * Shows a page with two buttons for a pretended payment and takes the answer. Both buttons post
 * under the payment's own key, and either one finishes the payment and sends the browser to the
 * address that `finish` returns.
 */
import { openAction, openRead } from '../../http/calls';
import { html, pageAnswer } from '../../http/html';
import { translators } from '../../texts';

// The pages of the pretended payment gateway.

openRead('payment/:key', null, ({ payments, params, language, reply }) => {
  // Whoever steps back in the browser after paying comes here once more.
  const end = payments.endOf(params['key']);
  if (end) return reply.redirect(end, 303);
  const order = payments.waiting(params['key']);
  const translator = translators[language];
  const text = (key: MessageKey) => translator.translate(key);
  // A key that has neither an ending nor a waiting order gets a notice without buttons.
  if (!order)
    return pageAnswer(language, text('Test-Payment'), html`<main><p>${text('Test-Payment-Is-Over')}</p></main>`);
  const { amount, description } = order;
  return pageAnswer(
    language,
    text('Test-Payment'),
    html`<main>
      <p>${description}</p>
      <p><strong>${translator.formatCurrency(amount, { currency: 'IRT' })}</strong> ${text('Toman')}</p>
      <form method="post" action="${params['key']}/paid?language=${language}">
        <button class="main">${text('Pay-Now')}</button>
      </form>
      <form method="post" action="${params['key']}/canceled?language=${language}">
        <button>${text('Cancel')}</button>
      </form>
    </main>`,
  );
});

for (const [ending, paid] of [
  ['paid', true],
  ['canceled', false],
] as const) {
  // Status 303 makes the browser fetch the address with GET, although the form was posted.
  openAction(`payment/:key/${ending}`, null, null, (context) => {
    const address = context.payments.finish(context, context.params['key'], paid);
    // The answer leaves once the payment is stored.
    context.reply.code(303).header('location', address);
  });
}
