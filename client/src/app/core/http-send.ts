import { Observable } from 'rxjs';
import { HttpFailure } from './http-request';
import { watchWork } from './typed-work';

export interface Message {
  method: 'GET' | 'POST' | 'DELETE';
  url: string;
  headers: Record<string, string>;
  body?: string | FormData | null;
  /** Whether the message may change something: without an answer nobody knows whether it has. */
  changes?: boolean;
  /** The milliseconds without a sign of the other side after which the line counts as broken. */
  patience?: number;
  /** Is told how much of the body has left, from 0 to 1. */
  progress?: (part: number) => void;
  /** Is told of which entry of the server's log the answer takes account as the last. */
  dated?: (entry: number) => void;
  /**
   * Whether the user wants to be asked, where the books speak against what the message asks for. Once he or she has
   * agreed to some questions, these.
   */
  asksFirst?: boolean | string[];
  /** Whether it names the earlier ones whose answers were lost. Who has said that this one is wanted as well knows of them. */
  lostMarks?: boolean;
  /** That entry for what the page knows of the records that the message names. */
  lastEntry?: string;
}

/**
 * The failure for an answer that isn't the server's. It comes from something in between, such as a proxy or a hotel's
 * sign-in page, and counts as a broken connection.
 */
export const unreadable = ({ changes }: Pick<Message, 'changes'> = {}) =>
  new HttpFailure(0, changes ? ('Save-Unanswered' satisfies MessageKey) : '');
/** The server sends neither pages nor tags where a call is answered; an attached page comes as a plain text. */
const isPage = (answer: string | Blob) =>
  typeof answer === 'string' ? answer.trimStart().startsWith('<') : answer.type.startsWith('text/html');
const isForeign = (status: number, text: string) => !status || status >= 502 || isPage(text);

/** Whether a browser still reads the files of a form: it refuses those that have changed since they were picked. */
const hasFiles = (form: FormData) =>
  // One that is gone counts as empty, and only the whole of it is refused.
  Promise.all(
    [...form.values()].map((value) => value instanceof File && (value.size ? value.slice(0, 1) : value).arrayBuffer()),
  ).then(
    () => true,
    () => false,
  );

let sending = 0;
/** Whether a call waits for its answer. */
export const isSending = () => sending > 0;

/** Puts a message on the wire; who stops listening before the answer stops the message too. */
export function send(message: Message, answerType: 'text'): Observable<string>;
export function send(message: Message, answerType: 'blob'): Observable<Blob>;
export function send(message: Message, answerType: 'text' | 'blob'): Observable<string | Blob> {
  return new Observable((subscriber) => {
    const request = new XMLHttpRequest();
    request.open(message.method, message.url);
    request.withCredentials = true;
    request.responseType = answerType;
    const { patience = 0, progress } = message;
    request.timeout = patience;
    for (const name in message.headers) request.setRequestHeader(name, message.headers[name]);
    if (typeof message.body === 'string') request.setRequestHeader('Content-Type', 'application/json');
    const fail = (text: string) => {
      // A proxy may take smaller files, and smaller records, than the server.
      const tooLarge = message.body instanceof FormData ? 'File-Is-Too-Large' : 'Data-Too-Large';
      if (request.status === 413) subscriber.error(new HttpFailure(400, tooLarge));
      else
        subscriber.error(isForeign(request.status, text) ? unreadable(message) : new HttpFailure(request.status, text));
    };
    request.onload = () => {
      const answer: string | Blob = request.response;
      if (request.status >= 200 && request.status < 300 && isPage(answer)) {
        subscriber.error(unreadable(message));
      } else if (request.status >= 200 && request.status < 300) {
        // Another server has no such header, and the browser would complain in the console of one that is asked for alone.
        message.dated?.(Number(/^ledgora-last-entry: (\d+)/im.exec(request.getAllResponseHeaders())?.[1] ?? 0));
        subscriber.next(answer);
        subscriber.complete();
      } else if (typeof answer === 'string') {
        fail(answer);
      } else {
        // A refusal comes as a file too where a file was asked for.
        void answer.text().then(fail);
      }
    };
    request.ontimeout = () => fail('');
    request.onerror = async () => {
      if (!(message.body instanceof FormData) || (await hasFiles(message.body))) fail('');
      else subscriber.error(new HttpFailure(400, 'File-Has-Changed' satisfies MessageKey));
    };
    if (message.body instanceof FormData) {
      // A closing tab would cut the file off.
      if (message.changes) subscriber.add(watchWork({ savesItself: true, hasChangedDiscardTime: () => true }));
      const begun = performance.now();
      request.upload.onprogress = ({ loaded, total }) => {
        // A large file may take its time as long as it moves on.
        if (patience) request.timeout = performance.now() - begun + patience;
        progress?.(loaded / total);
      };
    }
    request.onloadend = () => sending--;
    sending++;
    request.send(message.body);
    return () => request.abort();
  });
}
