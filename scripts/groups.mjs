// Says which of the built client's scripts become one file.

/** To spare a page one file, it may fetch so many bytes, before they are packed, that it has no use for. */
const fileCost = 130_000;

/** Outsiders open their pages by a link, often on a phone and always with an empty cache. */
const forOutsiders = /\/public\//;
const outsidersWeight = 150;

/** Who imports whom, and who fetches whom later, from the statistics of a build. */
export function links(outputs) {
  const of = (kind) => (file) =>
    outputs[file].imports.filter((one) => one.kind === kind && one.path in outputs).map(({ path }) => path);
  return { imports: of('import-statement'), fetches: of('dynamic-import') };
}

/** A file and all that it leads to. */
export function reach(file, next, found = new Set()) {
  if (found.has(file)) return found;
  found.add(file);
  for (const one of next(file)) reach(one, next, found);
  return found;
}

/**
 * At first the scripts that the same steps need, a step being what is fetched together, such as a page. Then two groups
 * are joined as long as that spares more than it costs. Answers lists of files, that of the first page first.
 */
export function groupScripts(outputs, main) {
  const { imports } = links(outputs);
  const steps = findSteps(outputs, main);
  const groups = new Map();
  const groupOf = new Map();
  for (const file of new Set(steps.flatMap(({ needs }) => [...needs]))) {
    // The first page fetches just its own.
    const users = steps[0].needs.has(file) ? [steps[0]] : steps.filter(({ needs }) => needs.has(file));
    const key = users.map((step) => step.file).join();
    if (!groups.has(key)) groups.set(key, { files: [], users: new Set(users), bytes: 0 });
    const group = groups.get(key);
    group.files.push(file);
    group.bytes += outputs[file].bytes;
    groupOf.set(file, group);
  }

  const next = (group) => new Set(group.files.flatMap(imports).map((file) => groupOf.get(file)));
  const leadsBack = (from, to) => [...next(from)].some((via) => via !== from && via !== to && reach(via, next).has(to));
  const has = (step, { users, files }) => users.has(step) || files.some((file) => step.there.has(file));
  /** What joining two groups costs beyond their own bytes: those who need just one now fetch what the other leads to. */
  const dragged = (a, b) => {
    const users = [...a.users].filter((step) => !b.users.has(step));
    const others = users.length > 0 ? [...reach(b, next)].filter((group) => group !== a && group !== b) : [];
    const fetched = others.flatMap((group) => users.map((step) => (has(step, group) ? 0 : step.weight * group.bytes)));
    return fetched.reduce((sum, bytes) => sum + bytes, 0);
  };
  const isWorthIt = ({ a, b, spared }) => spared > dragged(a, b) + dragged(b, a);
  const [first, ...rest] = groups.values();
  const pairsOf = (a, others) => others.map((b) => ({ a, b, spared: spare(a, b) })).filter(({ spared }) => spared > 0);
  let pairs = rest.flatMap((group, place) => pairsOf(group, rest.slice(place + 1)));
  for (;;) {
    pairs.sort((one, other) => other.spared - one.spared);
    // Files that import each other in a circle could run in the wrong order.
    const best = pairs.find((pair) => !leadsBack(pair.a, pair.b) && !leadsBack(pair.b, pair.a) && isWorthIt(pair));
    if (!best) return [first, ...rest].map(({ files }) => files);
    const { a, b } = best;
    b.files.forEach((file) => groupOf.set(file, a));
    a.files.push(...b.files);
    a.bytes += b.bytes;
    b.users.forEach((step) => a.users.add(step));
    for (const group of reach(a, next)) a.users.forEach((step) => has(step, group) || group.users.add(step));
    rest.splice(rest.indexOf(b), 1);
    const untouched = pairs.filter((pair) => ![pair.a, pair.b].some((group) => group === a || group === b));
    pairs = [
      ...untouched,
      ...pairsOf(
        a,
        rest.filter((group) => group !== a),
      ),
    ];
  }
}

/** What joining two groups spares: a file for all who need both, less the bytes that others have no use for. */
function spare(a, b) {
  let [both, onlyA, onlyB] = [0, 0, 0];
  for (const step of a.users) b.users.has(step) ? (both += step.weight) : (onlyA += step.weight);
  for (const step of b.users) onlyB += a.users.has(step) ? 0 : step.weight;
  return both * fileCost - onlyA * b.bytes - onlyB * a.bytes;
}

/** The first page, and all that scripts fetch later: which files come with it, and how often that happens. */
function findSteps(outputs, main) {
  const { imports, fetches } = links(outputs);
  /** For each step, what is always there before it. */
  const before = new Map([[main, new Set()]]);
  const open = [main];
  for (const file of open) {
    const there = new Set([...before.get(file), ...reach(file, imports)]);
    for (const step of [...reach(file, imports)].flatMap(fetches)) {
      // What is fetched from several places can count only on what is there in all of them.
      const known = before.get(step);
      const now = known ? new Set([...known].filter((one) => there.has(one))) : there;
      if (now.size === known?.size) continue;
      before.set(step, now);
      open.push(step);
    }
  }
  const steps = [...before.keys()];
  return steps.map((file) => {
    // Whoever takes a step has taken those before it too.
    const followers = steps.filter((step) => before.get(step).has(file)).length;
    const weight = (1 + followers) * (forOutsiders.test(outputs[file].entryPoint) ? outsidersWeight : 1);
    const there = before.get(file);
    return { file, weight, there, needs: new Set([...reach(file, imports)].filter((one) => !there.has(one))) };
  });
}
