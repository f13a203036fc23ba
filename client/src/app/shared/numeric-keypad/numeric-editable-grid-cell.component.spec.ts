import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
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
