/*
 * Checks that a tile of the popup sets the period within the financial year, and that the page
 * hears of it after OK alone. Each case sets the inputs, opens the popup, presses a tile and
 * compares the one list to which all three outputs write, so their order is tested as well.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { FinancialYear } from '@core/models/financial-year';
import { provideKit } from '@kit/provide-kit';
import { DateRangeSelectorComponent } from './date-range-selector.component';

/**
 * The Swedish locale writes year-month-day from the local date, so no time zone shifts the day.
 */
const text = (date: Date) => date.toLocaleDateString('sv');

// The year runs from 1 Mehr 1405 to 31 Shahrivar 1406: the halves of two calendar years.
it.each([
  ['۱۴۰۵', '2026-09-23', '2027-03-20'],
  ['سه‌ماههٔ اول', '2027-03-21', '2027-06-21'],
  ['بهمن', '2027-01-21', '2027-02-19'],
])('chooses %s as far as it lies within the financial year', (tile, start, end) => {
  TestBed.configureTestingModule({ providers: [provideKit(), provideRouter([])] });
  const fixture = TestBed.createComponent(DateRangeSelectorComponent);
  // The tile of 1405 would begin in March 2026; the start of this year cuts it to 2026-09-23.
  const year = { startDate: '2026-09-23T00:00:00', endDate: '2027-09-22T00:00:00' };
  fixture.componentRef.setInput('financialYear', new FinancialYear(year));
  // A page that somebody comes back to begins with the days that were chosen there.
  fixture.componentRef.setInput('start', new Date(2026, 10, 1));
  fixture.componentRef.setInput('end', new Date(2026, 10, 20));
  const said: string[] = [];
  fixture.componentInstance.startChange.subscribe((date) => said.push(text(date)));
  fixture.componentInstance.endChange.subscribe((date) => said.push(text(date)));
  fixture.componentInstance.rangeChange.subscribe(() => said.push('range'));
  const press = (name: string) => {
    const buttons = [...document.querySelectorAll<HTMLElement>('button')];
    buttons.findLast((button) => button.textContent!.trim() === name)!.click();
    fixture.detectChanges();
  };
  fixture.detectChanges();
  fixture.nativeElement.querySelector('button').click();
  fixture.detectChanges();
  press(tile);
  // A tile changes just the choice in the popup; the outputs wait for okClicked.
  expect(said).toEqual([]);
  press('OK');
  expect(said).toEqual([start, end, 'range']);
});
