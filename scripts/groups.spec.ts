/*
 * Checks the grouping of scripts on small invented builds. A helper turns a short notation into
 * the statistics the grouping reads, and gives each group back as a string of its files' names.
 * Two tests have results that can be worked out by hand; the third looks for circles in a larger,
 * regular graph.
 */
import { expect, it } from 'vitest';

/**
 * The path is computed, so TypeScript does not look for types of the script and takes it as any.
 */
const { groupScripts } = await import(String(new URL('groups.mjs', import.meta.url)));

/** Scripts with their size in kB, what they import and what they fetch later. */
type Scripts = Record<string, [size: number, imports?: string, fetches?: string]>;

/**
 * Every name must be a single character, since lists of names are written as one string and split
 * by character.
 */
function groups(scripts: Scripts): string[] {
  const links = (names: string, kind: string) => [...names].map((path) => ({ path, kind }));
  const outputs = Object.fromEntries(
    Object.entries(scripts).map(([name, [size, imports = '', fetches = '']]) => [
      name,
      { bytes: size * 1000, imports: [...links(imports, 'import-statement'), ...links(fetches, 'dynamic-import')] },
    ]),
  );
  return groupScripts(outputs, 'm').map((files: string[]) => files.toSorted().join(''));
}

it('keeps the first page and large things apart, and joins what is small or shared', () => {
  const found = groups({
    m: [100, 'n', 'pqr'],
    n: [1],
    p: [200, 'xyl'],
    q: [200, 'xys'],
    r: [200, 'xys'],
    x: [9],
    y: [9],
    s: [20],
    l: [900],
  });
  // x and y start as one group of 18 kB, used by p, q and r; s is used by q and r. Joining them
  // spares two files, 260,000, and costs p 20,000 bytes. Joining q with s would spare 130,000 but
  // cost r 200,000.
  expect(found.toSorted()).toEqual(['lp', 'mn', 'q', 'r', 'sxy']);
});

it('joins nothing that would lead a page to large things it has no use for', () => {
  const found = groups({
    m: [100, '', 'prstuv'],
    p: [200, 'x'],
    ...Object.fromEntries([...'rst'].map((page) => [page, [200, 'xy']])),
    ...Object.fromEntries([...'uv'].map((page) => [page, [200, 'l']])),
    x: [9],
    y: [200, 'l'],
    l: [900],
  });
  // Joining x and y looks worth 3 * 130,000 - 200,000 = 190,000. But p, which needs only x, would
  // then also fetch l through y, 900,000 bytes, so x stays alone.
  expect(found).toContain('x');
});

it('never lets two files need each other: their scripts could run in the wrong order', () => {
  const names = Array.from({ length: 60 }, (_, place) => (place ? String.fromCodePoint(0x4e00 + place) : 'm'));
  const pages = names.slice(1, 20).join('');
  // Each script imports some of those behind it.
  const scripts = names.map((name, place) => {
    // Only scripts from 20 on are imported, and only by earlier ones, so the input has no circle.
    // Script 1, for instance, imports 24, 35, 46 and 57.
    const imports = names.filter((_, other) => other > Math.max(place, 19) && (place * 7 + other * 13) % 11 === 0);
    return [name, [1 + ((place * 37) % 90), place ? imports.join('') : '', place ? '' : pages]] as const;
  });
  const found = groups(Object.fromEntries(scripts) as unknown as Scripts);
  const groupOf = (name: string) => found.findIndex((files) => files.includes(name));
  const next = (group: number) =>
    [...found[group]]
      .flatMap((name) => [...scripts[names.indexOf(name)][1][1]].map(groupOf))
      .filter((one) => one !== group);
  // The set of visited groups ends the search even if there is a circle.
  const leadsTo = (from: number, to: number, seen = new Set<number>()): boolean =>
    next(from).some((one) => one === to || (!seen.has(one) && leadsTo(one, to, seen.add(one))));
  // Without this, a result that joined hardly anything would pass the check for circles too.
  expect(found.length).toBeLessThan(40);
  expect(found.filter((_, group) => leadsTo(group, group))).toEqual([]);
});
