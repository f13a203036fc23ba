/*
 * Checks the marking of words in a text and the course of a search, without a server: subjects
 * stand in for the requests, so each test step decides when an answer arrives.
 */
import { Subject } from 'rxjs';
import { splitAtWords } from './highlighted.component';
import { RecordSearch, type SearchAnswer } from './record-search';

// The first two rows fix the rules for overlaps: different words that overlap join into one mark,
// while one word is sought again only behind its last hit, so the third letter of "aaa" stays
// unmarked.
it.each([
  ['abcd', ['ab', 'bc'], '[abc]d'],
  ['aaa', ['aa'], '[aa]a'],
  ['Tea and TEA', ['tea'], '[Tea] and [TEA]'],
  ['آقای ابراهیمی، نیم‌فاصله ۱۲۰', ['ابراهيمي', 'نیمفاصله', '12'], 'آقای [ابراهیمی]، [نیم‌فاصله] [۱۲]۰'],
  ['a.c (x) abc', ['.c', '(x'], 'a[.c] [(x]) abc'],
])('marks in %j the words %j', (text, words, marked) => {
  const pieces = splitAtWords(text, words).map(({ text, matched }) => (matched ? `[${text}]` : text));
  expect(pieces.join('')).toBe(marked);
});

it('asks once at a time, pages what it got, and forgets a search that was given up', () => {
  const asked: Subject<SearchAnswer>[] = [];
  const search = new RecordSearch(() => asked[asked.push(new Subject()) - 1]);
  const answer = (hits: number) => {
    asked.at(-1)!.next({ list: Array(hits).fill({}), count: 99 });
    asked.at(-1)!.complete();
  };
  // The box is still empty, so this asks nothing; of the two runs below, the second is dropped
  // because the first is under way. Hence one request in all.
  search.run();
  search.type(' tea  cup');
  search.run();
  search.run();
  answer(11);
  search.pageIndex = 1;
  expect([asked.length, search.words, search.pages, search.shown.length]).toEqual([1, ['tea', 'cup'], [0, 1], 1]);

  search.run();
  answer(10);
  // The new answer must have set the page back to 0: on page 1 a list of 10 would show nothing.
  expect([search.pages, search.shown.length]).toEqual([[], 10]);

  search.run();
  search.type('');
  // This answer comes after the box was emptied and the subscription ended, so it must not bring
  // the hits back.
  answer(3);
  expect([search.searchMode, search.loading, search.answer]).toEqual([false, false, null]);
});
