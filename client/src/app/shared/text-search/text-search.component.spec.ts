import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideKit } from '@kit/provide-kit';
import { TextSearchComponent } from './text-search.component';

@Component({
  imports: [TextSearchComponent],
  template: '<app-text-search [debounceTime]="0" [value]="sought" (valueChange)="sought = $event" />',
})
class Owner {
  sought = 'old';
}

it('keeps the letters that are typed before its text comes back from the owner, and takes a new one', async () => {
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
    page.changeDetectorRef.markForCheck();
    page.detectChanges();
    return box.value;
  };
  expect(shown()).toBe('old');
  type('te');
  vi.runAllTimers();
  type('tea');
  expect([owner.sought, shown()]).toEqual(['te', 'tea']);
  vi.runAllTimers();
  expect([owner.sought, shown()]).toEqual(['tea', 'tea']);
  for (const given of ['', 'tea']) {
    owner.sought = given;
    expect(shown()).toBe(given);
  }
  vi.useRealTimers();
});
