import '@angular/compiler';
import { Injector, runInInjectionContext } from '@angular/core';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { beforeAll, expect, it, vi } from 'vitest';
import { described } from '../common/calls/described';
import { calls } from '../server/http/calls';
import { testServer } from '../server/testing';

// The one test that sees both sides: it runs each operation of the client's services and looks its path up at the server.

const app = join(import.meta.dirname, '../client/src/app');

/** Stands for any argument: whatever is read from it or done with it gives itself, and as a text it is "1". */
const anything: any = new Proxy(() => {}, {
  get: (_, name) =>
    name === Symbol.toPrimitive ? () => 1 : name === Symbol.iterator ? [][Symbol.iterator].bind([]) : anything,
  apply: () => anything,
});

function operationsOf(service: object): string[] {
  if (service === Object.prototype) return [];
  const own = Object.entries(Object.getOwnPropertyDescriptors(service));
  return [
    ...own.filter(([name, { value }]) => name !== 'constructor' && value instanceof Function).map(([name]) => name),
    ...operationsOf(Object.getPrototypeOf(service)),
  ];
}

// The calls are there as soon as a server has started.
beforeAll(async () => (await testServer()).close());

it('has a route on the server for every call of the client’s services', async () => {
  const routes = calls.map(({ method, path }) => new RegExp(`^${method} ${path.replace(/:\w+/g, '[^/]+')}(\\?.*)?$`));

  vi.stubGlobal('window', globalThis);
  vi.stubGlobal('document', { getElementById: () => null });
  const files = readdirSync(app, { recursive: true, encoding: 'utf8' }).filter((name) => name.endsWith('.service.ts'));
  const sources = files.map((name) => readFileSync(join(app, name), 'utf8'));
  const bases = ['entity-api.ts', 'file-api.ts']
    .map((name) => readFileSync(join(app, 'core/api', name), 'utf8'))
    .join();
  const { HttpService } = await import(/* @vite-ignore */ join(app, 'core/http.service.ts'));

  let asked: string[] = [];
  const record = (method: string) => (path: string) => (asked.push(`${method} ${path}`), anything);
  const http = { get: record('GET'), download: record('GET'), delete: record('DELETE') };
  const useValue = new Proxy(http, {
    get: (known: any, name: string) => known[name] ?? (/post|upload/i.test(name) ? record('POST') : undefined),
  });
  const injector = Injector.create({
    providers: [{ provide: HttpService, useValue }],
    parent: { get: () => anything },
  });

  const missing: string[] = [];
  let found = 0;
  for (const [place, file] of files.entries()) {
    if (!/extends \w+Api\b|inject\(HttpService\)|caller\(\)/.test(sources[place])) continue;
    for (const [name, Service] of Object.entries<any>(await import(/* @vite-ignore */ join(app, file)))) {
      if (!name.endsWith('Service') || sources[place].includes(`abstract class ${name}`)) continue;
      const service = runInInjectionContext(injector, () => new Service());
      for (const operation of operationsOf(service)) {
        if (new RegExp(`(private|protected) (async |override |readonly )?${operation}\\b`).test(sources[place] + bases))
          continue;
        asked = [];
        try {
          await Promise.race([service[operation](...Array.from({ length: 16 }, () => anything)), null]);
        } catch {
          // It wants real arguments; what it has asked for until then is looked up all the same.
        }
        found += asked.length;
        // Where an argument names the operation, the pages that give it are walked instead.
        // The compiler knows what a described call is given; here it gets anything.
        const fixed = asked.filter(
          (call) => !/^\w+ \w+\/(1|undefined)/.test(call) && !(call.split(' ')[1] in described),
        );
        missing.push(
          ...fixed
            .filter((call) => !routes.some((route) => route.test(call)))
            .map((call) => `${name}.${operation}: ${call}`),
        );
      }
    }
  }
  expect(found).toBeGreaterThan(300);
  expect(missing).toEqual([]);
});

it('answers every call that is described for both sides', () => {
  const answered = new Set(calls.map(({ method, path }) => `${method} ${path}`));
  const asked = Object.entries(described).map(([path, { body }]) => `${body ? 'POST' : 'GET'} ${path}`);
  expect(asked.filter((call) => !answered.has(call))).toEqual([]);
});
