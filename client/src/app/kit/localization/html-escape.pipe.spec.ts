/*
 * Checks both forms of escaping: with blanks that hold a line together, and with plain ones.
 */
import { HtmlEscapePipe } from './html-escape.pipe';

it('leaves no sign that markup could be made of', () => {
  expect(HtmlEscapePipe.fix('A & <b>')).toBe('A&nbsp;&amp;&nbsp;&lt;b&gt;');
  expect(HtmlEscapePipe.fix('\'`!@$%()=+{}[]\\/"')).toBe(
    '&#39;&#96;&#33;&#64;&#36;&#37;&#40;&#41;&#61;&#43;&#123;&#125;&#91;&#93;&#92;&#47;&quot;',
  );
  expect(new HtmlEscapePipe().transform(null)).toBe('');
});

it('lets the lines of a sentence break at the blanks of a name', () => {
  // A reference typed by somebody stays text, for its ampersand is escaped before blanks are
  // restored.
  expect(new HtmlEscapePipe().transform('A & &nbsp;<b>')).toBe('A &amp; &amp;nbsp;&lt;b&gt;');
});
