/*
 * Drives the code box through its real input and switch, and compares what it shows with what it
 * emits. `open` sets the inputs, collects the values of `valueChange` in `said`, and returns
 * helpers that run change detection after each action.
 */
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { CodeTextBoxComponent } from './code-text-box.component';

function open(inputs: Partial<CodeTextBoxComponent>) {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(CodeTextBoxComponent);
  // An element takes the focus only while it is in the document, and the first test checks
  // `activeElement`.
  document.body.append(fixture.nativeElement);
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  const said: unknown[] = [];
  fixture.componentInstance.valueChange.subscribe((value) => said.push(value));
  fixture.detectChanges();
  const element: HTMLElement = fixture.nativeElement;
  const box = element.querySelector('input')!;
  const type = (text: string) => {
    box.value = text;
    box.dispatchEvent(new Event('input'));
    fixture.detectChanges();
  };
  const press = () => {
    element.querySelector<HTMLButtonElement>('[role=switch]')!.click();
    fixture.detectChanges();
  };
  return { element, box, said, type, press };
}

it('takes the proposed code, one of the user, and the proposed one again', () => {
  const { box, said, type, press } = open({ value: '0007', initialValue: '0007' });
  expect([box.value, box.readOnly]).toEqual(['۰۰۰۷', true]);
  press();
  expect([document.activeElement, box.readOnly]).toEqual([box, false]);
  type('۱۲');
  press();
  // The box shows Persian digits but emits Latin ones. Returning to automatic emits
  // `initialValue`, not the typed 12.
  expect(said).toEqual(['12', '0007']);
  expect(box.value).toBe('۰۰۰۷');
});

it('speaks in numbers where the code is one, and shows nothing for none', () => {
  const { box, said, type } = open({ value: 0, isNumeric: true, automatic: false });
  expect(box.value).toBe('');
  type('12');
  expect(said.at(-1)).toBe(12);
  // An emptied numeric box emits 0, since `Number('')` is 0.
  type('');
  expect(said.at(-1)).toBe(0);
});

it('offers no own code where the code is fixed', () => {
  const { element, box } = open({ value: '0007', readOnly: true, automatic: false });
  // `readOnly` locks the box even though `automatic` is off.
  expect([box.readOnly, element.querySelector('[role=switch]')]).toEqual([true, null]);
});
