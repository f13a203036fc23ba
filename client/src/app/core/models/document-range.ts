/** The highest number that a document can have. As the end of a span it leaves that open. */
export const highestNumber = 99_999_999;

/** The journal documents that count, by their numbers: a span and a list to take, a span and a list to leave out. */
export class DocumentRange {
  /** The span of numbers to take needs both its ends; 0 is none. */
  start = 0;
  end = 0;
  numbers: number[] = [];
  exceptStart = 0;
  exceptEnd = 0;
  exceptNumbers: number[] = [];

  empty(): void {
    Object.assign(this, new DocumentRange());
  }

  get hasContains(): boolean {
    return this.start * this.end > 0 || this.numbers.length > 0;
  }

  get hasNotContains(): boolean {
    return this.exceptStart * this.exceptEnd > 0 || this.exceptNumbers.length > 0;
  }

  get isEmpty(): boolean {
    return !this.hasContains && !this.hasNotContains;
  }

  /** The range as a text: " +[10 - 20, 25] -[15]" */
  get title(): string {
    return (
      partTitle('+', this.start, this.end, this.numbers) +
      partTitle('-', this.exceptStart, this.exceptEnd, this.exceptNumbers)
    );
  }
}

/** The range of all documents of a year: most reads of its lines begin with it. */
export const allDocuments = {
  includeOpeningDocument: true,
  includeClosingDocument: true,
  afterClosingTemporaryAccounts: false,
  documentRange: null,
};
/** The range without closing documents, with which every account of a closed year would stand at nothing. */
export const beforeClosing = { ...allDocuments, includeClosingDocument: false };

const mostShown = 4;

function partTitle(sign: string, start: number, end: number, numbers: number[]): string {
  const pieces = [
    ...(start * end > 0 ? [`${start} - ${end < highestNumber ? end : '...'}`] : []),
    ...numbers.slice(0, mostShown),
    ...(numbers.length > mostShown ? ['...'] : []),
  ];
  return pieces.length ? ` ${sign}[${pieces.join(', ')}]` : '';
}
