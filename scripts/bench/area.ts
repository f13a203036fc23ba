import type { Browser, Page } from '@playwright/test';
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
  browser: Browser;
  data: LargeData;
}

const folder = new URL('./areas/', import.meta.url);
export const areaNames = existsSync(folder) ? readdirSync(folder).map((name) => name.replace('.ts', '')) : [];

export async function measureAreas(names: string[], browser: Browser, url: string, data: LargeData): Promise<void> {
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
    await measure({ call, open, url, browser, data } satisfies Bench).catch((error: unknown) => {
      process.exitCode = 1;
      console.log(`FAILED ${name}: ${error}`);
    });
  }
  close();
  await page.context().close();
}
