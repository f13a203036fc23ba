/*
 * Tests `ReportPage` through a small report of plain numbers whose answers are given by hand. Each
 * read leaves a `Subject` in `reads`, so a test decides when and in which order answers arrive or
 * fail. `open` prepares the translator, route, memory and session, then renders the page, which
 * starts read 0.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRoute, convertToParamMap } from '@angular/router';
import { Translator, useTranslator } from '@common/localization/translator';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { Project } from '@core/models/project';
import { SessionService } from '@core/session.service';
import { ListMemory } from '@shared/object-list/list-memory';
import { Subject } from 'rxjs';
import { ReportChoice } from './report-choice';
import { type ReportConfig, ReportPage } from './report-page';

@Component({ template: '' })
class Numbers extends ReportPage<number> {
  readonly type = new ReportChoice('View', ['All', 'Other']);
  readonly reads: Subject<number[]>[] = [];

  protected describe(): ReportConfig<number, number[]> {
    return {
      title: 'Number',
      filters: [this.type],
      type: this.type,
      // `push` returns the new length, so the index is that of the subject just added: the first
      // read gets `reads[0]`.
      read: () => this.reads[this.reads.push(new Subject()) - 1],
      // Entry 0 keeps all rows and entry 1 the odd ones. The choice is applied here and not in
      // `read`, so changing it needs no new answer.
      rows: (all) => all.filter((number) => !this.type.value || number % 2),
    };
  }

  answer(read: number, rows: number[]): void {
    this.reads[read].next(rows);
    this.reads[read].complete();
  }

  /**
   * Another project changes what the server is asked, so this starts a new read.
   */
  ask(projectId: number): void {
    this.project = new Project({ id: projectId });
    this.updateReport();
  }
}

function open(query = {}, left?: object) {
  // Must come before the component is created, because `ReportChoice` translates its entries in
  // its constructor.
  useTranslator(new Translator('en'));
  const route = { snapshot: { paramMap: convertToParamMap({}), queryParamMap: convertToParamMap(query) } };
  TestBed.configureTestingModule({ providers: [{ provide: ActivatedRoute, useValue: route }] });
  vi.spyOn(TestBed.inject(ListMemory), 'recall').mockReturnValue(left);
  const year = new FinancialYear({ startDate: '2026-03-21T00:00:00', endDate: '2027-03-20T00:00:00' });
  TestBed.inject(SessionService).setCurrentBusinessUser(new BusinessUser({ business: { key: 'B1' } }), year);
  const fixture = TestBed.createComponent(Numbers);
  fixture.detectChanges();
  return fixture.componentInstance;
}

// Months count from 0, so May and June are 4 and 5. Unusable values fall back to no project, the
// first entry and the year's own dates, both of which lie in March, month 2.
it.each([
  [{ project: '7', type: '1', 'date-range': `${+new Date(2026, 4, 1)}-${+new Date(2026, 5, 2)}` }, [7, 1, 4, 5]],
  [{ project: 'x', type: '9', 'date-range': 'soon' }, [0, 0, 2, 2]],
])('takes its filters from the address %j', (query, expected) => {
  const { projectId, type, start, end } = open(query);
  expect([projectId, type.value, start.getMonth(), end.getMonth()]).toEqual(expected);
});

it('stands as it was left when somebody comes back, whatever the address says', () => {
  // No end was left, so the year's end in March stands beside the remembered start in July.
  const left = { filters: { project: new Project({ id: 9 }), start: new Date(2026, 6, 3) }, choices: [1] };
  const { projectId, type, start, end } = open({ project: '7', type: '0' }, left);
  expect([projectId, type.value, start.getMonth(), end.getMonth()]).toEqual([9, 1, 6, 2]);
});

it('reads only when what the server is asked has changed', () => {
  const page = open();
  page.answer(0, [1, 2, 3]);
  page.type.choose(1);
  // Read 0 is still the only one, yet the rows shrink from 1, 2, 3 to 1, 3.
  page.updateReport();
  expect([page.dataSource, page.reads.length, page.loading]).toEqual([[1, 3], 1, false]);
});

it('folds the filters of a phone before the rows come, so that none of them moves up later', () => {
  // Set on the prototype before `open`, since the page is created and rendered in there.
  vi.spyOn(Numbers.prototype, 'mayFold', 'get').mockReturnValue(true);
  const page = open();
  expect([page.filtersFolded, page.initializing]).toEqual([true, true]);
});

it('drops an answer that a newer read has overtaken', () => {
  const page = open();
  page.ask(5);
  // The newer read answers first; the late answer to read 0 must then not replace its rows.
  page.answer(1, [5]);
  page.answer(0, [1]);
  expect(page.dataSource).toEqual([5]);
});

it('shows no old rows after a failure, asks again for the same, and calls nothing empty before the answer', () => {
  const page = open();
  page.answer(0, [1]);
  page.ask(5);
  page.reads[1].error(new Error());
  expect([page.dataSource, page.failed, page.loading, page.printable]).toEqual([[], true, false, false]);
  // The project is the same as in the failed read, but a failure doesn't count as answered, so
  // read 2 starts.
  page.ask(5);
  expect([page.failed, page.initializing]).toEqual([false, true]);
  page.answer(2, [5]);
  expect([page.dataSource, page.initializing, page.printable]).toEqual([[5], false, true]);
});
