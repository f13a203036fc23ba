/*
 * Tests the base class of record editors through a small concrete `Editor` in a real
 * `app-record-frame`. `open` signs a member in to a year and draws the editor, which then begins a
 * new record unless `first` is mocked. Tests change the record through `type`, call `save`, and
 * play the server by hand on the subjects in `sent`, so they decide when an answer or a refusal
 * arrives. Spies on prototypes have to stand before `open`, for the first drawing already loads
 * the record. Protected members are reached by small wrappers or by bracket access.
 */
import { Location } from '@angular/common';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { general } from '@common/texts/general';
import { BusinessService } from '@core/api/business.service';
import { ContactService } from '@core/api/contact.service';
import { DateHelper } from '@core/date-helper';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import { Document } from '@core/models/document';
import { FinancialYear } from '@core/models/financial-year';
import { Project } from '@core/models/project';
import { SessionService } from '@core/session.service';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { provideKit } from '@kit/provide-kit';
import { of, Subject, throwError } from 'rxjs';
import { TextSearchComponent } from '../text-search/text-search.component';
import { RecordEditor, type RecordEditorConfig } from './record-editor';
import { RecordFrameComponent } from './record-frame.component';

/**
 * The least that an editor can be: one required field, which makes an empty form invalid, and a
 * search that is no field of the record. Its overrides supply rows and one contact with a balance,
 * so that the base class has something to compare, send and renew.
 */
@Component({
  imports: [RecordFrameComponent, TextBoxComponent, TextSearchComponent],
  template: `
    <app-record-frame [screen]="this">
      <ng-template #body
        ><lg-text-box lgFirst label="Description" required [(value)]="record.description" /><app-text-search
      /></ng-template>
    </app-record-frame>
  `,
})
class Editor extends RecordEditor<Document> {
  /**
   * Static, since the editor is created inside `open` and the URL has to be there before. It
   * outlives a test, so whoever sets it puts it back to undefined. Without it `renewAddress`
   * returns at once and leaves the address alone.
   */
  static listUrl?: string;
  readonly rows = ['', 'rent', '', 'bank'];
  readonly sent: Subject<Document>[] = [];

  protected describe(): RecordEditorConfig<Document> {
    return {
      title: 'Document-Title',
      archiveType: 'Document',
      notePrefix: 'document-',
      viewPermission: Permission.Document_View,
      savePermission: Permission.Document_Save,
      load: () => new Subject(),
      create: () => new Document(),
      // `push` returns the new length, so the index less 1 is the subject just added. Each call
      // that gets through to the server thus leaves one entry, and the length of `sent` counts the
      // requests.
      save: () => new HttpRequest(this.sent[this.sent.push(new Subject()) - 1], throwError),
      saved: 'Document-Saved',
      listUrl: Editor.listUrl,
    };
  }

  showAsIs() {
    this.resetSnapshot();
  }

  changedNow() {
    return this.tracker.hasChangedDiscardTime();
  }

  /**
   * Laid over the record's own members in the snapshot, so `rows` hides whatever stands in
   * `record.transactions`.
   */
  protected override edited() {
    return { transactions: this.rows };
  }

  /**
   * Starts at a balance of 15; tests that read the contact anew answer 5, which tells a renewed
   * contact from this one.
   */
  readonly debtor: { contact: Contact | null } = { contact: new Contact({ id: 9, balance: 15 }) };
  protected override debtors() {
    return [this.debtor];
  }

  /**
   * Calls `rowsToSend` for its side effect too: it notes the screen rows [2, 4], by which a
   * refusal is explained later.
   */
  protected override prepare() {
    return this.rowsToSend(this.rows, (row) => !row).length > 0;
  }
}

/**
 * The member and the year must be set before the component is created, since the editor reads them
 * while it opens. `year` is spread last and so can replace even the key. The returned `type`
 * writes straight into the record and draws again, so it also works while the form is locked.
 */
