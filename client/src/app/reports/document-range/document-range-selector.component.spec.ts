/*
 * Pins how typed spans and lists become a range's title. The component is made without a template,
 * so `ngOnInit` is called by hand before `parts` can be filled.
 */
import { DocumentRange } from '@core/models/document-range';
import { DocumentRangeSelectorComponent } from './document-range-selector.component';

/**
 * It holds a span and a number although it is off, so a part read in spite of that would show in
 * the title.
 */
const off = { on: false, start: 1, end: 9, text: '4' };

it.each([
  [{ on: true, start: 10, end: 20, text: '5, 7' }, { on: true, text: '15' }, ' +[10 - 20, 5, 7] -[15]'],
  [{ on: true, start: 5, end: 3, text: '8' }, off, ' +[3 - 5, 8]'],
  [{ on: true, text: '1,2,3,4,5' }, off, ' +[1, 2, 3, 4, ...]'],
  [{ on: true, text: '۱۲ 3a4-0، 100000000' }, off, ' +[12, 3, 4]'],
  [off, { on: true, start: 40, end: 50 }, ' -[40 - 50]'],
  [{ on: true, start: 5, end: null }, { on: true, end: 2 }, ' +[5 - ...] -[1 - 2]'],
  [{ on: true }, off, ''],
])('reads %o and %o as "%s"', (taken, left, title) => {
  const selector = Object.assign(new DocumentRangeSelectorComponent(), { range: new DocumentRange() });
  selector.ngOnInit();
  Object.assign(selector.parts[0], taken);
  Object.assign(selector.parts[1], left);
  selector.okClicked();
  expect([selector.range.title, selector.range.isEmpty]).toEqual([title, !title]);
});
