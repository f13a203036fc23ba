import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { provideKit } from '@kit/provide-kit';
import { KeepsCodesDirective } from './keeps-codes.directive';

@Component({
  imports: [KeepsCodesDirective, TextBoxComponent],
  template: '<lg-text-box [appKeepsCodes]="join" [(value)]="code" />',
})
class HostComponent {
  code = '12;';
  join: KeepsCodesDirective['appKeepsCodes'] = '';
}

it.each([
  ['scanned', 10, '12;tea5'],
  ['typed by hand', 150, '12;فثش5'],
  [
    'scanned into a text that takes further codes',
    10,
    '12; + tea5',
    (before: string, code: string) => `${before} + ${code}`,
  ],
])(
  'keeps a code that was %s while the keyboard is set to Persian',
  (_, gap, kept, join?: (before: string, code: string) => string) => {
    TestBed.configureTestingModule({ providers: [provideKit()] });
    const fixture = TestBed.createComponent(HostComponent);
    fixture.componentInstance.join = join ?? '';
    fixture.detectChanges();
    const input = (fixture.nativeElement as HTMLElement).querySelector('input')!;
    let time = 0;
    for (const [key, code] of ['فKeyT', 'ثKeyE', 'شKeyA', '5Digit5', 'Enter'].map((one) =>
      one === 'Enter' ? [one, one] : [one[0], one.slice(1)],
    )) {
      const event = new KeyboardEvent('keydown', { key, code, bubbles: true, cancelable: true });
      Object.defineProperty(event, 'timeStamp', { value: (time += gap) });
      input.dispatchEvent(event);
      if (key !== 'Enter') {
        input.setRangeText(key, input.value.length, input.value.length, 'end');
        input.dispatchEvent(new Event('input'));
      }
    }
    expect(fixture.componentInstance.code).toBe(kept);
  },
);