function open(defaults = {}, owner = true, year = {}) {
  TestBed.configureTestingModule({ providers: [provideRouter([]), provideKit()] });
  const member = new BusinessUser({ owner, business: { key: 'B1' }, defaults });
  TestBed.inject(SessionService).setCurrentBusinessUser(member, new FinancialYear({ key: 'B1y1', ...year }));
  const fixture = TestBed.createComponent(Editor);
  fixture.detectChanges();
  const editor = fixture.componentInstance;
  const field = (fixture.nativeElement as HTMLElement).querySelector('input')!;
  return { editor, field, type: (text: string) => ((editor.record.description = text), fixture.detectChanges()) };
}

it('holds the fields of who may not save, but not the searches beside them', () => {
  const inputs = open({}, false).field.closest('app-record-frame')!.querySelectorAll('input');
  expect([...inputs].map(({ readOnly }) => readOnly)).toEqual([true, false]);
});

// Typing 'Rent' again after the answer equals the stored text: it redraws the field without making
// a change about which New would have to ask.
it('holds a record of which the member may see a part only, until a new one takes its place', () => {
  const { editor, field, type } = open();
  type('Rent');
  editor.save();
  editor.sent[0].next(new Document({ id: 7, number: 3, description: 'Rent', isPartlyClosed: true }));
  editor.sent[0].complete();
  type('Rent');
  expect([field.readOnly, editor.showSave, editor.hint]).toEqual([true, false, 'Record-Partly-Closed']);
  editor.newClick();
  type('');
  expect([field.readOnly, editor.showSave, editor.hint]).toEqual([false, true, null]);
});

// `showAsIs` makes 650 the record's own rate for USD, and `rateTyped` adds 700 for EUR. The first
// entry has no currency because typing passes on the rate alone; the other two come from
// `takeRate`, which finds both rates among its own and asks nobody.
it('goes back to its own rate of a currency, the stored one or that which somebody has typed', () => {
  const { editor } = open();
  const money: { currency: string; currencyRate?: number } = Object.assign(editor.record, { currency: 'USD' });
  money.currencyRate = 650;
  editor.showAsIs();
  const taken: unknown[] = [];
  editor.rateChanged = (rate, currency) => taken.push(`${rate} ${currency}`);
  money.currency = 'EUR';
  editor.rateTyped(700);
  for (const currency of ['USD', 'EUR']) editor['takeRate'](currency);
  expect(taken).toEqual(['700 undefined', '650 USD', '700 EUR']);
});

it('offers another try when a broken line has lost the record', () => {
  const first = vi.spyOn(Editor.prototype as any, 'first');
  // Only the first call fails. The button's retry reaches the real `first`, which gives a new
  // record.
  first.mockReturnValueOnce(throwError(() => new HttpFailure(0, '')));
  const { editor } = open();
  expect([editor.initializing, editor.lost]).toEqual([true, true]);
  document.querySelector<HTMLElement>('app-first-load button')!.click();
  expect([editor.initializing, editor.lost]).toEqual([false, false]);
});

it('asks what the contacts of a record from a closed year owe by now', () => {
  vi.spyOn(Editor.prototype as any, 'first').mockReturnValueOnce(of(new Document({ id: 3 })));
  // `first` is mocked as well, so the single mocked value is left for `start`, where a source year
  // is what sets off the reading of balances. The contact is then asked for in the open year B1y1,
  // not in the source year B1y0.
  vi.spyOn(RecordEditor.prototype as any, 'sourceYear', 'get').mockReturnValueOnce(new FinancialYear({ key: 'B1y0' }));
  const owing = new HttpRequest<Contact>(of(new Contact({ id: 9, balance: 5 })), throwError);
  const read = vi.spyOn(ContactService.prototype, 'get').mockReturnValueOnce(owing);
  const { editor } = open();
  expect([editor.debtor.contact!.balance, read.mock.calls[0][1]!.key]).toEqual([5, 'B1y1']);
});

// The date is moved into the year before the snapshot is taken, so it doesn't count as a change.
// Months count from 0: 2 is March.
it('dates a new record on the first day of a year that is yet to begin', () => {
  const { editor } = open({}, true, { startDate: '2090-03-21T00:00:00' });
  expect([editor.record.dateTime, editor.changedNow()]).toEqual([new Date(2090, 2, 21), false]);
});

