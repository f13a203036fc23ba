import { notifyError, notifyWarning } from '@kit/layers/notify';
import { environment } from './environment';

/** The message for a page that is older than the server's version. */
export const newVersion = environment.phoneShell ? 'Update-To-New-Version-Mobile' : 'Update-To-New-Version-Web';

const firstScript = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src');

/**
 * Says why a part of the program could not be fetched: the line is broken, or an update has taken away the files that
 * this page names. What is on the screen stays, so that it can be saved first.
 */
export async function tellMissingPart(): Promise<void> {
  // A line on which no answer comes is as good as broken.
  const page = await fetch(document.baseURI, { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    .then((answer) => answer.text())
    .catch(() => '');
  const script = firstScript(new DOMParser().parseFromString(page, 'text/html'));
  if (script && script !== firstScript(document)) notifyWarning(newVersion, 60_000);
  else notifyError('Connection-Error');
}

/**
 * Whether an error says that a part of the program is missing. Browsers have different words for it; a part of a page
 * that comes later has a number.
 */
export const isMissingPart = (error: unknown) => /imported module|module script|NG0?750/.test(String(error));
