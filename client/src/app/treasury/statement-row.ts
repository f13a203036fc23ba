import { inject, Injectable } from '@angular/core';
import { Router } from '@angular/router';
import { StatementEntry } from '@core/models/statement-entry';

/** The row of a bank's statement that the address hands over, for as long as it isn't in the books. */
@Injectable({ providedIn: 'root' })
export class StatementRow {
  private readonly router = inject(Router);

  get entry(): StatementEntry | null {
    const text = this.text;
    return text ? StatementEntry.parse(text) : null;
  }

  /**
   * Once the row is booked, neither New nor reloading the page may begin from it again: the money would be booked
   * twice. The router goes back to the address that it knows; `renewAddress` then names the new record again.
   */
  recorded(renewAddress = () => {}): void {
    if (!this.text) return;
    const address = { queryParams: { st_data: null }, queryParamsHandling: 'merge', replaceUrl: true } as const;
    void this.router.navigate([], address).then((isThere) => isThere && renewAddress());
  }

  private get text(): string | null {
    return this.router.routerState.snapshot.root.queryParamMap.get('st_data');
  }
}
