/** A change of a text: the lines from one place to another have given way to these. */
interface Change {
  from: number;
  to: number;
  lines: string[];
}

function changeOf(old: string[], now: string[]): Change {
  const least = Math.min(old.length, now.length);
  let from = 0;
  while (from < least && old[from] === now[from]) from++;
  let behind = 0;
  while (behind < least - from && old.at(-1 - behind) === now.at(-1 - behind)) behind++;
  return { from, to: old.length - behind, lines: now.slice(from, now.length - behind) };
}

/**
 * A stored text with what somebody has typed, who knew it as `before`. Where another person has written in the same
 * place meanwhile, the lines of both stay.
 */
export function mergedText(before: string, stored: string, typed: string): string {
  if (stored === before) return typed;
  const [old, now] = [before.split('\n'), stored.split('\n')];
  const own = changeOf(old, typed.split('\n'));
  const other = changeOf(old, now);
  const moved = now.length - old.length;
  const [isAbove, isBelow] = [own.to <= other.from, own.from >= other.to];
  if (isAbove !== isBelow) {
    now.splice(own.from + (isBelow ? moved : 0), own.to - own.from, ...own.lines);
    return now.join('\n');
  }
  const from = Math.min(own.from, other.from);
  const to = Math.max(own.to, other.to) + moved;
  const gone = old.slice(own.from, own.to).filter((line) => !own.lines.includes(line));
  const lines = now.slice(from, to).filter((line) => !gone.includes(line));
  for (const line of own.lines.filter((one) => one && !lines.includes(one))) {
    // A line that goes on from a stored one was sent before, half written.
    const begun = lines.findIndex((one) => one && !old.includes(one) && line.startsWith(one));
    lines.splice(begun < 0 ? lines.length : begun, begun < 0 ? 0 : 1, line);
  }
  now.splice(from, to - from, ...lines);
  return now.join('\n');
}
