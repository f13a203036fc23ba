/*
 * Checks that project selects share one loaded list while the entry for "No project" stays with
 * the select that asked for it. Three selects are made in turn in one test bed over a fake service
 * that counts its calls.
 */
import { TestBed } from '@angular/core/testing';
import { ProjectService } from '@core/api/project.service';
import { HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { Project } from '@core/models/project';
import { provideKit } from '@kit/provide-kit';
import { firstValueFrom, of } from 'rxjs';
import { ProjectSelectComponent } from './project-select.component';

it('offers "No project" only where it is asked for, though all selects share one list', async () => {
  // Returns one project with the id 7, so any -1 in the results comes from the select itself.
  const activeList = vi.fn(() => new HttpRequest(of([new Project({ id: 7, title: 'Tower' })]), of));
  TestBed.configureTestingModule({
    imports: [ProjectSelectComponent],
    providers: [provideKit(), { provide: ProjectService, useValue: { activeList } }],
  });
  await TestBed.compileComponents();
  const offered = async (showNoProject: boolean) => {
    const fixture = TestBed.createComponent(ProjectSelectComponent);
    const inputs = { businessUser: new BusinessUser(), financialYear: new FinancialYear(), showNoProject };
    // The inputs must be set before the first `detectChanges`, which starts the component.
    for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
    fixture.detectChanges();
    await firstValueFrom(fixture.componentInstance.dataLoaded);
    return (await fixture.componentInstance.dataSource!.load()).map(({ id }) => id);
  };
  // The calls run one after another, so the later selects find the list already loaded. The second
  // would show a doubled -1, the third a leaked one, had the first changed the shared list.
  expect([await offered(true), await offered(true), await offered(false)]).toEqual([[7, -1], [7, -1], [7]]);
  expect(activeList).toHaveBeenCalledOnce();
});
