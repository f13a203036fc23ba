import { translator } from '@common/localization/translator';

type Kind = 'error' | 'warning' | 'success';

function notify(kind: Kind, text: string, milliseconds = 5000): void {
  const notice = document.createElement('output');
  notice.className = `lg-notice lg-notice-${kind}`;
  notice.textContent = translator().translate(text);
  document.body.append(notice);
  setTimeout(() => notice.remove(), milliseconds);
}

/** Short notices that go by themselves; they take message keys and any other text alike. */
export const notifyError = (text: string, milliseconds?: number) => notify('error', text, milliseconds);
export const notifyWarning = (text: string, milliseconds?: number) => notify('warning', text, milliseconds);
export const notifySuccess = (text: string, milliseconds?: number) => notify('success', text, milliseconds);
