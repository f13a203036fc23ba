import { inject, Injectable } from '@angular/core';
import { onlyChecks, onlyReads } from '@common/calls/only-reads';
import { translator } from '@common/localization/translator';
import { packedType } from '@common/packed-type';
import { marksOfQuestion } from '@common/question-marks';
import { toWireDate } from '@common/wire-date';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { clearErrors, notifyError } from '@kit/layers/notify';
import { catchError, defer, map, Observable, ReplaySubject, share, Subject, switchMap, tap, throwError } from 'rxjs';
import { noteAskedPage } from './asked-page';
import { environment } from './environment';
import { HttpFailure, HttpRequest, isPasswordNew, isUnanswered } from './http-request';
import { send, type Message, unreadable } from './http-send';
import { KnownRecords } from './known-records';
import { askMeanwhile, asksOfDone, withoutState } from './meanwhile';
import { openAddress } from './navigation';
import { PageUrl } from './page-url';
import { newRandomId } from './random-id';
import { SessionService } from './session.service';
import { hasUnsavedWork, savesRunning } from './typed-work';
import { UiHelperService } from './ui-helper.service';
import { sendSave } from './unheard-saves';

export type Header = Record<string, string>;

/** A post repeated within this time, in milliseconds, is a second click. */
const repeatTime = 500;

/** The milliseconds for which an answer that was asked for ahead is used; later it may have changed. */
const aheadTime = 5000;

/** The milliseconds that a post waits for its answer, while its form is locked. It is marked, and may be sent again. */
const usualPatience = 60_000;
/** What goes through all books, or copies them, takes as long as it takes. */
const longWork = /^(closeFinancialYear|import|report|updater)\/|^business\/(makeCopy|restore)$/;

/**
 * Says in an address which try of which work a request is, by a number that grows with all that this browser sends. What
 * the line has held up may come after a later try, and must not take its place.
 */
function turnOf(mark: string): { turn: string } {
  const turn = Math.max(Date.now(), Number(localStorage.getItem('last-turn')) + 1);
  localStorage.setItem('last-turn', String(turn));
  return { turn: `${mark}.${turn}` };
}

/** Calls about whoever is signed in to this browser. All others are made for the person whose page this is. */
const forAnybody = ['user/GetCurrentUser', 'user/logout'];

interface FailedRequest {
  mark: string;
  /** All that the request says, and the part of it that it shares with others about the same. */
  asked: string;
  address: string;
  area: string;
  /** Whether it had no answer, and may have been done. */
  isLost: boolean;
}

