import { notifyError, notifyWarning } from '@kit/layers/notify';
import { environment } from './environment';

/** The message for a page that is older than the server's version. */
export const newVersion = environment.phoneShell ? 'Update-To-New-Version-Mobile' : 'Update-To-New-Version-Web';

const day = 24 * 60 * 60 * 1000;

const firstScript = (page: Document) => page.querySelector('script[type=module]')?.getAttribute('src');

/**
 * Says why a part of the program could not be fetched: the line is broken, or an update has taken away the files that
 * this page names. What is on the screen stays, so that it can be saved first. Where the part comes by itself when the line
 * is back, `later` says so, until `clearLongWarnings`.
 */
export async function tellMissingPart(later?: MessageKey): Promise<void> {
  // A line on which no answer comes is as good as broken.
  const page = await fetch(document.baseURI, { cache: 'no-store', signal: AbortSignal.timeout(5000) })
    .then((answer) => answer.text())
    .catch(() => '');
  const script = firstScript(new DOMParser().parseFromString(page, 'text/html'));
  if (script && script !== firstScript(document)) notifyWarning(newVersion, 60_000);
  else if (later) notifyWarning(later, day);
  else notifyError('Connection-Error');
}

/** Whether an error says that a part of the program is missing. Browsers have different words for it. */
export const isMissingPart = (error: unknown) => /imported module|module script/.test(String(error));
