import { finalize, type Observable, tap } from 'rxjs';
import { isUnanswered } from './http-request';
import { type Message, send } from './http-send';
import { asksOfDone, asksOfStored, asksOfUnheard } from './meanwhile';

const key = 'unheard-saves';
/** The most that is kept in mind, in case the line is down for long. */
const most = 20;

/** The mark of a save, and where it makes a record: the user, the business and the kind. */
interface Save {
  mark: string;
  place: string;
  /** The time until which a page waits for its answer; 0 once that is lost. */
  awaited?: number;
  /** The mark of the work whose user was asked about it: nobody else needs to be. */
  told?: string;
}

/** The new records of which this browser has not heard whether they are stored. They outlive the page, as the records do. */
const read = (): Save[] => JSON.parse(localStorage.getItem(key) ?? '[]');
const write = (saves: Save[]) => localStorage.setItem(key, JSON.stringify(saves.slice(-most)));

/** Drops the saves of which the user knows by now what became of them. */
export const forgetSaves = (marks: string[]) => write(read().filter(({ mark }) => !marks.includes(mark)));

/** Whether the answer to a save has been lost. */
export const isLost = (mark: string) => read().some((one) => one.mark === mark && (one.awaited ?? 0) < Date.now());

/** Notes that nobody waits for the answer to a save any more. */
const giveUp = (mark: string) => write(read().map((one) => (one.mark === mark ? { ...one, awaited: 0 } : one)));

/**
 * Sends the save of a record. With a new one it names the earlier ones of its kind whose answers were lost: somebody may
 * have left their forms and be typing the same once more. The server asks, if they are stored. One that is on its way, in
 * another tab say, is not lost.
 */
export function sendSave(message: Message, place: string): Observable<string> {
  const { requestMark: mark, stateMark } = JSON.parse(message.body as string);
  if (!mark || stateMark !== '') return send(message, 'text');
  const isOther = (one: Save) =>
    one.place === place && one.mark !== mark && (one.awaited ?? 0) < Date.now() && (one.told ?? mark) === mark;
  const before = read().filter((one) => message.lostMarks || !isOther(one));
  const wasLost = before.some((one) => one.mark === mark);
  const others = before.filter(isOther).map((one) => one.mark);
  // It is written down before it leaves, for who waits in vain may close the page.
  const awaited = Date.now() + (message.patience ?? 0);
  write([...before.filter((one) => one.mark !== mark), { mark, place, awaited }]);
  const leave = () => giveUp(mark);
  addEventListener('pagehide', leave);
  const query = others.length ? `${message.url.includes('?') ? '&' : '?'}lostMarks=${others.join()}` : '';
  return send({ ...message, url: message.url + query }, 'text').pipe(
    tap({
      next: () => forgetSaves([mark, ...others]),
      error: (failure) => {
        if (isUnanswered(failure)) return;
        if (asksOfUnheard(failure))
          write(read().map((one) => (others.includes(one.mark) ? { ...one, told: mark } : one)));
        // What is refused is not stored, but an earlier try may be. Who is asked about either knows of it.
        if (!wasLost || asksOfDone(failure) || asksOfStored(failure)) forgetSaves([mark]);
      },
    }),
    finalize(() => {
      removeEventListener('pagehide', leave);
      leave();
    }),
  );
}
