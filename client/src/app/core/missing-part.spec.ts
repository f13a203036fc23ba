/*
 * Runs `tellMissingPart` on a page whose module script is `main-old.js`, with `fetch` replaced by
 * a made-up answer, and matches the Persian notice. Only a fetched page that names another script
 * counts as a newer version; the same script, a rejected fetch and a page without a module script
 * all end in the connection error.
 */
import { registerTexts } from '@common/localization/texts';
import { start } from '@common/texts/start';
import { tellMissingPart } from './missing-part';

const page = (script: string) => `<html><body><script src="${script}" type="module"></script></body></html>`;

it.each([
  ['the server has a newer version', async () => new Response(page('main-new.js')), /نسخهٔ جدیدی آماده است/],
  ['the line breaks for a moment', async () => new Response(page('main-old.js')), /ارتباط با سرور/],
  ['the line is down', () => Promise.reject(new TypeError('Failed to fetch')), /ارتباط با سرور/],
  ['a hotel answers instead', async () => new Response('<h1>Sign in'), /ارتباط با سرور/],
])('says why a part of the program is missing: %s', async (_, answer, text) => {
  registerTexts(start);
  const script = Object.assign(document.createElement('script'), { type: 'module' });
  script.setAttribute('src', 'main-old.js');
  document.body.append(script);
  vi.stubGlobal('fetch', answer);
  await tellMissingPart();
  expect(document.querySelector('.lg-notice')?.textContent).toMatch(text);
  // The next case needs a bare page, since both the script and the notice are looked up as the
  // first match in the document.
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});
