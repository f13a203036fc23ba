import type { Browser, Page } from '@playwright/test';
import type { ChildProcess } from 'node:child_process';
import { existsSync, readdirSync } from 'node:fs';
import { signIn } from '../../e2e/session';
import type { LargeData } from '../../server/demo/large';
import { newPage } from './browser';
import { connect } from './calls';

/** What a file of `areas/` is given: `export default async function (bench: Bench) { … tell(…) }`. */
export interface Bench {
  /** A call in the large business. */
  call: ReturnType<typeof connect>['call'];
  /** Opens a page of the large business by its `PageUrl`, or any address that begins with "/". */
  open(path: string): Promise<Page>;
  url: string;
  server: ChildProcess;
  browser: Browser;
  data: LargeData;
}

const folder = new URL('./areas/', import.meta.url);
export const areaNames = existsSync(folder) ? readdirSync(folder).map((name) => name.replace('.ts', '')) : [];

export async function measureAreas(names: string[], running: Omit<Bench, 'call' | 'open'>): Promise<void> {
  const { browser, url, data } = running;
  process.env['LEDGORA_TEST_DATA'] = data.folder;
  const { call, close } = connect(url, data.headers);
  const page = await newPage(browser, { baseURL: url });
  await signIn(page);
  const open = async (path: string) => {
    await page.goto(path.startsWith('/') ? path : `/app/${data.year}/${path}`, { waitUntil: 'networkidle' });
    return page;
  };
  for (const name of names) {
    const { default: measure } = await import(new URL(`${name}.ts`, folder).href);
    // One area that can't be measured doesn't keep the others' figures back.
    await measure({ ...running, call, open } satisfies Bench).catch((error: unknown) => {
      process.exitCode = 1;
      console.log(`FAILED ${name}: ${error}`);
    });
  }
  close();
  await page.context().close();
}