/** Every call to the server goes through this service. */
@Injectable({ providedIn: 'root' })
export class HttpService {
  static readonly apiUrl = environment.api;
  /** Tells that whoever has unsaved work on the page has to sign in again before it can be saved. */
  readonly workWaits = new Subject<void>();
  private readonly uiHelperService = inject(UiHelperService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly session = inject(SessionService);
  /** The last post that left. It is forgotten when another post or delete leaves, or when it fails. */
  private lastPost: { key: string; time: number; answer: Observable<string> } | null = null;
  /**
   * The requests that have failed, the last one at the end. Whoever asks for the same on the same page sends the same
   * request again, which the server does once.
   */
  private readonly failed = new Set<FailedRequest>();
  private page = '';
  private readonly ahead = new Map<string, { time: number; answer: Observable<string> }>();
  private readonly known = new KnownRecords(HttpService.apiUrl);

  getOptions(header: Header | null = null): { headers: Header } {
    const token = this.uiHelperService.getAuthToken();
    const xsrfToken = this.uiHelperService.getXsrfToken();
    return {
      headers: {
        Language: this.uiHelperService.getLanguage(),
        'Cache-Control': 'no-cache',
        Accept: `${packedType}, */*`,
        ...(token && { Authorization: `basic ${token}` }),
        ...header,
        ...(xsrfToken && { 'X-XSRF-TOKEN': xsrfToken }),
      },
    };
  }

  get(path: string, header: Header | null = null): HttpRequest<any> {
    const message = this.message('GET', path, header);
    const answer = send(message, 'text');
    return this.request(defer(() => (header ? answer : (this.takeAhead(path) ?? answer))).pipe(this.read(message)));
  }

  /** Asks for what the next screen will ask for: its `get` takes this answer, so it doesn't wait once more. */
  getAhead(path: string): void {
    const answer = new ReplaySubject<string>(1);
    send(this.message('GET', path, null), 'text').subscribe(answer);
    this.ahead.set(path, { time: performance.now(), answer });
  }

  download(path: string, header: Header | null = null): HttpRequest<Blob> {
    return this.request(send(this.message('GET', path, header), 'blob'));
  }

  delete(path: string, header: Header | null = null): HttpRequest<any> {
    const message = this.knowing(this.message('DELETE', path, header));
    return this.request(this.always(this.asking(message, (one) => this.marked(one))).pipe(this.read(message)), message);
  }

  /**
   * Sends a post. Dates in its body are cut to the day. Uploads turn that off, and are never taken for a second click.
   */
  post(path: string, body: unknown = null, header: Header | null = null, cutDates = true): HttpRequest<any> {
    const message = this.knowing(this.message('POST', path, header, body, cutDates));
    const answer = this.marked(message);
    const guarded = message.body instanceof FormData ? this.always(answer) : this.once(path, header, message, answer);
    return this.request(this.asking(message, (one) => this.marked(one), guarded).pipe(this.read(message)), message);
  }

  /** Does the same as `post`; calls that change records use this name. */
  post2(path: string, body: unknown = null, header: Header | null = null, cutDates = true): HttpRequest<any> {
    return this.post(path, body, header, cutDates);
  }

  /** Sends a post that reaches the server even though its page is being closed. Nobody hears the answer. */
  leave(path: string, content: unknown, header: Header | null = null): void {
    const { url, headers, method, body } = this.message('POST', path, header, content);
    const message = { method, body, headers: { ...headers, 'Content-Type': 'application/json' } };
    fetch(url, { ...message, credentials: 'include', keepalive: true }).catch(() => {});
  }

  /** Sends a form with files. */
  upload(path: string, form: FormData, header: Header | null, progress: Message['progress']): HttpRequest<any> {
    const message = { ...this.message('POST', path, header, form, false), progress };
    return this.request(this.always(this.asking(message, (one) => this.marked(one))).pipe(map(parse)), message);
  }

  downloadPost(path: string, body: unknown = null, header: Header | null = null, cutDates = true): HttpRequest<Blob> {
    const message = { ...this.message('POST', path, header, body, cutDates), changes: false, patience: 0 };
    return this.request(this.always(this.asking(message, (one) => send(one, 'blob'))));
  }

  /** Tells the user of a failed call and passes the failure on. */
  readonly defaultErrorHandler = (failure: unknown, notify = notifyError): Observable<never> => {
    if (failure instanceof HttpFailure) {
      let text = messageOf(failure);
      // An owner may do everything, so the business of this tab was handed over or deleted. The same is true of one that is
      // chosen from the list of businesses, while none is open.
      const { session } = this;
      const member = session.getCurrentBusinessUser().value;
      const isGone = member ? member.owner : session.getBusinessList().value;
      if (text === 'Unauthorized-Access' && failure.status === 401 && isGone) text = 'Business-Gone-Or-Handed-Over';
      if (text) notify(text);
      // The login page would take the place of what is being typed.
      else if (hasUnsavedWork(true)) this.workWaits.next();
      // Nothing of this page is for whoever has signed in meanwhile, and what it knows of a password may be old, so it
      // starts anew.
      else if (isOthers(failure) || isPasswordNew(failure)) location.assign(PageUrl.Home);
      else {
        noteAskedPage();
        void openAddress(PageUrl.Login);
      }
    }
    return throwError(() => failure);
  };

  private takeAhead(path: string): Observable<string> | null {
    const asked = this.ahead.get(path);
    this.ahead.delete(path);
    return asked && performance.now() - asked.time < aheadTime ? asked.answer : null;
  }

  private request<T>(answer: Observable<T>, message?: Message): HttpRequest<T> {
    return new HttpRequest(answer, this.defaultErrorHandler, message?.changes);
  }

  private message(method: Message['method'], path: string, header: Header | null, body?: unknown, cutDates = true) {
    // A post may change what was asked for ahead: who has just verified an address has an invitation in the list.
    if (method !== 'GET') this.ahead.clear();
    const content = body === null || body === undefined ? null : cutDates ? toJson(body) : (body as FormData | string);
    const patience = method === 'GET' || longWork.test(path) ? 0 : usualPatience;
    const options = this.getOptions(header);
    // What somebody does who isn't signed in, such as registering, is not kept from being done twice.
    const changes = method !== 'GET' && !onlyReads(path) && !!this.session.getCurrentCloudUser().value?.id;
    const url = this.addressOf(path, options);
    return { method, url, ...options, body: content, changes, asksFirst: changes, lostMarks: true, patience };
  }

  /**
   * The cookie that shows the session is that of the whole browser, in which somebody else may sign in. So the address
   * says whose page it is. A token belongs to the page, and speaks for itself.
   */
  private addressOf(path: string, { headers }: { headers: Header }): string {
    const user = this.session.getCurrentCloudUser().value;
    const url = HttpService.apiUrl + path;
    if (!user?.id || headers['Authorization'] || forAnybody.includes(path)) return url;
    return `${url}${url.includes('?') ? '&' : '?'}pageOf=${user.id}`;
  }

  /** Says in a message how old what the page shows of its records is. */
  private knowing(message: Message): Message {
    return { ...message, lastEntry: this.known.lastEntry(message) };
  }

  /** Reads the answer to a message, and keeps in mind how old what it tells of records is. */
  private read(message: Message) {
    let last = 0;
    message.dated = (entry) => (last = entry);
    return map((text: string) => {
      const answer: unknown = parse(text);
      this.known.learn(message, answer, last);
      return answer;
    });
  }

  /**
   * Sends a message under a mark, by which the server does once what is asked. The mark stands in the address, for not
   * every body has room for it, and so does the wish to be asked first. Records bring a mark of their own, which outlives
   * what is typed after a lost answer.
   */
  private marked(message: Message): Observable<string> {
    const { method, url, body, headers, asksFirst } = message;
    const addressWith = (marks: Record<string, string>) => {
      const answered = Array.isArray(asksFirst) && asksFirst.flatMap(marksOfQuestion).join('-');
      const query = new URLSearchParams({ ...(asksFirst && { asksFirst: answered || 'true' }), ...marks }).toString();
      return query ? `${url}${url.includes('?') ? '&' : '?'}${query}` : url;
    };
    const [path] = url.slice(HttpService.apiUrl.length).split('?');
    const [area] = path.split('/');
    if (onlyChecks(path)) return send(message, 'text');
    return defer(() => {
      // Who has left the page and asks for the same later wants it once more.
      if (this.page !== location.pathname) this.failed.clear();
      this.page = location.pathname;
      const mark = typeof body === 'string' && /"requestMark":"([^"]*)"/.exec(body)?.[1];
      if (mark) {
        const own = { mark, asked: mark, address: mark, area: '', isLost: false };
        const save = { ...message, url: addressWith(turnOf(mark)) };
        // The next one at the same computer has not sent it.
        const place = `${this.session.getCurrentCloudUser().value?.id} ${this.known.partsOf(message).place}`;
        const answer = this.overtaking(area, sendSave(save, place));
        return this.trying(own, this.failedAt(mark), answer);
      }
      const isFile = body instanceof FormData;
      // Records of one kind share an address; two requests are about the same one if they began with the same state.
      const state = typeof body === 'string' && /"stateMark":\[?"[^"]*"/.exec(body)?.[0];
      const replaces = typeof body === 'string' && /"stateMark":\[?"|"replaced":\[/.test(body);
      const place = `${method} ${url} ${headers['LEDGORA-BUSINESS-KEY']} ${state}`;
      const asked = JSON.stringify([place, toComparable(body)]);
      // One file of several may be lost while the next ones arrive, so each stands for itself and waits for no other request.
      const own = {
        mark: newRandomId(),
        asked,
        address: isFile ? asked : place,
        area: isFile ? '' : area,
        isLost: false,
      };
      if (!message.lostMarks) for (const one of this.failedAt(own.address)) this.failed.delete(one);
      const failed = this.failedAt(own.address);
      // Somebody who has tried something else since wants this anew. What was refused has changed nothing.
      const last = failed.filter((one) => one.isLost || one.asked === asked).at(-1);
      // What replaces a known state does no harm twice, and must ask where a colleague has saved since the first try.
      if (last?.asked === asked && !replaces) {
        own.mark = last.mark;
        // The mark is free again only after a failure: until then the same file may be sent once more on purpose.
        this.failed.delete(last);
      }
      const others = failed.filter((one) => this.failed.has(one));
      const marked = addressWith({
        requestMark: own.mark,
        ...turnOf(own.mark),
        ...(message.lastEntry && { lastEntry: message.lastEntry }),
        // What was changed after its answer was lost takes the place of the first try: the server knows whether that is done.
        ...(others.length && { lostMarks: others.map(({ mark }) => mark).join() }),
      });
      const answer = this.overtaking(area, send({ ...message, url: marked }, 'text'));
      // A list that is read again tells nothing of what was refused meanwhile.
      return this.trying(own, onlyReads(path) ? [] : failed, answer);
    });
  }

