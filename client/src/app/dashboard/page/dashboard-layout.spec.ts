/*
 * Tests how a page's layout and `mergeTiles` together keep the work of several people on one
 * dashboard. In most tests `stored` plays the server: the send callback merges the changes into it
 * and answers with the result. Assigning `stored` directly, or opening a second layout, stands for
 * somebody else's save. The later tests hold answers back or let them fail.
 */
import { type DashboardItem, DashboardWidgetType, mergeTiles, type TileChange } from '@common/dashboard';
import { madeText } from '@common/localization/message';
import { hasUnsavedWork } from '@core/typed-work';
import { of, Subject, throwError } from 'rxjs';
import { DashboardLayout, leaveLayout, openLayout } from './dashboard-layout';

const { Note, Checks } = DashboardWidgetType;

it('saves what was done to the tiles on two pages at once', () => {
  let stored: DashboardItem[] = [];
  const open = () =>
    new DashboardLayout(structuredClone(stored), (changes) => {
      // A new tile is sent as the page's own object. Without the clones the page and the store
      // could share it, and later edits would show up in the store unsaved.
      stored = mergeTiles(stored, structuredClone(changes));
      return of(structuredClone(stored));
    });
  const first = open();
  for (const text of ['Old', 'Gone']) first.addWidget(Note, { text, size: 9 }, 2, 1);
  first.save();

  const second = open();
  second.setSettings(second.tiles[0], { ...second.tiles[0].data!.settings, text: 'New' } as object);
  second.remove(second.tiles[1]);
  second.addWidget(Checks, { days: 3 }, 3, 2);
  second.save();
  // This page still shows `Old`, but only the size differs from what it knows, so only the size is
  // sent and `New` survives.
  first.setSettings(first.tiles[0], { ...first.tiles[0].data!.settings, size: 12 } as object);
  // Moving a tile that the other page has removed must not bring it back.
  first.tiles[1].y = 4;
  first.arrange();
  first.save();

  // The ids are random, so they are blanked before the comparison.
  const told = (tiles: DashboardItem[]) => tiles.map(({ data }) => ({ ...data!.settings, id: '' }));
  expect(told(stored)).toEqual([
    { id: '', text: 'New', size: 12 },
    { id: '', days: 3 },
  ]);
  expect(told(first.tiles)).toEqual(told(stored));
});

it('keeps the lines of two people on one note, also those that are typed during a save', () => {
  const note = (text: string) => [{ rows: 2, cols: 1, data: { type: Note, settings: { id: 'n', text } } }];
  let stored: DashboardItem[] = note('Old\nLawyer');
  // Holds the answer back, so that typing can go on during the save.
  const answer = new Subject<unknown>();
  const layout = new DashboardLayout(note('Old'), (changes) => {
    stored = mergeTiles(stored, structuredClone(changes));
    return answer;
  });
  const [tile] = layout.tiles;
  const type = (text: string, shown?: object) => layout.setSettings(tile, { id: 'n', text } as object, shown);
  type('Old\nTa');
  layout.save();
  type('Old\nTap');
  // Kept from before the answer, which replaces the tile's settings: passed on below, it tells the
  // layout what the writer still had on the screen.
  const shown = tile.data!.settings;
  answer.next(structuredClone(stored));
  answer.complete();
  expect(layout.tiles).toEqual(note('Old\nLawyer\nTap'));
  // The next letter comes before the other's line is on the screen.
  type('Old\nTape', shown);
  expect(layout.tiles).toEqual(note('Old\nLawyer\nTape'));
  // The subject has completed by now, so this save ends without an answer; what counts is what was
  // sent.
  layout.save();
  expect(stored).toEqual(note('Old\nLawyer\nTape'));
});

it('removes a note only with the lines that its remover has seen', () => {
  const note = (text: string) => [{ rows: 2, cols: 1, data: { type: Note, settings: { id: 'n', text } } }];
  let stored: DashboardItem[] = note('Old');
  const layout = new DashboardLayout(note('Old'), (changes) => {
    stored = mergeTiles(stored, structuredClone(changes));
    return of(structuredClone(stored));
  });
  stored = note('Old\nTransfer 77');
  const remove = () => {
    layout.remove(layout.tiles[0]);
    layout.save();
    return [layout.tiles, stored];
  };
  // The removal goes out with `Old` as the text seen, which no longer matches, so the note stays
  // and the answer puts it back on the page. Now both lines are known there, and the second
  // removal succeeds.
  expect(remove()).toEqual([note('Old\nTransfer 77'), note('Old\nTransfer 77')]);
  expect(remove()).toEqual([[], []]);
});

