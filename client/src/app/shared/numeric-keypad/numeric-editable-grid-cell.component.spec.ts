/*
 * Checks the cell's range rule on an empty cell, and the way a number takes from the box through
 * the phone keypad and back. The second test listens to valueChange and looks at the value too, so
 * a needless write would show in either.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { UiHelperService } from '@core/ui-helper.service';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { provideKit } from '@kit/provide-kit';
import { NumericEditableGridCellComponent } from './numeric-editable-grid-cell.component';

it.each([
  [0, null, true],
  [null, 100, true],
  [1, null, false],
])('an empty cell counts as 0 in a range from %s to %s', (min, max, valid) => {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(NumericEditableGridCellComponent);
  Object.assign(fixture.componentInstance, { min, max });
  fixture.detectChanges();
  const { validator } = fixture.debugElement.query(By.directive(NumberBoxComponent)).componentInstance;
  validator.validate();
  expect(!validator.error).toBe(valid);
});

it('leaves the number alone while nobody presses a key of the keypad, also decimals that have no room there', () => {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  // The component reads this while it is constructed, so the spy has to stand before
  // createComponent.
  vi.spyOn(TestBed.inject(UiHelperService), 'isMobileVersion').mockReturnValue(true);
  const fixture = TestBed.createComponent(NumericEditableGridCellComponent);
  const given: number[] = [];
  const cell = Object.assign(fixture.componentInstance, { format: '#,##0.##', value: 0.1267 });
  cell.valueChange.subscribe((value) => given.push(value));
  const type = (...keys: string[]) => {
    fixture.nativeElement.querySelector('input').click();
    // The keypad must be rendered before the keys are sent, since it is the keypad that listens
    // for them on the document.
    fixture.detectChanges();
    for (const key of [...keys, 'Enter'])
      document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    fixture.detectChanges();
  };
  fixture.detectChanges();
  type();
  expect([given, cell.value]).toEqual([[], 0.1267]);
  // With two decimals the keypad holds 0.1267 as .12, and Backspace leaves .1, so now 0.1 is
  // emitted.
  type('Backspace');
  expect([given, cell.value]).toEqual([[0.1], 0.1]);
});
