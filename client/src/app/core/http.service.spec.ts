/*
 * Drives HttpService against a faked XMLHttpRequest and a faked clock, and checks what goes out as
 * well as what the caller and the user get back. Each request that leaves lands in Sent.all in
 * order of sending, so a place in that list names a request throughout: a test makes a call,
 * answers or breaks the request at that place, then reads URL, headers and body of the ones that
 * followed. Answers are given by hand after the call, and a retry that follows a question to the
 * user appears as the next place. List, clock, network and notices are set up or cleared around
 * each test, since the places and the notices looked up in the document would otherwise carry
 * over.
 */
import { TestBed } from '@angular/core/testing';
import { translator } from '@common/localization/translator';
import { registerTexts } from '@common/localization/texts';
import { overruling } from '@common/overruled';
import { marksOfQuestion } from '@common/question-marks';
import { general } from '@common/texts/general';
import { start } from '@common/texts/start';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { firstValueFrom, map, type Observable, of } from 'rxjs';
import { Declined, HttpFailure } from './http-request';
import { HttpService } from './http.service';
import { CloudUser } from './models/cloud-user';
import { navigateBy } from './navigation';
import { SessionService } from './session.service';
import { watchWork } from './typed-work';
import { UiHelperService } from './ui-helper.service';

/** Stands in for the network: keeps the requests that left, and answers when told. */
class Sent extends EventTarget {
  /**
   * Grows in send(), not in the constructor, so a request counts from the moment it leaves. Tests
   * that empty or splice it shift the places that follow.
   */
  static all: Sent[] = [];
  headers: Record<string, string> = {};
  url = '';
  body: unknown;
  status = 0;
  response: unknown;
  responseType = '';
  timeout = 0;
  /**
   * Goes out in the headers of the answer, so it has to be set before answer() runs.
   */
  lastEntry = 0;
  upload: { onprogress?: (event: object) => void } = {};
  /**
   * The sending code puts its own handlers over these three. A test that calls onerror() or
   * ontimeout() directly leaves status at 0, which is read as a broken connection.
   */
  onload = () => {};
  onerror = () => {};
  ontimeout = () => {};
  open(_method: string, url: string) {
    this.url = url;
  }
  setRequestHeader(name: string, value: string) {
    this.headers[name] = value;
  }
  /**
   * Nothing is answered here: the request stays open until a test calls answer() or one of the
   * handlers, which lets several calls wait at the same time.
   */
  send(body: unknown) {
    this.body = body;
    Sent.all.push(this);
  }
  abort() {}
  /**
   * The wanted header comes second on purpose of the format: the reader searches line by line,
   * ignoring case, and takes the digits after the name as a number.
   */
  getAllResponseHeaders() {
    return `content-type: application/json\r\nledgora-last-entry: ${this.lastEntry}\r\n`;
  }
  /**
   * Status and response are set before onload() because the handler reads both at once. Where a
   * file was asked for, the text is wrapped in a Blob, and its type is what decides whether it
   * passes for a web page.
   */
  answer(status: number, text: string, type = '') {
    this.status = status;
    this.response = this.responseType === 'blob' ? new Blob([text], { type }) : text;
    this.onload();
  }
}

let http: HttpService;
// The global is replaced before any call is made, since each call creates its own XMLHttpRequest.
// The clock is faked so that the spans within which repeats are shared or early answers stay fresh
// can be stepped through exactly.
beforeEach(() => {
  Sent.all = [];
  vi.stubGlobal('XMLHttpRequest', Sent);
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
  registerTexts(start);
  http = TestBed.inject(HttpService);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  document.querySelectorAll('.lg-notice').forEach((notice) => notice.remove());
});

const header = { 'LEDGORA-BUSINESS-KEY': 'ab1' };

// The month counts from 0, so 2 is March: 21 March 15:30 leaves as 2026-03-21T00:00:00, in local
// time and without a zone. The hour of the record itself is still 15 afterwards, so the cutting
// works on a copy or while writing the text, never on what a form still shows.
it('sends the language, the token and the business, and cuts dates without touching the record', () => {
  TestBed.inject(UiHelperService).storeCredential({ token: 't1' });
  const record = { lines: [{ dateTime: new Date(2026, 2, 21, 15, 30) }] };
  http.post('document/save', record, header).subscribe();
  expect(Sent.all[0].headers).toMatchObject({ Language: 'fa', Authorization: 'basic t1', ...header });
  expect(Sent.all[0].body).toBe('{"lines":[{"dateTime":"2026-03-21T00:00:00"}]}');
  expect(record.lines[0].dateTime.getHours()).toBe(15);
  TestBed.inject(UiHelperService).clearCredential();
  expect(http.getOptions().headers).not.toHaveProperty('Authorization');
});

