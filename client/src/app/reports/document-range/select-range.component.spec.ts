/*
 * Submits the real form to see whether `selectClick` gets through the validation.
 */
import { TestBed } from '@angular/core/testing';
import '@common/localization/locale';
import { provideKit } from '@kit/provide-kit';
import { SelectRangeComponent } from './select-range.component';

// With a maximum of 9, a span may reach 9 itself, but may neither run backwards nor end at 10.
it.each([
  [2, 9, true],
  [5, 3, false],
  [2, 10, false],
])('hands over %d to %d of 9: %s', (from, to, selected) => {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(SelectRangeComponent);
  for (const [name, value] of Object.entries({ max: 9, from, to })) fixture.componentRef.setInput(name, value);
  const heard = vi.fn();
  fixture.componentInstance.selectClick.subscribe(heard);
  fixture.detectChanges();
  // Unlike `submit()`, `requestSubmit()` fires the submit event on which the component depends.
  document.querySelector('form')!.requestSubmit();
  expect(heard.mock.calls.length > 0).toBe(selected);
});
