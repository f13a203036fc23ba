/*
 * Runs the chosen measurements, or all of them if none is named, against one server process
 * started for the purpose. The data comes first, then the server, whose output gives its address,
 * then the browser. Both processes are ended even when a measurement fails.
 */
import { chromium } from '@playwright/test';
import { spawn } from 'node:child_process';
import { loadavg } from 'node:os';
import { largeData } from '../../server/demo/large';
import { areaNames, measureAreas } from './area';
import { tell, tellLoad } from './figures';
import { measureFirstPage } from './first-page';
import { measureGallery } from './gallery';
import { measureLine } from './line';
import { measureScreens } from './screens';
import { measureServer } from './server';

const names = ['server', 'first-page', 'line', 'screens', 'gallery', ...areaNames];
const wanted = process.argv.slice(2);
/**
 * A misspelt name ends the run here, before data is prepared or a process started.
 */
const unknown = wanted.filter((name) => !names.includes(name));
if (unknown.length) {
  console.error(`No such figures: ${unknown.join(', ')}. There are: ${names.join(', ')}.`);
  process.exit(1);
}
/**
 * The names only choose: "gallery line" still measures the line first.
 */
const has = (name: string) => wanted.length === 0 || wanted.includes(name);

const data = await largeData('.cache/large');
/**
 * The average of the last minute, taken before the server and browser add their own load.
 */
const [load] = loadavg();
const begun = performance.now();
const server = spawn(process.execPath, ['dist/server/main.js'], {
  env: { ...process.env, LEDGORA_DATA: data.folder, LEDGORA_PORT: '0', LEDGORA_FOR_TESTS: '1' },
  stdio: ['ignore', 'pipe', 'inherit'],
});
try {
  // A promise settles once, so the exit that follows the kill at the end no longer fails anything.
  // The listener stays and keeps emptying the pipe, which could otherwise fill and block the
  // server.
  const url = await new Promise<string>((ready, fail) => {
    server.stdout.on('data', (text) => {
      const [address] = /http:\S+/.exec(String(text)) ?? [];
      if (address) ready(address);
    });
    server.on('exit', () => fail(new Error('The server did not start.')));
  });
  tell('start of the server', performance.now() - begun, 'ms', 1000);
  // Comes before the browser is launched, so the two do not compete for the processor.
  if (has('server')) await measureServer(url, server, data);
  const browser = await chromium.launch({ executablePath: process.env['LEDGORA_CHROMIUM'] || undefined });
  try {
    if (has('first-page')) await measureFirstPage(browser, url);
    if (has('line')) await measureLine(browser, url, data);
    if (has('screens')) await measureScreens(browser, url, data);
    if (has('gallery')) await measureGallery(browser);
    if (areaNames.some(has)) await measureAreas(areaNames.filter(has), { browser, url, server, data });
  } finally {
    await browser.close();
  }
} finally {
  server.kill();
}
tellLoad(load);
