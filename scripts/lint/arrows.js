import { dirname, relative, resolve, sep } from 'node:path';
import { fileURLToPath } from 'node:url';

export const root = resolve(dirname(fileURLToPath(import.meta.url)), '../..');
const aliases = {
  '@common/': 'common/',
  '@kit/': 'client/src/app/kit/',
  '@core/': 'client/src/app/core/',
  '@shared/': 'client/src/app/shared/',
  '@app/': 'client/src/app/',
};
/** What each layer may import besides itself. */
const allowed = {
  common: [],
  server: ['common'],
  kit: ['common'],
  core: ['kit', 'common'],
  shared: ['core', 'kit', 'common'],
  area: ['area', 'shared', 'core', 'kit', 'common'],
  e2e: ['common'],
};

/** The folders of the server, the lowest first. Those of one floor stand side by side. */
const floors = [
  ['settings', 'texts'],
  ['store'],
  ['http', 'signin', 'pictures'],
  ['records'],
  ['kinds'],
  ['ledger'],
  ['stock'],
  ['print', 'outside'],
  ['areas'],
];

/** The highest floor is that of the files that start the server, of the demo company, and of tests everywhere. */
function floorOf(path) {
  const folder = path.split('/')[1].replace(/\.ts$/, '');
  const floor = /(\.spec|testing)(\.ts)?$/.test(path) ? -1 : floors.findIndex((folders) => folders.includes(folder));
  return { layer: 'server', folder, floor: floor < 0 ? floors.length : floor };
}

/** The layer of a file below the root; null for files that hold the others together (routes, scripts). */
export function layerOf(path) {
  const [top, , , folder, file] = path.split('/');
  if (top === 'server') return floorOf(path);
  if (top === 'common' || top === 'e2e') return { layer: top };
  if (!path.startsWith('client/src/app/') || file === undefined) return null;
  if (folder === 'kit' || folder === 'core' || folder === 'shared') return { layer: folder };
  return { layer: 'area', area: folder };
}

export const pathOf = (file) => relative(root, file).split(sep).join('/');

export function target(from, source) {
  if (source.startsWith('.')) return pathOf(resolve(dirname(from), source));
  const alias = Object.keys(aliases).find((name) => source.startsWith(name));
  return alias ? aliases[alias] + source.slice(alias.length) : null;
}

/** Refuses imports against the direction common <- kit <- core <- shared <- areas, and up the floors of the server. */
export default {
  meta: { type: 'problem', schema: [], messages: { against: '{{from}} may not import from {{to}}: {{path}}' } },
  create(context) {
    const file = context.physicalFilename ?? context.filename;
    const from = layerOf(pathOf(file));
    if (!from) return {};
    const check = (node) => {
      if (typeof node.source?.value !== 'string') return;
      const path = target(file, node.source.value);
      if (!path) return;
      const to = layerOf(path);
      if (!to || (to.layer === from.layer && to.area === from.area && !(to.floor > from.floor))) return;
      if (allowed[from.layer].includes(to.layer)) return;
      const name = ({ layer, area, folder }) => area ?? folder ?? layer;
      context.report({ node, messageId: 'against', data: { from: name(from), to: name(to), path } });
    };
    return {
      ImportDeclaration: check,
      ImportExpression: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
    };
  },
};