describe('a repeated post', () => {
  // The request leaves during the call itself, so Sent.all can be counted right after save()
  // without awaiting anything.
  const save = (path = 'contact/save', name = 'x') => http.post2(path, { name }, header).toPromise();

  // The third call comes after the answer has arrived and is still served from it, so sharing
  // doesn't end with the answer. Separate copies keep one caller's edits out of another's result.
  // The warning about the repeat must not contain the field name of the body, which keeps records
  // out of the console.
  it('shares the answer of the first, each caller with a copy of its own', async () => {
    const [first, second] = [save(), save()];
    expect(Sent.all).toHaveLength(1);
    Sent.all[0].answer(200, '{"id":7}');
    const third = save();
    expect(await first).toEqual({ id: 7 });
    expect(await second).not.toBe(await first);
    expect(await third).toEqual({ id: 7 });
    expect(console.warn).toHaveBeenCalledWith(expect.not.stringContaining('name'));
  });

  // A failed answer isn't kept for later callers: the two that waited both hear it, and the third
  // call becomes a second request. Otherwise a user could not try again at once.
  it('leaves again after a failure, which the second caller hears too', async () => {
    const [first, second] = [save(), save()];
    Sent.all[0].answer(400, 'Wrong');
    await expect(first).rejects.toMatchObject({ status: 400, error: 'Wrong' });
    await expect(second).rejects.toMatchObject({ status: 400, error: 'Wrong' });
    void save();
    expect(Sent.all).toHaveLength(2);
  });

  it.each<[string, () => unknown]>([
    ['after half a second', () => vi.advanceTimersByTime(500)],
    ['after another post', () => save('contact/list')],
    ['after a delete', () => http.delete('contact/delete/7').subscribe()],
    ['after one that differs far behind', () => save('contact/save', 'x'.repeat(300))],
  ])('leaves again %s', (_, between) => {
    // The count is taken after the step in between, because three of the four steps send a request
    // of their own. One more than that count means that the last save really left.
    void save();
    between();
    const before = Sent.all.length;
    void save();
    expect(Sent.all).toHaveLength(before + 1);
  });

  // The half second runs from the latest click, not from the first. The clicks come at 0, 400, 800
  // and 1200 ms; the last is far beyond 500 ms after the first, but 400 ms after its neighbour, so
  // one request is all that leaves.
  it('does not leave while each click comes soon after the one before', () => {
    for (let click = 0; click < 4; click++) {
      void save();
      vi.advanceTimersByTime(400);
    }
    expect(Sent.all).toHaveLength(1);
  });

  it('is never taken for a repeat when it uploads files', () => {
    for (let i = 0; i < 2; i++) http.post('archive/upload', new FormData(), null, false).subscribe();
    expect(Sent.all).toHaveLength(2);
  });
});