it('goes on from the day of the record before in a year that has ended', () => {
  const { editor } = open({}, true, { startDate: '2020-03-20T00:00:00', endDate: '2021-03-20T00:00:00' });
  const last = new Date(2021, 2, 19);
  expect(editor.record.dateTime).toEqual(DateHelper.today());
  // Opened today, after the year's end, with an id: both are needed for the next record to take
  // over 19 March 2021 in place of today.
  editor['open'](new Document({ id: 7, dateTime: last }));
  editor['begin']();
  expect([editor.id, editor.record.dateTime]).toEqual([0, last]);
  // A page that was left open over the last night has nothing to catch up with.
  Object.assign(editor.record, { id: 8 });
  // With the opening day set back to 19 March 2021, before the end of the year, the record counts
  // as opened while the year still ran, and the next one gets today's date.
  Object.assign(editor, { openedOn: last });
  editor['begin']();
  expect(editor.record.dateTime).toEqual(DateHelper.today());
});

it('sends a right form once, however often it is saved meanwhile', () => {
  const { editor, type } = open();
  // The description is still empty, so validation stops the save before any request is made.
  editor.save();
  expect(editor.sent).toHaveLength(0);

  type('Rent');
  editor.save();
  type('Rent of May');
  // Stopped by `loading`, as the first request has no answer yet. That answer then replaces the
  // record, 'Rent of May' included, and becomes the new snapshot.
  editor.save();
  expect(editor.sent).toHaveLength(1);

  editor.sent[0].next(new Document({ id: 7, number: 3, description: 'Rent' }));
  editor.sent[0].complete();
  expect([editor.id, editor.initialNumber, editor.loading, editor.changedNow()]).toEqual([7, 3, false, false]);
});

it('names the saved record in the address of its page, and a new one no more', () => {
  Editor.listUrl = 'documents';
  const { editor, type } = open();
  Editor.listUrl = undefined;
  const location = TestBed.inject(Location);
  // The id and the query both have to go: `/document/5?action=copy` is cut to `/document`, to
  // which the saved id 7 is added. After New the id is 0, and nothing is added.
  location.replaceState('/app/B1y1/document/5?action=copy');
  type('Rent');
  editor.save();
  editor.sent[0].next(new Document({ id: 7 }));
  editor.sent[0].complete();
  expect(location.path()).toBe('/app/B1y1/document/7');
  editor.newClick();
  expect(location.path()).toBe('/app/B1y1/document');
});

it('lets what was typed be saved anew when somebody has deleted its record meanwhile', () => {
  const { editor, type } = open();
  for (const automatic of [true, false]) {
    editor['open'](new Document({ id: 7, number: 12, stateMark: 'as read' }));
    // Has to follow `open`, which sets `automaticCode` back to true.
    editor.automaticCode = automatic;
    type('Rent');
    editor.save();
    editor.sent.at(-1)!.error(new HttpFailure(404, 'Document-Not-Found'));
    // A number that the server gave may be another document's by now.
    expect([editor.id, editor.record.number, editor.changedNow()]).toEqual([0, automatic ? 0 : 12, true]);
    expect(editor.record).toMatchObject({ stateMark: '' });
  }
});

