import type { MadeText, NoLiteral } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { alert, close, success, warning } from '@kit/icons/start-drawings';
import { isPhone } from '@kit/phone';

const kinds = {
  error: { icon: alert, milliseconds: 6000 },
  warning: { icon: warning, milliseconds: 5000 },
  success: { icon: success, milliseconds: 3000 },
};
const longTime = 10_000; // The milliseconds from which a notice can be closed by the user.

interface Notify {
  (key: Message, milliseconds?: number): void;
  <T extends string>(text: NoLiteral<T>, milliseconds?: number): void;
}

/** Shows a message key or text at the top of the window, which goes by itself. Line breaks are kept. */
export const notifyError: Notify = (text: string, milliseconds?: number) => show('error', text, milliseconds);
export const notifyWarning: Notify = (text: string, milliseconds?: number) => show('warning', text, milliseconds);
export const notifySuccess: Notify = (text: string, milliseconds?: number) => show('success', text, milliseconds);
/** Shows a warning, and answers its notice for those who take it away when it has had its day. */
export const showWarning = (text: MadeText) => show('warning', text);
/** Shows a warning until somebody has read and closed it. Answers the notice, for those who have more to tell by then. */
export const notifyForLong = (text: MadeText) => show('warning', text, 60 * 60 * 1000);

/** Takes away the errors that are still shown, when what they speak of is tried again. */
export const clearErrors = () => document.querySelectorAll('.lg-notice.error').forEach((notice) => notice.remove());

/** Takes away a warning that has proved to be beside the point. */
export const clearWarning = (key: Message) => shownAs('warning', translator().translate(key))?.remove();

/** Takes away the warnings that stay until somebody has read them, when the work they speak of is left or done again. */
export const clearLongWarnings = () =>
  document.querySelectorAll('.lg-notice.warning:has(button)').forEach((notice) => notice.remove());

// The notice is made of plain elements instead of components: the first page carries this code, and "the server could
// not be reached" has to appear when nothing more can be loaded.
function show(kind: keyof typeof kinds, key: string, asked?: number): HTMLElement | undefined {
  const text = translator().translate(key);
  if (!text) return undefined;
  // A long text stays until it can have been read.
  const milliseconds = asked ?? Math.max(kinds[kind].milliseconds, text.length * 50);
  const box = list();
  // Two callers of one request report the same failure, which is shown once.
  shownAs(kind, text)?.remove();

  const notice = document.createElement('div');
  notice.className = `lg-notice ${kind}`;
  notice.role = kind === 'success' ? 'status' : 'alert';
  notice.innerHTML = kinds[kind].icon;
  const words = Object.assign(document.createElement('span'), { textContent: text });
  // A sentence that begins with a name in the other script still runs in the direction of its own language.
  const { dir } = document.documentElement;
  const ownLetter = dir === 'rtl' ? /\p{Script=Arabic}/u : /\p{Script=Latin}/u;
  if (ownLetter.test(text)) words.dir = dir || 'ltr';
  notice.append(words);
  if (milliseconds > longTime) notice.append(closeButton(notice));
  // On a phone the notice lies on the fields of the page, so a tap takes it away.
  notice.addEventListener('click', () => isPhone() && notice.remove());
  box.append(notice);

  let timer: unknown;
  const start = () => (timer = quietly(() => setTimeout(() => notice.remove(), milliseconds)));
  notice.addEventListener('pointerenter', () => clearTimeout(timer as number));
  notice.addEventListener('pointerleave', start);
  start();
  return notice;
}

const shownAs = (kind: keyof typeof kinds, text: string) =>
  Array.from(document.querySelectorAll('.lg-notice.' + kind)).find(
    (notice) => notice.querySelector('span')!.textContent === text,
  );

function list() {
  const found = document.querySelector('.lg-notices');
  if (found) return found;
  const box = document.createElement('div');
  box.className = 'lg-notices';
  document.body.append(box);
  return box;
}

function closeButton(notice: Element) {
  const button = document.createElement('button');
  button.type = 'button';
  button.ariaLabel = translator().translate('Close');
  button.innerHTML = close;
  button.addEventListener('click', () => notice.remove());
  return button;
}

/** Runs work outside the framework's zone: nobody who waits for the page to settle should wait for a notice to go. */
function quietly<T>(work: () => T): T {
  const zone = (globalThis as any).Zone;
  return zone ? zone.root.run(work) : work();
}
