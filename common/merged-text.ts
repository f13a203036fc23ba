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

/** The lines without the others, each of which is left out as often as it stands there. */
function without(lines: string[], others: string[]): string[] {
  const left = [...others];
  return lines.filter((line) => {
    const place = left.indexOf(line);
    if (place >= 0) left.splice(place, 1);
    return place < 0;
  });
}

/**
 * A stored text with what somebody has typed, who knew it as `before`. Where another person has written in the same
 * place meanwhile, the lines of both stay. What the typist has `sent` before without an answer may be stored or not.
 */
export function mergedText(before: string, stored: string, typed: string, sent: string[] = []): string {
  const [known, now, own] = [before, stored, typed].map((text) => text.split('\n'));
  const old =
    sent
      .map((text) => text.split('\n'))
      .findLast((lines) => {
        const added = without(lines, known);
        return added.length > 0 && without(added, now).length === 0;
      }) ?? known;
  const mine = changeOf(old, own);
  const other = changeOf(old, now);
  const [isAbove, isBelow] = [mine.to <= other.from, mine.from >= other.to];
  if (isAbove !== isBelow) {
    const moved = isBelow ? now.length - old.length : 0;
    now.splice(mine.from + moved, mine.to - mine.from, ...mine.lines);
    return now.join('\n');
  }
  const from = Math.min(mine.from, other.from);
  const behind = old.length - Math.max(mine.to, other.to);
  const [was, theirs, typedThere] = [old, now, own].map((lines) => lines.slice(from, lines.length - behind));
  const lines = [...without(theirs, without(was, typedThere)), ...without(typedThere, was)];
  now.splice(from, theirs.length, ...lines);
  return now.join('\n');
}
