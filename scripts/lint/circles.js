import { readFileSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { pathOf, root, target } from './arrows.js';

/** Imports that are loaded with the file: those of types alone and those by `import()` make no circle. */
const loaded = /^(?:import|export)\s+(?!type\b)(?:[^;'=]*?\sfrom\s+)?'([^']+)';/gm;
/** On the server those of types count too: who reads one file of a circle has to read them all. */
const written = /^(?:import|export)\s+(?:[^;'=]*?\sfrom\s+)?'([^']+)';/gm;
const isOnServer = (path) => path.startsWith('server/');
const known = new Map();

function importsOf(path) {
  const file = join(root, `${path}.ts`);
  const mtimeMs = statSync(file, { throwIfNoEntry: false })?.mtimeMs;
  if (!mtimeMs) return [];
  if (known.get(path)?.mtimeMs !== mtimeMs) {
    const imports = readFileSync(file, 'utf8').matchAll(isOnServer(path) ? written : loaded);
    const paths = [...imports].map(([, source]) => target(file, source));
    known.set(path, { mtimeMs, paths: paths.filter(Boolean) });
  }
  return known.get(path).paths;
}

/** The files by which one leads to another, past those that are known to lead nowhere; null when none do. */
function way(from, to, seen) {
  if (from === to) return [to];
  if (seen.has(from)) return null;
  seen.add(from);
  for (const next of importsOf(from)) {
    const rest = way(next, to, seen);
    if (rest) return [from, ...rest];
  }
  return null;
}

/** Refuses files that import each other in a circle: it builds, and then fails with whichever is loaded first. */
export default {
  meta: { type: 'problem', schema: [], messages: { circle: 'A circle of files: {{files}}' } },
  create(context) {
    const file = context.physicalFilename ?? context.filename;
    const own = pathOf(file).replace(/\.ts$/, '');
    const seen = new Set();
    const check = (node) => {
      const ofTypes = node.importKind === 'type' || node.exportKind === 'type';
      if (!node.source || (ofTypes && !isOnServer(own))) return;
      const path = target(file, node.source.value);
      const files = path && way(path, own, seen);
      if (files) context.report({ node, messageId: 'circle', data: { files: files.join(' → ') } });
    };
    return { ImportDeclaration: check, ExportNamedDeclaration: check, ExportAllDeclaration: check };
  },
};
