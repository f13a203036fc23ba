import { type Observable, tap } from 'rxjs';
import { isUnanswered } from './http-request';
import { type Message, send } from './http-send';
import { isSavedBefore } from './meanwhile';

const key = 'unheard-saves';
/** The most that is kept in mind, in case the line is down for long. */
const most = 20;

/** The mark of a save, and what kind of record it makes. */
interface Save {
  mark: string;
  area: string;
}

/** The new records of which this browser has not heard whether they are stored. They outlive the page, as the records do. */
const read = (): Save[] => JSON.parse(localStorage.getItem(key) ?? '[]');
const write = (saves: Save[]) => localStorage.setItem(key, JSON.stringify(saves.slice(-most)));

/**
 * Sends the save of a record. With a new one it names the earlier ones of its kind whose answers were lost: somebody may
 * have left their forms and be typing the same once more. The server asks, if they are stored.
 */
export function sendSave(message: Message, area: string): Observable<string> {
  const { requestMark: mark, stateMark } = JSON.parse(message.body as string);
  if (!mark || stateMark !== '') return send(message, 'text');
  const before = read();
  const wasLost = before.some((one) => one.mark === mark);
  const others = before.filter((one) => one.area === area && one.mark !== mark).map((one) => one.mark);
  // It is written down before it leaves, for who waits in vain may close the page.
  if (!wasLost) write([...before, { mark, area }]);
  const forget = (marks: string[]) => write(read().filter((one) => !marks.includes(one.mark)));
  const query = others.length ? `${message.url.includes('?') ? '&' : '?'}lostMarks=${others.join()}` : '';
  return send({ ...message, url: message.url + query }, 'text').pipe(
    tap({
      next: () => forget([mark, ...others]),
      error: (failure) => {
        if (isUnanswered(failure)) return;
        // What is refused is not stored, but an earlier try may be. Who has been asked knows of the others.
        forget([...(wasLost ? [] : [mark]), ...(isSavedBefore(failure) ? others : [])]);
      },
    }),
  );
}
