/*
 * Runs `marked` on stored, copied, reloaded and foreign records; a mark counts only together with
 * its id.
 */
import { marked } from './random-id';

it('leaves a mark with its record in this tab, and gives a copy or what another tab has brought along a new one', () => {
  const stored = marked({ id: 7, stateMark: 'as read' });
  const copy = marked({ ...stored, id: 0 });
  expect([copy.requestMark === stored.requestMark, copy.stateMark]).toEqual([false, '']);
  // After the JSON round trip mark and id still match the map, so nothing changes.
  expect(marked(JSON.parse(JSON.stringify(copy)))).toEqual(copy);
  const brought = marked({ ...stored, requestMark: 'of another tab' });
  expect([brought.requestMark === 'of another tab', brought.stateMark]).toEqual([false, 'as read']);
});
