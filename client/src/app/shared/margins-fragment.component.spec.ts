/*
 * Checks both directions of the margins' text: what the four boxes show for a given text, and what
 * text comes out when a box is edited. `open` builds the component afresh with the kit's
 * providers, so no case sees the values of another.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { MarginsFragmentComponent } from './margins-fragment.component';

function open(margins: string) {
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const fixture = TestBed.createComponent(MarginsFragmentComponent);
  fixture.componentRef.setInput('margins', margins);
  fixture.detectChanges();
  const boxes: HTMLInputElement[] = [...fixture.nativeElement.querySelectorAll('input')];
  return { fixture, boxes };
}

// The boxes on the screen are top, bottom, left and right.
it.each([
  ['1,2,3,4', '۱ ۳ ۴ ۲'],
  ['5,60,-3,wide', '۵ ۰ ۱۰ ۵۰'],
  ['1,2,3', '۱۰ ۱۰ ۱۰ ۱۰'],
  ['', '۱۰ ۱۰ ۱۰ ۱۰'],
])('reads "%s" as %s', (margins, shown) => {
  // Drops the unit and keeps Persian digits. In the second row 60 is cut to 50, -3 is raised to 0,
  // and "wide" falls back to 10.
  const texts = open(margins).boxes.map((box) => box.value.replace(/[^۰-۹]/g, ''));
  expect(texts.join(' ')).toBe(shown);
});

it('keeps a margin within the paper', () => {
  const { fixture, boxes } = open('');
  const said: string[] = [];
  fixture.componentInstance.marginsChange.subscribe((margins) => said.push(margins));
  // Box 3 is the right margin, which stands second in the text, hence 70 comes out as 50 in that
  // place.
  boxes[3].value = '70';
  boxes[3].dispatchEvent(new Event('input'));
  boxes[3].dispatchEvent(new Event('blur'));
  boxes[3].dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
  expect(said).toEqual(['10,50,10,10']);
});
