/*
 * Plays an owner that binds the search text both ways, and checks that its late answer doesn't
 * overwrite newer letters. Fake timers decide when the pause is over.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { TextSearchComponent } from './text-search.component';

@Component({
  imports: [TextSearchComponent],
  template: '<app-text-search [list]="list" [debounceTime]="0" [value]="sought" (valueChange)="sought = $event" />',
})
class Owner {
  sought = 'old';
  list = { focus: vi.fn() };
}

it('keeps the letters that are typed before its text comes back from the owner, and leads on into the list', async () => {
  vi.useFakeTimers();
  TestBed.configureTestingModule({ providers: [provideKit()] });
  const page = TestBed.createComponent(Owner);
  const owner = page.componentInstance;
  const box: HTMLInputElement = page.nativeElement.querySelector('input');
  const type = (text: string) => {
    box.value = text;
    box.dispatchEvent(new Event('input'));
  };
  const shown = () => {
    // The test sets `sought` from outside the template, so the view is marked before it is
    // checked.
    page.changeDetectorRef.markForCheck();
    page.detectChanges();
    return box.value;
  };
  expect(shown()).toBe('old');
  type('te');
  vi.runAllTimers();
  type('tea');
  // The owner hands back `te`, which the box has told it already, so the newer `tea` stays.
  expect([owner.sought, shown()]).toEqual(['te', 'tea']);
  vi.runAllTimers();
  expect([owner.sought, shown()]).toEqual(['tea', 'tea']);
  // The empty text comes first, so that `tea` is a change again when it returns.
  for (const given of ['', 'tea']) {
    owner.sought = given;
    expect(shown()).toBe(given);
  }
  type('coffee');
  // No timer runs here: the arrow key itself tells `coffee`. It has to bubble, for the listener
  // sits on the element around the input.
  box.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true }));
  expect([owner.sought, owner.list.focus.mock.calls.length]).toEqual(['coffee', 1]);
  vi.useRealTimers();
});
