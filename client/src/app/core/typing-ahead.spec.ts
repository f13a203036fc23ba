/*
 * Checks when keys are held back for a page or popup that is still opening, and when they go
 * through again. A route that matches every address and a guard that reads a shared variable let
 * the tests decide how long an opening lasts. The tests send key presses to the body while a
 * navigation or a layer is under way.
 */
import { ApplicationRef, Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { Layers } from '@kit/layers/layers';
import { firstValueFrom, Subject } from 'rxjs';
import { TypingAhead } from './typing-ahead';

@Component({ template: '' })
class PageComponent {}

/** What a page that is being opened waits for. */
let mayOpen: boolean | Promise<boolean> = true;

const key = { key: 'a', bubbles: true, cancelable: true };
/**
 * dispatchEvent gives false when a listener has prevented the default, so true here means that the
 * key was held back.
 */
const isKept = () => !document.body.dispatchEvent(new KeyboardEvent('keydown', key));

beforeEach(() => {
  document.execCommand = () => true;
  const page = { path: '**', component: PageComponent, canActivate: [() => mayOpen] };
  TestBed.configureTestingModule({ providers: [provideRouter([page])] });
  TestBed.inject(TypingAhead);
});

it('keeps what is typed for the page that is being opened until that stands there, but not for a filter', async () => {
  const router = TestBed.inject(Router);
  const opened = router.navigateByUrl('/sales-list');
  expect(isKept()).toBe(true);
  await opened;
  await vi.waitFor(() => expect(isKept()).toBe(false));
  // Only the part after the question mark differs, which counts as the same page, so no waiting
  // begins.
  const filtered = router.navigateByUrl('/sales-list?contact=1');
  expect(isKept()).toBe(false);
  await filtered;

  // The question whether to leave takes the keys at once.
  const answer = new Subject<boolean>();
  mayOpen = firstValueFrom(answer);
  const left = router.navigateByUrl('/contacts');
  expect(isKept()).toBe(true);
  const question = document.body.appendChild(document.createElement('div'));
  // A focus inside an element of this class counts as a window over the page and ends the waiting,
  // though the guard has not answered yet.
  question.className = 'lg-layer';
  question.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
  await vi.waitFor(() => expect(isKept()).toBe(false));
  question.remove();
  answer.next((mayOpen = true));
  await left;
});

it('keeps what is typed for a popup until its first field has the focus, unless it has that at once', async () => {
  const open = (isThere: boolean, className = '') => {
    const element = Object.assign(document.createElement('div'), { className });
    const field = element.appendChild(document.createElement('input'));
    const close = TestBed.inject(Layers).add({ element, modal: true, close: () => true });
    // The focus must be set before the tick, for the service looks at it after that rendering.
    if (isThere) field.focus();
    TestBed.inject(ApplicationRef).tick();
    return { field, close };
  };
  const late = open(false);
  expect(isKept()).toBe(true);
  late.field.focus();
  await vi.waitFor(() => expect(isKept()).toBe(false));
  late.close();
  const ready = open(true);
  expect(isKept()).toBe(false);
  ready.close();
  const question = open(false, 'urgent');
  expect(isKept()).toBe(false);
  question.close();
});
