import { readSheet } from 'read-excel-file/node';
import { vi } from 'vitest';
import type { TestClient } from '../testing';
import { flatten, type Page } from './marks';
import { type Pages, painter } from './painter';

export interface Printed {
  pages: Page[];
  /** The lines of text of each page, in the order in which they were laid out. */
  texts: string[][];
  /** All lines, joined by " | ". */
  text: string;
}

async function file(client: TestClient, path: string, body: unknown, language: string): Promise<Buffer> {
  const answer = await client.send(body === undefined ? 'GET' : 'POST', path, body, { language });
  if (answer.statusCode !== 200) throw new Error(`${path}: ${answer.statusCode} ${answer.body}`);
  return answer.rawPayload;
}

/** Prints by a call and answers the pages; there are none when there is nothing to print. Tests print one at a time. */
export async function printed(client: TestClient, path: string, body: unknown, language = 'en'): Promise<Printed> {
  const pages: Page[] = [];
  async function* kept(drawn: Pages) {
    for await (const page of drawn) {
      pages.push(page);
      yield page;
    }
  }
  const draw = painter.pdf;
  const spy = vi.spyOn(painter, 'pdf').mockImplementation((title, drawn, look) => draw(title, kept(drawn), look));
  try {
    await file(client, path, body, language);
    const texts = pages.map(({ marks }) => flatten(marks).flatMap((mark) => (mark.kind === 'text' ? [mark.text] : [])));
    return { pages, texts, text: texts.flat().join(' | ') };
  } finally {
    spy.mockRestore();
  }
}

/** The rows of the spreadsheet that a call answers; without a body it is a GET. */
export async function exported(client: TestClient, path: string, body?: unknown, language = 'en') {
  const sheet = await file(client, path, body, language);
  return sheet.length ? readSheet(sheet) : [];
}
