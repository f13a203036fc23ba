/*
 * Checks how `AccountListPage` carries ticks from one project's list to the next, through a small
 * subclass with fixed accounts. Its reads answer at once by `of`, so `narrow` can return the
 * ticked ids right after `updateReport`.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { Project } from '@core/models/project';
import { SessionService } from '@core/session.service';
import { of } from 'rxjs';
import type { ReportConfig } from '../frame/report-page';
import { type AccountEntry, AccountListPage } from './account-list-page';

const entries = (...ids: number[]) => ids.map((id) => ({ account: { id } }) as AccountEntry);

/** Each project has lines on other accounts. */
const accountsOf: Record<number, number[]> = { 0: [1, 2, 3, 4], 5: [1, 2], 6: [2, 3] };

@Component({ template: '' })
class Ledger extends AccountListPage<number, number> {
  protected describe(): ReportConfig<number, number[]> {
    const reads = this.reads(
      () => this.projectId,
      () => of(entries(...accountsOf[this.projectId])),
      () => of([]),
    );
    return { title: 'Ledger', filters: ['project'], rows: (all) => all, ...reads };
  }

  narrow(id: number): number[] {
    this.project = id ? new Project({ id }) : null;
    this.updateReport();
    return this.ticked.map(({ account }) => account.id);
  }
}

// In the first row, 1 and 2 are all of project 5, so under project 6 account 3 is ticked as well
// as 2. Account 4, ticked at the start, waits out of sight and returns with project 0.
it.each([
  ['all that a filter lists', 5, [1, 2], [2, 3], [1, 2, 3, 4]],
  ['some', 0, [1, 3], [3], [1, 3]],
  ['none of those in sight', 5, [], [], [4]],
])('keeps accounts ticked under another filter: %s', (_, first, ids, under, afterwards) => {
  TestBed.configureTestingModule({ providers: [provideRouter([])] });
  const year = new FinancialYear({ startDate: '2026-03-21T00:00:00', endDate: '2027-03-20T00:00:00' });
  TestBed.inject(SessionService).setCurrentBusinessUser(new BusinessUser({ business: { key: 'B1' } }), year);
  const fixture = TestBed.createComponent(Ledger);
  fixture.detectChanges();
  const page = fixture.componentInstance;
  page.tick(entries(4));
  page.narrow(first);
  // Makes the empty tick of the third row a real change, since `tick` ignores ids equal to the
  // present ones. In the second row it drops 4, which is in sight there.
  page.tick(entries(1));
  page.tick(entries(...ids));
  // The order matters: project 6 is listed before project 0.
  expect([page.narrow(6), page.narrow(0)]).toEqual([under, afterwards]);
});
