/*
 * Checks the pipe with numbers, and with text, which passes unchanged.
 */
import { FileSizePipe } from './file-size.pipe';

it.each([
  [500, '500 Bytes'],
  [1536, '1.5 KB'],
  [1048576, '1 MB'],
  ['unknown', 'unknown'],
])('writes %j as "%s"', (size, text) => {
  expect(new FileSizePipe().transform(size)).toBe(text);
});