describe('a change whose answer is lost', () => {
  // One File object serves all forms, while form() builds a new FormData each time. An upload is
  // thus recognised by what it holds and not by the identity of the form.
  const file = new File(['a'], 'a.txt');
  const form = () => {
    const data = new FormData();
    data.append('file', file);
    return data;
  };

  // The browser reports a file that it can't read as a plain network error. On such an error the
  // sending code tries to read the files of the form; as arrayBuffer() rejects here, the caller
  // gets a 400 with a reason in place of the status 0 of a lost answer.
  it('was never sent where its file has changed since it was picked', async () => {
    const read = vi.spyOn(Blob.prototype, 'arrayBuffer').mockRejectedValue(new Error('NotReadableError'));
    const asked = http.post('import/contacts', form(), null, false).toPromise();
    Sent.all[0].onerror();
    await expect(asked).rejects.toMatchObject({ status: 400, error: 'File-Has-Changed' });
    read.mockRestore();
  });

  // The base address merely lets a relative URL be parsed; it has no part in the result.
  const mark = (place: number) => new URL(Sent.all[place].url, 'http://x').searchParams.get('requestMark');

  // The same request fails in three ways that leave its outcome open: a broken line, a foreign
  // page with status 200, and a 499. All tries carry one mark until an answer arrives. With the
  // two reads of the list taken out, places 0, 1, 2 and 4 share a mark, place 3 is the other
  // request, and place 5, sent after the success, gets a new one.
  it.each<[string, () => Promise<unknown>, () => Promise<unknown>]>([
    ['post', () => http.post('note/save', { text: 'a' }).toPromise(), () => http.post('note/save').toPromise()],
    ['delete', () => http.delete('bank/delete/7').toPromise(), () => http.delete('bank/delete/8').toPromise()],
    [
      'file',
      () => http.upload('archive/upload', form(), null, () => {}).toPromise(),
      () => http.upload('archive/upload', new FormData(), null, () => {}).toPromise(),
    ],
  ])('is the same request when it is asked for again: %s', async (_, ask, other) => {
    const failing = [
      () => Sent.all.at(-1)!.onerror(),
      () => Sent.all.at(-1)!.answer(200, '<html>Sign in to the hotel'),
      () => Sent.all.at(-1)!.answer(499, 'Too-Many-Request'),
    ];
    for (const fail of failing) {
      const asked = ask();
      fail();
      await expect(asked).rejects.toBeInstanceOf(HttpFailure);
    }
    void other();
    const notice = () => document.querySelector('.lg-notice.error');
    expect(notice()).not.toBeNull();
    // What a save has told stays while a list is read that had failed as well.
    const list = () => http.post('contact/activeList', {}).toPromise();
    const failed = list();
    Sent.all.at(-1)!.answer(401, 'Object-Access-Denied');
    await expect(failed).rejects.toBeInstanceOf(HttpFailure);
    const read = list();
    Sent.all.at(-1)!.answer(200, '[]');
    await read;
    expect(notice()).not.toBeNull();
    // Takes the refused and the answered list request out again, so that the places compared below
    // count just the tries and the other request.
    Sent.all.splice(-2);
    const done = ask();
    Sent.all.at(-1)!.answer(200, '{}');
    await done;
    expect(notice()).toBeNull();
    // A second is longer than the half second within which an equal post shares the answer before
    // it, so the next call leaves as a request of its own.
    vi.advanceTimersByTime(1000);
    void ask();
    const marks = Sent.all.map((_, place) => mark(place));
    expect(marks[0]).toBeTruthy();
    expect(marks.slice(1, 5)).toEqual([marks[0], marks[0], expect.any(String), marks[0]]);
    expect(new Set([marks[0], marks[3], marks[5]]).size).toBe(3);
  });

  const answerTo = (path: string, body: object) => {
    http.post(path, body).subscribe();
    Sent.all.at(-1)!.answer(200, '{}');
  };
  // The flag says whether the second raise must carry a new mark, that is, count as wanted once
  // more. Leaving the page, reading the price list or saving a product means the user could see
  // the state and asks on purpose; reading contacts or a count doesn't, so the old mark stays and
  // the raise remains the same request.
  it.each<[string, boolean, () => void]>([
    ['has left the page', true, () => history.pushState(null, '', '/app/other')],
    ['has read the list anew', true, () => answerTo('product/getPriceList', {})],
    ['has saved a record there', true, () => answerTo('product/save', { requestMark: 'own' })],
    ['has only looked elsewhere', false, () => answerTo('contact/list', {})],
    ['has only been told a number', false, () => answerTo('product/recipientsCount', {})],
  ])('is asked for by somebody who %s: wanted once more is %s', async (_, again, between) => {
    const raise = () => http.post('product/changePrice', { percent: 10 }).toPromise();
    const lost = raise();
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    between();
    void raise();
    expect(mark(Sent.all.length - 1) !== mark(0)).toBe(again);
  });

  // Places 0 to 3 are the lost 10 percent, the 12 percent that is declined, the 12 percent asked
  // for again, and its repeat after the Yes. The middle two name the lost mark, so declining
  // doesn't make the page forget it. The last names none, because the user has now said that both
  // are wanted.
  it('is named by the changed request that takes its place, until the user wants both', async () => {
    const box = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(({ onYes }) => onYes?.());
    const raise = (percent: number) => http.post('product/changePrice', { percent }).toPromise();
    const lost = raise(10);
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    box.mockImplementationOnce(({ onClose }) => onClose?.());
    const declined = raise(12);
    Sent.all[1].answer(400, 'Done-Before');
    await expect(declined).rejects.toBeInstanceOf(Declined);
    const changed = raise(12);
    Sent.all[2].answer(400, 'Done-Before');
    Sent.all[3].answer(200, '{}');
    await changed;
    const named = Sent.all.map(({ url }) => new URL(url, 'http://x').searchParams.get('lostMarks'));
    expect(named).toEqual([null, mark(0), mark(0), null]);
    expect(box.mock.calls[0][0]).toMatchObject({ text: 'Done-Before' });
  });

  // The second try keeps the mark of the first, as its outcome is unknown. After the refusal and
  // the Yes the third gets a fresh mark, since it is now meant as a second deposit and not as the
  // lost one.
  it('ends with the question whether to do the same again where somebody has gone on with what was done', async () => {
    vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(({ onYes }) => onYes?.());
    const deposit = () => http.post('receivedCheck/deposit', { checkId: 7 }).toPromise();
    const lost = deposit();
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    const again = deposit();
    Sent.all[1].answer(400, 'Changed-Since-100 (Sara)');
    Sent.all[2].answer(200, '{}');
    await again;
    expect(mark(1)).toBe(mark(0));
    expect(mark(2)).not.toBe(mark(0));
  });

  // The banks are a, b, a, a. The third request equals the first but follows b, so it gets a new
  // mark and names both earlier ones; reusing the first mark would pass it off as the oldest try.
  // The fourth equals the one directly before it and therefore shares that one's mark and names
  // the same two.
  it('is not that of the same request once more after another one was tried, which takes the place of both', async () => {
    const choose = async (bank: string) => {
      const lost = http.post('receivedCheck/deposit', { bank }).toPromise();
      Sent.all.at(-1)!.onerror();
      await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    };
    for (const bank of ['a', 'b', 'a', 'a']) await choose(bank);
    const named = Sent.all.map(({ url }) => new URL(url, 'http://x').searchParams.get('lostMarks'));
    const both = `${mark(0)},${mark(1)}`;
    expect(named).toEqual([null, mark(0), both, both]);
    expect(new Set([0, 1, 2].map(mark)).size).toBe(3);
    expect(mark(3)).toBe(mark(2));
  });

  // The state mark ties requests together here: b.2 names nothing, while both later saves of a.1
  // name the lost one. Even the equal save gets a new mark, unlike a request without a state mark,
  // which would keep the old one.
  it('is named by the next one about the same state, also by an equal one, for somebody may have saved since', async () => {
    const save = (stateMark: string, name: string) => http.post('account/save', { name, stateMark }).toPromise();
    const lost = save('a.1', 'Cash');
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    void save('b.2', 'Bank');
    void save('a.1', 'Cash desk');
    void save('a.1', 'Cash');
    const named = Sent.all.map(({ url }) => new URL(url, 'http://x').searchParams.get('lostMarks'));
    expect(named).toEqual([null, null, mark(0), mark(0)]);
    expect(mark(3)).not.toBe(mark(0));
  });

  // The replaced prices act like a state mark: the equal request gets a mark of its own and names
  // the lost one. A raise by percent, which carries no such earlier state, keeps its mark when
  // repeated.
  it('is named by the same prices typed once more, for somebody may have changed them since', async () => {
    const type = () =>
      http.post('product/changePrice', { salesPrices: [5], replaced: [{ salesPrice: 4 }] }).toPromise();
    const lost = type();
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    void type();
    expect(new URL(Sent.all[1].url, 'http://x').searchParams.get('lostMarks')).toBe(mark(0));
    expect(mark(1)).not.toBe(mark(0));
  });

  // Place 0 is lost. Places 1 to 4 differ in kind, in having a state mark, in business or in user,
  // and name nothing; place 5 is the lost record itself. Place 6 names it and is declined. The
  // third record then names nothing, but the second one, asked for again at place 9, still does.
  // Its repeat after the Yes and all later ones don't.
  it('is named by the next new record of its kind, also on another page, until the user wants both', async () => {
    const box = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation(({ onYes }) => onYes?.());
    const save = (requestMark: string, path = 'sales/save', stateMark = '', business = 'ab1') => {
      // The payment's own mark must never show up among the lost ones: the record is known by the
      // mark at its top level.
      const body = { requestMark, stateMark, payment: { requestMark: 'money' } };
      return http.post(path, body, { 'LEDGORA-BUSINESS-KEY': business }).toPromise();
    };
    const answer = (status: number, text: string) => Sent.all.at(-1)!.answer(status, text);
    const lost = save('first');
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    history.pushState(null, '', '/app/another');
    void save('contact', 'contact/save');
    answer(200, '{}');
    void save('old', 'sales/save', 'a.1');
    answer(200, '{}');
    void save('elsewhere', 'sales/save', '', 'cd2');
    answer(200, '{}');
    const user = TestBed.inject(SessionService).getCurrentCloudUser();
    user.next(new CloudUser({ id: 2 }));
    void save('of the next one at the computer');
    answer(200, '{}');
    user.next(null);
    const refused = save('first');
    answer(400, 'Invoice-Has-No-Lines');
    await expect(refused).rejects.toBeInstanceOf(HttpFailure);
    box.mockImplementationOnce(({ onClose }) => onClose?.());
    const declined = save('second');
    answer(400, 'Saved-Before-12');
    await expect(declined).rejects.toBeInstanceOf(Declined);
    void save('third');
    answer(400, 'Invoice-Has-No-Lines');
    void save('a check', 'sales/checkSalesPrices');
    answer(200, '{}');
    const anew = save('second');
    answer(400, 'Saved-Before-12');
    answer(200, '{}');
    await anew;
    // Either refusal of a repeated record leads to a question, and the repeat after the Yes is
    // answered. That settles the lost mark, so the last save names nothing.
    for (const question of ['Changed-Since-100 (Sara)', 'Saved-Meanwhile-Sara']) {
      const next = save(question);
      Sent.all.at(-1)!.onerror();
      await expect(next).rejects.toBeInstanceOf(HttpFailure);
      const again = save(question);
      answer(400, question);
      answer(200, '{}');
      await again;
    }
    void save('last');
    const named = Sent.all.map(({ url }) => new URL(url, 'http://x').searchParams.get('lostMarks'));
    expect(named.map((marks, place) => marks && [place, marks]).filter(Boolean)).toEqual([
      [6, 'first'],
      [9, 'first'],
    ]);
    expect(box.mock.calls[0][0]).toMatchObject({ text: 'Saved-Before', textParams: ['12'] });
  });

  // A turn consists of the mark of the work and a number, joined by a dot. The numbers rise by one
  // across different kinds of work, so two tries with the same mark can be put in order whichever
  // arrives first. The random text makes the two saves differ, so neither is taken for a repeat of
  // the other.
  it('is known as the earlier try, should the line bring it after the later one', () => {
    localStorage.removeItem('last-turn');
    const turnOf = (work: () => Observable<unknown>) => {
      work().subscribe({ error: () => {} });
      Sent.all.at(-1)!.onerror();
      return new URL(Sent.all.at(-1)!.url, 'http://x').searchParams.get('turn')!.split('.');
    };
    const save = () => http.post('sales/save', { id: 7, requestMark: 'own', text: Math.random() });
    const raise = () => http.post('product/changePrice', { percent: 10 });
    const turns = [turnOf(save), turnOf(raise), turnOf(save)];
    expect(turns.map(([work]) => work)).toEqual(['own', mark(1), 'own']);
    const numbers = turns.map(([, number]) => Number(number));
    expect(numbers).toEqual([numbers[0], numbers[0] + 1, numbers[0] + 2]);
  });

  // A request that still waits isn't lost, so a second record saved beside it names nothing. The
  // pagehide event turns both waiting ones into lost ones, and the next record names them in the
  // order they were sent, joined by a comma.
  it('is not named by the next new record while its answer may still come', () => {
    const save = (requestMark: string) => {
      void http.post('sales/save', { requestMark, stateMark: '' }).toPromise();
      return new URL(Sent.all.at(-1)!.url, 'http://x').searchParams.get('lostMarks');
    };
    expect([save('first'), save('in another tab')]).toEqual([null, null]);
    dispatchEvent(new Event('pagehide'));
    expect(save('after these were closed')).toBe('first,in another tab');
  });

  // An upload that succeeds in between doesn't settle the lost one. The third form is a new object
  // around the same file, and still gets the first mark.
  it('keeps the mark of a file while others arrive', async () => {
    const send = (data: FormData) => http.upload('archive/upload', data, null, () => {}).toPromise();
    const lost = send(form());
    Sent.all[0].onerror();
    await expect(lost).rejects.toBeInstanceOf(HttpFailure);
    const other = send(new FormData());
    Sent.all[1].answer(200, '{}');
    await other;
    void send(form());
    expect(mark(2)).toBe(mark(0));
  });
});

