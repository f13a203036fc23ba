/**
 * What was typed for a day and can't be read as one. A table's row holds it like a day, so that the text stays in its cell
 * when the editor has gone; rules find that it is none.
 */
export class UnreadDay extends Date {
  constructor(readonly text: string) {
    super(NaN);
  }
}