const copied = '/app/B1y1/document/3?action=copy';
// Columns: the name, the record's id, the years still stored besides the open B1y2, the status and
// text of the refusal, and the address before and after. An empty list of years means that B1y1
// was deleted. Only the closed year keeps the copy's source in the address, with `from-year` to
// find it; in the other cases that source or record is gone.
it.each([
  [
    'a copy whose year was closed',
    0,
    [{ key: 'B1y1', closed: true }],
    400,
    'Financial-Year-Is-Closed',
    copied,
    '/app/B1y2/document/3?action=copy&from-year=B1y1',
  ],
  ['a copy whose year was deleted', 0, [], 404, 'Financial-Year-Not-Found', copied, '/app/B1y2/document'],
  [
    'a stored record that went with its year',
    7,
    [],
    404,
    'Financial-Year-Not-Found',
    '/app/B1y1/document/7',
    '/app/B1y2/document',
  ],
])('goes on in the open year with %s meanwhile', (_, id, stored, status, refusal, before, after) => {
  Editor.listUrl = 'documents';
  const { editor, type } = open();
  const location = TestBed.inject(Location);
  location.replaceState(before);
  const owing = new HttpRequest<Contact>(of(new Contact({ id: 9, balance: 5 })), throwError);
  vi.spyOn(TestBed.inject(ContactService), 'get').mockReturnValue(owing);
  editor.record.id = id;
  // So far ahead that the year is yet to begin, which makes the moved record take its first day.
  const startDate = '2999-03-21T00:00:00';
  const years = [...stored, { key: 'B1y2', name: 'Next', startDate }].map((year) => new FinancialYear(year));
  const renewed = { businessUser: editor.businessUser, years };
  vi.spyOn(TestBed.inject(BusinessService), 'loadBusinessAndYears').mockReturnValue(
    new HttpRequest(of(renewed), throwError),
  );
  const asked = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockReturnValue();
  type('Rent');
  // A copy that nobody has touched is no change yet.
  editor.showAsIs();
  editor.save();
  editor.sent[0].error(new HttpFailure(status, refusal));
  expect([editor.financialYear.key, editor.id]).toEqual(['B1y1', id]);
  // Nothing moves before the user agrees: the year and the id are checked on both sides of this
  // call.
  asked.mock.calls[0][0].onYes!();
  expect([editor.financialYear.key, editor.id, editor.record.description]).toEqual(['B1y2', 0, 'Rent']);
  expect(editor.record.dateTime).toEqual(new Date(2999, 2, 21));
  expect([location.path(), editor.debtor.contact!.balance]).toEqual([after, 5]);
  // Where the address still names the source, it brings the copy back.
  expect(editor.changedNow()).toBe(!after.includes('copy'));
  Editor.listUrl = undefined;
  expect(TestBed.inject(SessionService).getCurrentFinancialYear().value!.name).toBe('Next');
});

it('says why a record is needed no more once its year was closed, and takes it to no other', () => {
  // Once is enough, as `renewYear` reads the getter a single time. A reason here replaces the
  // question by a plain message, hence no `onYes`, and the typed text stays as an unsaved change.
  vi.spyOn(RecordEditor.prototype as any, 'staysBehind', 'get').mockReturnValueOnce('Year-Closed-Goods-Delivered');
  const { editor, type } = open();
  const years = [{ key: 'B1y1', closed: true }, { key: 'B1y2' }].map((year) => new FinancialYear(year));
  const renewed = { businessUser: editor.businessUser, years };
  vi.spyOn(TestBed.inject(BusinessService), 'loadBusinessAndYears').mockReturnValue(
    new HttpRequest(of(renewed), throwError),
  );
  const told = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockReturnValue();
  type('Rent');
  editor.save();
  editor.sent[0].error(new HttpFailure(400, 'Financial-Year-Is-Closed'));
  const [[{ text, onYes }]] = told.mock.calls;
  expect([text, onYes, editor.changedNow()]).toEqual(['Year-Closed-Goods-Delivered', undefined, true]);
});

it('compares the rows on the screen, not the lines that a save without success has written into the record', () => {
  const { editor } = open();
  // Differs from `rows`, yet the snapshot takes `transactions` from `edited`, so only the push to
  // `rows` counts.
  editor.record.transactions = [];
  expect(editor.changedNow()).toBe(false);
  editor.rows.push('tax');
  expect(editor.changedNow()).toBe(true);
});

it.each([true, false])('offers the notes and files of a saved record only with the right to view it: %s', (may) => {
  const { editor } = open({}, may);
  editor.record.id = 7;
  expect(editor.showAttached).toBe(may);
});