describe('a failure', () => {
  const notice = () => document.querySelector('.lg-notice')?.textContent ?? '';

  // A 413 is looked at before anything else, so its HTML page is told as too much data, whereas
  // the same kind of page with a 400 or a 200 counts as a broken connection, as does any status
  // from 502 up. Numbers at the end of a key go into the sentence: 90 becomes two minutes.
  it.each([
    [0, '', 'ارتباط با سرور'],
    [400, 'Wrong-Password', 'رمز عبور درست نیست.'],
    [400, 'Execution-Limit-Retry-In-90', '۲ دقیقه'],
    [400, 'Maximum-Select-50', '۵۰ مورد'],
    [401, 'Object-Access-Denied', 'اجازهٔ این کار را ندارید'],
    [400, '', 'در سرور خطایی رخ داد'],
    [403, '', 'در سرور خطایی رخ داد'],
    [404, 'Page-Not-Found', 'پیدا نشد'],
    [499, '', 'درخواست‌ها بیش از اندازه است'],
    [500, 'x', 'در سرور خطایی رخ داد'],
    [503, 'Service Unavailable', 'ارتباط با سرور'],
    [400, '<html>Bad Request</html>', 'ارتباط با سرور'],
    [413, '<html>Request Entity Too Large</html>', 'Data-Too-Large'],
    [200, '<!doctype html>Welcome to our hotel', 'ارتباط با سرور'],
  ])('%d "%s" says "%s" and reaches the caller', async (status, text, message) => {
    const answer = http.get('bank/list').toPromise();
    Sent.all[0].answer(status, text);
    await expect(answer).rejects.toBeInstanceOf(HttpFailure);
    expect(notice()).toContain(message);
  });

  // The table above has the same status and text end in a sentence about missing permission. Here,
  // with an empty list of businesses and this path, the user is told that the business is gone.
  it('says of a business that was deleted elsewhere and is chosen from the list that it is not there', async () => {
    TestBed.inject(SessionService).setBusinessList([]);
    const answer = http.get('business/loadBusinessAndYears').toPromise();
    Sent.all[0].answer(401, 'Object-Access-Denied');
    await expect(answer).rejects.toBeInstanceOf(HttpFailure);
    expect(notice()).toContain(translator().translate('Business-Gone-Or-Handed-Over'));
  });

  it('speaks of a file that is too large where one was sent', async () => {
    const answer = http.post('archive/upload', new FormData(), null, false).toPromise();
    Sent.all[0].answer(413, '');
    await expect(answer).rejects.toMatchObject({ error: 'File-Is-Too-Large' });
  });

  // For a file the type of the Blob is checked and not its content. The check looks at the
  // beginning of the type, so the charset behind it makes no difference, and the 200 still ends as
  // status 0.
  it('is told where a sign-in page comes in place of a file', async () => {
    const answer = http.downloadPost('export/invoices').toPromise();
    Sent.all[0].answer(200, '<html>Sign in', 'text/html; charset=utf-8');
    await expect(answer).rejects.toMatchObject({ status: 0 });
  });

  // The refusal arrives as a Blob, whose text has to be read before the failure can be built, so
  // the rejection comes later than the answer. The clock is real here, as that reading is
  // asynchronous.
  it('of a file is read as text', async () => {
    vi.useRealTimers();
    const answer = http.download('print/list').toPromise();
    Sent.all[0].answer(404, 'Invalid-Key');
    await expect(answer).rejects.toMatchObject({ status: 404, error: 'Invalid-Key' });
  });

  it('leads to the login page when nobody is signed in', async () => {
    const open = vi.fn();
    navigateBy(open);
    const answer = http.get('bank/list').toPromise();
    Sent.all[0].answer(401, 'Not-Signed-In');
    await expect(answer).rejects.toBeInstanceOf(HttpFailure);
    expect(open).toHaveBeenCalledWith('/u/login');
    expect(notice()).toBe('');
  });

  // Both rows post an empty body, so the path decides whether the request counts as a change. A
  // change promises that nothing is recorded twice; for a read, the lost connection is all there
  // is to tell.
  it.each([
    ['product/changePrice', 'هیچ چیز دو بار ثبت نمی‌شود'],
    ['product/list', 'ارتباط با سرور برقرار نشد'],
  ])('to %s is missed: %s', async (path, message) => {
    registerTexts(general);
    TestBed.inject(SessionService).setCurrentCloudUser(new CloudUser({ id: 7, name: 'Sara' }));
    const answer = http.post(path, {}).toPromise();
    Sent.all[0].onerror();
    await expect(answer).rejects.toMatchObject({ status: 0 });
    expect(notice()).toContain(message);
  });

  // A timeout of 0 means no limit, which the report and the file made on the server get. The
  // browser counts the limit from the start of the request, so progress after 5000 ms has to set
  // it to 5000 plus the patience; the patience alone would leave less time the longer an upload
  // runs.
  it('gives up on a dead line, but waits for long work and for a file that moves on', async () => {
    const saved = http.post('note/save', { text: 'a' }).toPromise();
    http.post('report/trialBalance', {}).subscribe();
    http.downloadPost('print/list').subscribe();
    http.upload('archive/upload', new FormData(), null, () => {}).subscribe();
    const patience = Sent.all[0].timeout;
    expect(Sent.all.map(({ timeout }) => timeout)).toEqual([patience, 0, 0, patience]);
    expect(patience).toBeGreaterThan(0);
    vi.advanceTimersByTime(5000);
    Sent.all[3].upload.onprogress!({ loaded: 1, total: 2 });
    expect(Sent.all[3].timeout).toBe(patience + 5000);
    Sent.all[0].ontimeout();
    await expect(saved).rejects.toBeInstanceOf(HttpFailure);
    expect(notice()).toContain('ارتباط با سرور برقرار نشد');
  });

  // With unsaved input being watched, the refusal must not lead to the login page, as that would
  // throw the input away; workWaits fires once instead. The address carries the user's id as
  // pageOf, and forget() ends the watch so that it doesn't reach into later tests.
  it.each(['Not-Signed-In', 'Signed-In-As-Other'])(
    'keeps what was typed, for whoever signs in again: %s',
    async (refusal) => {
      const [open, wait] = [vi.fn(), vi.fn()];
      navigateBy(open);
      http.workWaits.subscribe(wait);
      TestBed.inject(SessionService).setCurrentCloudUser(new CloudUser({ id: 7, name: 'Sara' }));
      const forget = watchWork({ hasChangedDiscardTime: () => true });
      const answer = http.post('bank/save').toPromise();
      expect(Sent.all[0].url).toContain('pageOf=7');
      Sent.all[0].answer(401, refusal);
      await expect(answer).rejects.toBeInstanceOf(HttpFailure);
      forget();
      expect(open).not.toHaveBeenCalled();
      expect(wait).toHaveBeenCalledOnce();
    },
  );

  // The answer has no field named missing, so the first map throws. That error reaches handleError
  // like a failed request, and its 0 runs on through the second map. It also shows that pipe()
  // returns something that still has handleError().
  it('can be handled by the caller, between the operators before and after', async () => {
    const request = http
      .get('bank/list')
      .pipe(map((rows) => rows.missing.length))
      .handleError(() => of(0))
      .pipe(map((count) => `${count} banks`));
    const answer = firstValueFrom(request);
    Sent.all[0].answer(200, '{}');
    expect(await answer).toBe('0 banks');
  });
});