  private failedAt(address: string): FailedRequest[] {
    return [...this.failed].filter((one) => one.address === address);
  }

  /** Keeps a failure in mind. What was told of the earlier ones doesn't hold any more once a try has worked. */
  private trying(own: FailedRequest, earlier: FailedRequest[], answer: Observable<string>): Observable<string> {
    const error = (failure: unknown) => {
      if (!asksOfDone(failure)) this.failed.add({ ...own, isLost: isUnanswered(failure) });
    };
    return answer.pipe(tap({ next: () => earlier.length && clearErrors(), error }));
  }

  /**
   * Whoever has read an area's list since a request was lost, or has done something else there, has seen what became of
   * it: asked for again, it is wanted once more.
   */
  private overtaking(area: string, answer: Observable<string>): Observable<string> {
    const earlier = [...this.failed].filter((one) => one.area === area);
    return answer.pipe(tap(() => earlier.forEach((one) => this.failed.delete(one))));
  }

  /** Where somebody else has saved, paid or delivered meanwhile, the user decides whether the message goes again. */
  private asking<T>(message: Message, ask: (message: Message) => Observable<T>, answer = ask(message)): Observable<T> {
    return answer.pipe(
      catchError((failure) => {
        const again = withoutState(message, failure);
        if (!again) return throwError(() => failure);
        clearErrors(); // The question takes the place of what was told of earlier tries.
        return askMeanwhile(this.messageBox, failure).pipe(switchMap(() => this.asking(again, ask)));
      }),
    );
  }

