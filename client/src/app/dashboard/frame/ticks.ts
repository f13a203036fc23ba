/** An entry of a tree with check boxes. */
export interface TickNode<K = string | number> {
  id: K;
  /** The id of the entry above; 0 at the top. */
  pid: K | 0;
  title: string;
  selected?: boolean;
  expanded?: boolean;
}

/** The ticked entries in their order; a group counts while all of its entries do. */
export function ticked<N extends TickNode>(nodes: N[]): N[] {
  const isTicked = (node: N): boolean => {
    const below = nodes.filter(({ pid }) => pid === node.id);
    return below.length > 0 ? below.every(isTicked) : !!node.selected;
  };
  return nodes.filter(isTicked);
}

/**
 * The codes to store for what is ticked, where "*" takes in everything, also what comes later. Who sees only some of the
 * entries leaves the others as they were chosen: a tick for all of his or her own doesn't choose them, and none that is
 * taken off drops them where they are chosen by "*" alone.
 */
export function tickedCodes(nodes: (TickNode & { code: string })[], stored: string[], seesAll: boolean): string[] {
  const codes = ticked(nodes).map(({ code }) => code);
  if (seesAll) return codes;
  const unseen = stored.filter((code) => !nodes.some((node) => node.code === code));
  if (stored.includes('*') && !unseen.length) return stored;
  return [...codes.filter((code) => code !== '*' || stored.includes(code)), ...unseen];
}