describe('a save that somebody else has overtaken', () => {
  const save = { id: 7, openAmount: 200, asksFirst: true, salesman: { id: 8, stateMark: 'old' } };
  // The box closes after a Yes as well as after a No, so onClose follows either answer. A close
  // after a Yes must therefore not count as declining.
  const asking = (answer: 'onYes' | 'onNo') =>
    vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockImplementation((options) => {
      options[answer]?.();
      options.onClose?.();
    });

  // Each refusal changes one thing and keeps the earlier changes: the first overrules the state
  // mark, found even inside the salesman, the second drops the open amount, and the last two
  // collect the agreed questions in asksFirst. The line break in the first refusal separates the
  // name from the figures, which become two parameters of the question.
  it('goes again with its state overruled and the questions answered, once the user has agreed to each', async () => {
    const show = asking('onYes');
    const answer = http.post('receipt/save', save).toPromise();
    Sent.all[0].answer(400, 'Figures-Saved-Meanwhile-Sara\nTea (15)');
    Sent.all[1].answer(400, 'Invoice-Paid-Meanwhile');
    Sent.all[2].answer(400, 'Asks-First-Nails');
    Sent.all[3].answer(400, 'Asks-First-Screws');
    Sent.all[4].answer(200, '{"id":7}');
    expect(await answer).toEqual({ id: 7 });
    const salesman = { id: 8, stateMark: overruling('old') };
    expect(Sent.all.map(({ body }) => JSON.parse(body as string))).toEqual([
      save,
      { id: 7, openAmount: 200, asksFirst: true, salesman },
      { id: 7, asksFirst: true, salesman },
      { id: 7, asksFirst: ['Nails'], salesman },
      { id: 7, asksFirst: ['Nails', 'Screws'], salesman },
    ]);
    expect(show.mock.calls[0][0]).toMatchObject({ text: 'Figures-Saved-Meanwhile', textParams: ['Sara', 'Tea (15)'] });
  });

  // Neither a list nor a form can take an extra field, so asksFirst travels in the address: first
  // true, then the marks of the agreed questions joined by a hyphen. The body stays the same
  // through all three requests.
  it.each([
    ['a bare list', [7]],
    ['a form with a file', new FormData()],
  ])('asks all that the books speak against, also of %s', async (_, body) => {
    TestBed.inject(SessionService).setCurrentCloudUser(new CloudUser({ id: 7, name: 'Sara' }));
    const show = asking('onYes');
    const answer = http.post('receipt/delete', body, null, Array.isArray(body)).toPromise();
    Sent.all[0].answer(400, 'Asks-First-Ali owes only 0.');
    Sent.all[1].answer(400, 'Asks-First-Replace them?');
    Sent.all[2].answer(200, '');
    await answer;
    const [first, second] = ['Ali owes only 0.', 'Replace them?'].flatMap(marksOfQuestion);
    expect(Sent.all.map(({ url }) => new URL(url, location.href).searchParams.get('asksFirst'))).toEqual([
      'true',
      first,
      `${first}-${second}`,
    ]);
    expect(Sent.all.every((one) => one.body === Sent.all[0].body)).toBe(true);
    expect(show.mock.calls[0][0]).toMatchObject({ text: 'Asks-First', textParams: ['Ali owes only 0.'] });
    expect(show.mock.calls[1][0]).toMatchObject({ text: 'Replace them?' });
  });

  it('asks before a file is made as well', async () => {
    asking('onYes');
    const file = http.downloadPost('print/barcode', { asksFirst: true }).toPromise();
    Sent.all[0].answer(400, 'Asks-First-Milk has gone.');
    // The refusal comes as a Blob and is read asynchronously, so the second request doesn't exist
    // yet. The callback throws until it does, and waitFor tries again.
    await vi.waitFor(() => Sent.all[1].answer(200, 'pdf'));
    await file;
    expect(JSON.parse(Sent.all[1].body as string)).toEqual({ asksFirst: ['Milk has gone.'] });
  });

  // Sales 1 and 2 are read at entry 5, and 2 again at 8, so changing 1, 2 and 3 tells 5-8-0, with
  // 0 for the row that was never read. The history and the select leave the noted entries alone.
  // No contacts were read, so nothing is told of them. After the Yes the entry is left out, or the
  // same refusal would come back.
  it('tells how old the rows are to which something is done, until the user has heard that they have changed', async () => {
    const read = (path: string, body: object | null, lastEntry: number, answer: unknown) => {
      (body ? http.post(path, body, header) : http.get(path, header)).subscribe();
      Object.assign(Sent.all.at(-1)!, { lastEntry }).answer(200, JSON.stringify(answer));
    };
    read('sales/list', { take: 20 }, 5, { data: [{ id: 1 }, { id: 2 }], totalCount: 2 });
    read('sales/get/2', null, 8, { id: 2 });
    read('sales/history/1', null, 9, [{ id: 1 }]);
    read('bank/list', null, 7, [{ id: 1 }]);
    // A select reads anew, and the list on the screen stays as it was.
    read('bank/activeList', null, 11, [{ id: 1 }]);
    Sent.all = [];

    asking('onYes');
    const told = () => Sent.all.map(({ url }) => new URL(url, 'http://a').searchParams.get('lastEntry'));
    http.post('sales/delete', [2], header).subscribe();
    http.post('sales/changePaidStatus', { idList: [1, 2, 3], paid: true }, header).subscribe();
    http.post('contact/delete', [1], header).subscribe();
    http.post('bank/deleteAll', null, header).subscribe();
    const answer = http.delete('bank/delete/1', header).toPromise();
    expect(told()).toEqual(['8', '5-8-0', null, '7', '7']);
    Sent.all[4].answer(400, 'Changed-Since-1 (Sara)');
    Sent.all[5].answer(200, '');
    await answer;
    expect(told()[5]).toBeNull();
  });

  // Declining rejects the promise, so the caller knows that nothing was saved, but shows no
  // notice, since the user has just decided this.
  it('stays unsaved after a No, without another word', async () => {
    asking('onNo');
    const answer = http.post('receipt/save', save).toPromise();
    Sent.all[0].answer(400, 'Saved-Meanwhile-');
    await expect(answer).rejects.toThrow();
    expect(Sent.all).toHaveLength(1);
    expect(document.querySelector('.lg-notice')).toBeNull();
  });
});

// The first ask joins the early request at place 0 although it is still unanswered. The next sends
// its own, because an early answer serves once. The early request at place 2 is too old after six
// seconds, and the one at place 4 is outdated by the post at place 5, so places 3 and 6 are asked
// for anew.
it('takes an answer that was asked for ahead: once, while it is fresh, and if nothing was sent since', async () => {
  const names: string[] = [];
  const ask = () => http.get('business/list').subscribe((name) => names.push(name));
  http.getAhead('business/list');
  ask();
  Sent.all[0].answer(200, '"early"');
  ask();
  Sent.all[1].answer(200, '"later"');
  http.getAhead('business/list');
  vi.advanceTimersByTime(6000);
  ask();
  Sent.all[3].answer(200, '"fresh"');
  http.getAhead('business/list');
  http.post('user/VerifyEmail', { code: '1' }).subscribe();
  ask();
  Sent.all[6].answer(200, '"invited"');
  expect(names).toEqual(['early', 'later', 'fresh', 'invited']);
});
