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
