/**
 * Asks the page for a row: a new one, a copy of `oldParams`, or on phones one to edit in its place. The grid goes on
 * only when the page has put the row into `params` and set `handled`.
 */
export class GridEditRequest<R = any> {
  handled = false;
  params: R | null = null;

  constructor(readonly oldParams?: R) {}
}
