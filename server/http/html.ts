/*
 * Makes HTML pages out of template literals and hands them on as file answers. Each value set into
 * a template is turned to text and escaped on its way in, and the result is wrapped in an object
 * whose class marks it as finished. So a piece built here can be set into a larger page without
 * being escaped twice, as the content is here.
 */
import type { Language } from './calls';
import { FileAnswer } from './file-answer';

/**
 * The quotes are escaped too, since values also stand inside attributes. All five characters are
 * replaced in a single pass, so the "&" of a new "&lt;" isn't escaped again.
 */
const escapes: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' };

/** Markup with everything filled in escaped, except markup made by this function; lists are joined. */
export function html(parts: TemplateStringsArray, ...values: unknown[]): Markup {
  // The items of a list are judged one by one: a list of "<" and a finished `<b>` gives "&lt;<b>".
  // Null and undefined are written out as words, so leave a place blank with an empty string.
  const text = (value: unknown): string =>
    value instanceof Markup
      ? value.text
      : Array.isArray(value)
        ? value.map(text).join('')
        : String(value).replace(/[&<>"']/g, (character) => escapes[character]);
  // `parts` holds the strings with their escapes already read, so a "\n" written in a template
  // becomes a line break.
  return new Markup(String.raw({ raw: parts }, ...values.map(text)));
}

export class Markup {
  constructor(readonly text: string) {}
}

/** A small page of the server's own, for what is no part of the client. */
export function pageAnswer(language: Language, title: string, content: Markup): FileAnswer {
  const page = html`<!doctype html>
    <html lang="${language}" dir="${language === 'fa' ? 'rtl' : 'ltr'}">
      <head>
        <meta charset="utf-8" />
        <title>${title}</title>
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <link rel="icon" type="image/svg+xml" href="/logo.svg" />
        <style>
          @font-face {
            font-family: Vazirmatn;
            src: url(/fonts/vazirmatn-cut.woff2);
            font-weight: 400 600;
          }
          body {
            font:
              14px/1.7 Vazirmatn,
              sans-serif;
            color: #1f2a37;
            background: #f3f5f8;
            margin: 40px auto;
            max-width: 720px;
            padding: 0 16px;
          }
          main,
          article {
            background: #fff;
            border: 1px solid #d9dfe7;
            border-radius: 6px;
            padding: 16px 24px;
            margin-block: 8px;
          }
          h1 {
            font-size: 18px;
          }
          p {
            white-space: pre-line;
            margin: 4px 0;
          }
          small {
            color: #5b6878;
          }
          form {
            display: inline;
          }
          button {
            font: inherit;
            padding: 4px 24px;
            border: 1px solid #304967;
            border-radius: 4px;
            background: #fff;
            color: #304967;
          }
          button.main {
            background: #304967;
            color: #fff;
          }
        </style>
      </head>
      <body>
        <h1>${title}</h1>
        ${content}
      </body>
    </html>`;
  return new FileAnswer(Buffer.from(page.text), 'text/html; charset=utf-8');
}