it('says that changes are missing before it prints a record as it is stored', () => {
  const { editor, type } = open();
  const asked = vi.spyOn(TestBed.inject(MessageBoxService), 'show').mockReturnValue();
  editor.print(false);
  expect([editor.printPopupVisible, asked.mock.calls.length]).toEqual([true, 0]);
  editor.printPopupVisible = false;
  type('Rent');
  editor.print(false);
  expect(editor.printPopupVisible).toBe(false);
  asked.mock.calls[0][0].onYes!();
  expect(editor.printPopupVisible).toBe(true);
});

it('names a refused line by its row on the screen, and keeps what was typed', () => {
  const { editor, type } = open();
  registerTexts(general);
  useTranslator(new Translator('en'));
  type('Rent');
  editor.save();
  editor.sent[0].error(new HttpFailure(400, 'Transaction-1-Bank-Required'));
  expect(document.querySelector('.lg-notice.error span')!.textContent).toBe('Row 4: select a bank.');
  expect([editor.loading, editor.changedNow()]).toEqual([false, true]);
});

// The member's own default goes before the project marked `isDefault`. One that isn't offered
// gives no project at all, and doesn't fall back to Tower. The typed case shows that a late
// default leaves an earlier change standing.
it.each([
  [{}, false, 'Tower'],
  [{ project: 'Villa' }, true, 'Villa'],
  [{ project: 'Gone' }, false, undefined],
])('gives a new record the default project of %o, which is no change and hides none', (defaults, typed, title) => {
  const { editor, type } = open(defaults);
  if (typed) type('Rent');
  editor.selectDefaultProject([
    new Project({ id: 1, title: 'Villa' }),
    new Project({ id: 2, title: 'Tower', isDefault: true }),
  ]);
  expect([editor.record.project?.title, editor.changedNow()]).toEqual([title, typed]);
});

it('leaves a default project that was put out of use before the next record', () => {
  const { editor } = open({});
  // Index 0 gives Tower the id 1 and makes it the default; Villa gets 2 and is none. A list that
  // is undefined keeps Tower, while one without Tower takes it off the new record.
  const [tower, villa] = ['Tower', 'Villa'].map((title, id) => new Project({ id: id + 1, title, isDefault: !id }));
  const begun = [[tower, villa], undefined, [villa]].map((offered) => {
    editor.selectDefaultProject(offered);
    return editor.record.project?.title;
  });
  expect(begun).toEqual(['Tower', 'Tower', undefined]);
});

// The last column is the distance in days from the new day, 15 April. A record left on the 14th
// gives -1; one set back 5 days to the 9th gives -6.
it.each([
  ['an untouched new record', () => {}, 0],
  ['one that somebody has begun', ({ record }: Editor) => (record.description = 'Rent'), -1],
  ['one with a date of its own', ({ record }: Editor) => record.dateTime.setDate(record.dateTime.getDate() - 5), -6],
  ['a stored one', ({ record }: Editor) => (record.id = 7), -1],
])('gives %s the date that it should have when the day turns', (_, prepare, days) => {
  vi.useFakeTimers({ now: new Date(2026, 3, 14, 20) });
  onTestFinished(() => void vi.useRealTimers());
  const { editor } = open();
  prepare(editor);
  // Makes the earlier date count as unchanged, so the record still follows the day. It keeps the
  // 9th only because that isn't the day that has passed, the 14th.
  if (days === -6) editor['resetSnapshot']();
  vi.setSystemTime(new Date(2026, 3, 15, 8));
  document.dispatchEvent(new KeyboardEvent('keydown'));
  expect(DateHelper.daysDifference(editor.record.dateTime, new Date())).toBe(days);
});

it.each<[string, (editor: Editor) => void]>([
  ['new', (editor) => editor.newClick()],
  ['stored', (editor) => editor['start'](new Document({ id: 7 }))],
])('opens a %s record with the keyboard in its first field', (_, show) => {
  const { editor } = open();
  const field = document.querySelector('input')!;
  expect(document.activeElement).toBe(field);
  // Takes away the focus from the first opening, so the last check can pass only if `show` brings
  // it back.
  field.blur();
  show(editor);
  // The focus is set after the next render, which has to be run here.
  TestBed.tick();
  expect(document.activeElement).toBe(field);
});