it('keeps a note in which somebody goes on writing after another one has removed it', () => {
  const note = (id: string, text: string) => ({ rows: 2, cols: 1, data: { type: Note, settings: { id, text } } });
  let stored: DashboardItem[] = [note('read', 'Old'), note('written', 'Old')];
  const layout = new DashboardLayout(structuredClone(stored), (changes) => {
    stored = mergeTiles(stored, structuredClone(changes));
    return of(structuredClone(stored));
  });
  stored = [];
  layout.setSettings(layout.tiles[1], { id: 'written', text: 'Old\nTransfer 77' } as object);
  // A note that the answer lacks is dropped if its text is as last told, like `read`. `written`
  // has new text, so it gets a new id, and the second save sends it as a new tile.
  layout.save();
  layout.save();
  const texts = (tiles: DashboardItem[]) => tiles.map(({ data }) => (data!.settings as { text?: string }).text);
  expect([texts(layout.tiles), texts(stored)]).toEqual([['Old\nTransfer 77'], ['Old\nTransfer 77']]);
});

it('goes on with a line whose save was done, though its answer was lost', () => {
  const note = (text: string) => [{ rows: 2, cols: 1, data: { type: Note, settings: { id: 'n', text } } }];
  let stored: DashboardItem[] = note('Old');
  const answers = [throwError(() => new Error('No answer')), throwError(() => new Error('No answer'))];
  const layout = new DashboardLayout(note('Old'), (changes) => {
    // The merge is done before the error is returned: the server has the text, but the page does
    // not know it.
    stored = mergeTiles(stored, structuredClone(changes));
    return answers.pop() ?? of(structuredClone(stored));
  });
  for (const text of ['Old\nTa', 'Old\nTap', 'Old\nTape']) {
    layout.setSettings(layout.tiles[0], { id: 'n', text } as object);
    layout.save();
    // Somebody else's line that starts with the letters just sent. It has to stay a line of its
    // own while `Ta` grows into `Tape`.
    if (text.endsWith('Ta')) stored = note('Old\nTa\nTable');
  }
  expect(stored).toEqual(note('Old\nTape\nTable'));
  expect(layout.tiles).toEqual(stored);
});

it('sends with the next save what changed while one was under way, and what a failed one carried', () => {
  const saves: { sent: TileChange[]; answer: Subject<unknown> }[] = [];
  const layout = new DashboardLayout(null, (changes) => {
    saves.push({ sent: structuredClone(changes), answer: new Subject() });
    return saves.at(-1)!.answer;
  });
  const answer = (save: number) => {
    saves[save].answer.next(mergeTiles([], saves[save].sent));
    saves[save].answer.complete();
  };
  const note = layout.addWidget(Note, { text: '' }, 2, 1);
  layout.save();
  expect(layout.unsaved).toBe(true);
  layout.setSettings(note, { ...note.data!.settings, title: madeText('Later') });
  // Sends nothing yet, but is remembered: `answer(0)` below sets off the save that becomes
  // `saves[1]`.
  layout.save();
  expect(saves).toHaveLength(1);
  answer(0);

  saves[1].answer.error(new Error('No answer'));
  layout.save();
  answer(2);
  // Nothing has changed since, so this sends nothing and three saves remain.
  layout.save();
  expect(saves.map(({ sent }) => sent[0].data!.settings!.title)).toEqual([undefined, 'Later', 'Later']);
  expect(layout.unsaved).toBe(false);
});

it('goes on with what its owner could not save when the page was left, and asks a closing tab until that is done', () => {
  vi.useFakeTimers();
  const note = (text: string) => [{ rows: 2, cols: 1, data: { type: Note, settings: { id: 'n', text } } }];
  // Read anew through the callback at each try, so assigning it acts like another user signing in.
  let owner = 'Sara';
  const send = () => throwError(() => new Error('No answer'));
  const layout = openLayout(owner, note('Old'), send);
  layout.setSettings(layout.tiles[0], { id: 'n', text: 'Old\nTape' } as object);
  leaveLayout(() => owner, layout);
  expect(openLayout('Ali', note('Old'), send).tiles).toEqual(note('Old'));
  expect(hasUnsavedWork(true)).toBe(true);
  const healed = vi.fn(() => of(note('Old\nLawyer\nTape')));
  const opened = openLayout(owner, note('Old\nLawyer'), healed);
  expect(opened.tiles).toEqual(note('Old\nLawyer\nTape'));
  expect(hasUnsavedWork(true)).toBe(false);

  // Fails once more, so that the layout is still unsaved when it is left; the timer's tries then
  // find a server that answers.
  opened.send = send;
  leaveLayout(() => owner, opened);
  opened.send = healed;
  const saves = ['Ali', 'Sara'].map((user) => {
    owner = user;
    // Time for six tries, 10 seconds apart. None is sent while Ali is signed in; for Sara the
    // first succeeds and the next tick stops the timer, hence one call.
    vi.advanceTimersByTime(60_000);
    return [healed.mock.calls.length, hasUnsavedWork(true)];
  });
  expect(saves).toEqual([
    [0, false],
    [1, false],
  ]);
  vi.useRealTimers();
});
