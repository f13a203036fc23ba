import '@common/localization/locale';
import { provideZoneChangeDetection } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { Questions } from '@core/questions';
import { provideKit } from '@kit/provide-kit';
import { of } from 'rxjs';
import { ObjectListComplexComponent } from './object-list-complex.component';

it.each([
  ['list', true, '[role=row]'],
  ['grid', false, 'tbody td'],
])('a deleted row leaves the %s over a plain array', async (_, alwaysShowList, cell) => {
  TestBed.configureTestingModule({ providers: [provideZoneChangeDetection(), provideKit(), provideRouter([])] });
  vi.spyOn(TestBed.inject(Questions), 'askDelete').mockImplementation((_, yes) => yes());
  const rows = [{ id: 1 }, { id: 2 }];
  const fixture = TestBed.createComponent(ObjectListComplexComponent);
  const config = { title: '', dataSource: rows, alwaysShowList, removeFunction: () => of(null) };
  fixture.componentRef.setInput('config', config);
  fixture.autoDetectChanges();
  const click = async (selector: string) => {
    await fixture.whenStable();
    fixture.nativeElement.querySelector(selector).click();
    await fixture.whenStable();
  };
  await click(cell);
  await click('[data-command=Delete] button');
  expect([rows, fixture.nativeElement.querySelectorAll(cell).length]).toEqual([[{ id: 2 }], 1]);
});