  private always<T>(answer: Observable<T>): Observable<T> {
    return defer(() => {
      this.lastPost = null;
      return answer;
    });
  }

  /**
   * Keeps a second click from posting twice: a post that repeats the one that has just left gets that one's answer or
   * failure.
   */
  private once(path: string, header: Header | null, { body }: Message, answer: Observable<string>): Observable<string> {
    const key = JSON.stringify([path, header, body]);
    return defer(() => {
      const elapsed = performance.now() - (this.lastPost?.time ?? 0);
      if (this.lastPost?.key === key && elapsed < repeatTime) {
        console.warn(`Blocking duplicate request call\nUrl: ${path}\nDuration: ${Math.round(elapsed)}`);
        // The time is set anew, so that each of many clicks in a row is measured from the one before.
        this.lastPost.time = performance.now();
        return this.lastPost.answer;
      }
      const post = {
        key,
        time: performance.now(),
        answer: answer.pipe(
          tap({ error: () => (this.lastPost = this.lastPost === post ? null : this.lastPost) }),
          share({ connector: () => new ReplaySubject(1), resetOnComplete: false, resetOnError: false }),
        ),
      };
      this.lastPost = post;
      return post.answer;
    });
  }
}

/** The form in which bodies are sent: a date as its day, for toISOString would move a Tehran midnight. */
function toJson(body: unknown): string {
  return JSON.stringify(body, function (this: any, name, value) {
    return value && this[name] instanceof Date ? toWireDate(this[name]) : value;
  });
}

/** What a body says, as a text; a file is known by its name, size and time. */
function toComparable(body: Message['body']): unknown {
  if (!(body instanceof FormData)) return body;
  return [...body].map(([name, value]) =>
    value instanceof File ? [name, value.name, value.size, value.lastModified] : [name, value],
  );
}

function parse(text: string): any {
  try {
    return text === '' ? null : JSON.parse(text);
  } catch {
    throw unreadable();
  }
}

/** Whether the server has refused a page because somebody else is signed in to this browser by now. */
const isOthers = ({ error }: HttpFailure) => error === ('Signed-In-As-Other' satisfies MessageKey);

const retryIn = 'Execution-Limit-Retry-In';
const maximum = 'Maximum-Select-';

/** The message for a failure, as a message key or a text; none where nobody is signed in. */
function messageOf({ status, error }: HttpFailure): string {
  const texts = translator();
  switch (status) {
    case 0:
      // Whoever hears only that the server is away types all of it once more.
      return error || (savesRunning.value ? 'Save-Unanswered' : 'Connection-Error');
    case 400:
      if (error.startsWith(retryIn)) {
        const minutes = Math.ceil(Number(error.slice(retryIn.length + 1)) / 60);
        return texts.translate(retryIn, `${minutes} ${texts.translate('Minutes', minutes)}`);
      }
      if (error.startsWith(maximum)) return texts.translate('Maximum-Select', error.slice(maximum.length));
      break;
    case 401:
      return error === 'Object-Access-Denied' ? 'Unauthorized-Access' : '';
    case 404:
      break;
    case 499:
      return 'Too-Many-Request';
    default:
      return 'Internal-Server-Error';
  }
  return error || 'Internal-Server-Error';
}
