// Joins the built client's hundreds of scripts into few: over a long line, each file costs more than its bytes.
import { rm, writeFile } from 'node:fs/promises';
import { createRequire } from 'node:module';
import { join, relative } from 'node:path';
import { pathToFileURL } from 'node:url';
import { groupScripts, links, reach } from './groups.mjs';

// The bundler that the client's own build uses, so that there is never a second version of it.
const build = createRequire(createRequire(import.meta.url).resolve('@angular/build'));
const { rolldown } = await import(pathToFileURL(build.resolve('rolldown')));

/**
 * Joins the scripts in a folder, as the build's statistics describe them, and answers the name of the first one. Where a
 * script fetches another, it now fetches at once all that this one needs.
 */
export async function joinScripts(folder, { outputs }, main) {
  const scriptOf = (id) => relative(folder, id);
  const groupOf = new Map();
  groupScripts(outputs, main).forEach((files, place) => files.forEach((file) => groupOf.set(file, `${place}`)));
  let imports;
  const bundle = await rolldown({
    input: join(folder, main),
    preserveEntrySignatures: false,
    plugins: [
      {
        name: 'at-once',
        renderChunk(code, chunk, _, { chunks }) {
          imports ??= findImports(Object.values(chunks), scriptOf, outputs);
          return importAll(chunk, imports) + fetchAtOnce(keepFetching(code), chunk, imports);
        },
      },
    ],
  });
  const { output } = await bundle.generate({
    minify: { mangle: false, compress: false },
    chunkFileNames: 'chunk-[hash].js',
    codeSplitting: { includeDependenciesRecursively: false, groups: [{ name: (id) => groupOf.get(scriptOf(id)) }] },
  });
  await bundle.close();
  await Promise.all([...groupOf.keys()].map((file) => rm(join(folder, file))));
  // The entry has no code of its own: it only names the file in which that lies.
  const [entry, ...files] = output;
  await Promise.all(files.map(({ fileName, code }) => writeFile(join(folder, fileName), code)));
  return entry.imports[0];
}

/** For each joined file, the others that it needs: also those whose scripts only have to run, which no name is taken of. */
function findImports(chunks, scriptOf, outputs) {
  const scripts = (chunk) => chunk.moduleIds.map(scriptOf).filter((script) => script in outputs);
  const fileOf = new Map(chunks.flatMap((chunk) => scripts(chunk).map((script) => [script, chunk.fileName])));
  const all = chunks.map((chunk) => {
    const needed = scripts(chunk).flatMap(links(outputs).imports);
    const files = new Set([...chunk.imports, ...needed.map((script) => fileOf.get(script))]);
    return [chunk.fileName, [...files].filter((file) => file && file !== chunk.fileName)];
  });
  const byFile = new Map(all);
  return (file) => byFile.get(file);
}

/** The bundler leaves out imports that bring no names. */
function importAll({ fileName, imports: named }, imports) {
  const unnamed = imports(fileName).filter((file) => !named.includes(file));
  return unnamed.map((file) => `import "./${file}";`).join('');
}

/** The framework fetches what a later part of a page needs only once. The client's `later-parts.ts` goes on trying. */
export const keepFetching = (code) =>
  code.replace(/\bPromise\.allSettled\(([\w$]+)\(\)\)/, 'Promise.allSettled(keepFetching($1)())');

/** The browser learns what a script needs only when it has that script, so whoever fetches it names all of it. */
function fetchAtOnce(code, { fileName }, imports) {
  const there = reach(fileName, imports);
  return code.replace(/\bimport\("\.\/([^"]+)"\)/g, (found, file) => {
    const missing = [...reach(file, imports)].filter((one) => !there.has(one));
    if (missing.length < 2) return found;
    return `Promise.all([${missing.map((one) => `import("./${one}")`)}]).then((all)=>all[0])`;
  });
}
