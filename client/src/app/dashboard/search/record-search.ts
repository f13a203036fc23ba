import type { Observable, Subscription } from 'rxjs';
import type { SearchResult } from './search-result';

export interface SearchAnswer {
  list: SearchResult[];
  /** The number of hits, listed or not. */
  count: number;
}

const perPage = 10;

/** The state of the search: the text in the box, and what was last found. */
export class RecordSearch {
  searchTerm = '';
  /** The words of the last answer. */
  words: string[] = [];
  answer: SearchAnswer | null = null;
  pageIndex = 0;
  private running: Subscription | null = null;

  constructor(private readonly ask: (terms: string) => Observable<SearchAnswer>) {}

  get searchMode(): boolean {
    return this.searchTerm !== '';
  }

  get loading(): boolean {
    return this.running?.closed === false;
  }

  /** The pages of hits; none while all fit on one. */
  get pages(): number[] {
    const length = Math.ceil((this.answer?.list.length ?? 0) / perPage);
    return length > 1 ? Array.from({ length }, (_, page) => page) : [];
  }

  get shown(): SearchResult[] {
    return this.answer?.list.slice(this.pageIndex * perPage, (this.pageIndex + 1) * perPage) ?? [];
  }

  /**
   * Searches for the typed text. The last hits stay while more is typed; an empty box ends the search, also one that is
   * under way.
   */
  type(text: string | null): void {
    this.searchTerm = text ?? '';
    if (this.searchMode) return;
    this.running?.unsubscribe();
    this.answer = null;
  }

  run(): void {
    const terms = this.searchTerm;
    if (this.loading || !terms) return;
    this.running = this.ask(terms).subscribe((answer) =>
      Object.assign(this, { answer, words: terms.split(' ').filter(Boolean), pageIndex: 0 }),
    );
  }
}
