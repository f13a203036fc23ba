/*
 * Checks which notices are drawn, which of them stay closed, and what happens to links within
 * them. `show` makes a new component each time, so the only thing carried from one showing to the
 * next is what the device's storage holds. The notices get the header position unless a case sets
 * its own.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';
import { NotificationPosition } from '@common/enums';
import { Notification } from '@core/models/notification';
import { NotificationComponent } from './notification.component';

let fixture: ComponentFixture<NotificationComponent>;
const texts = () => [...fixture.nativeElement.querySelectorAll('app-notice-text')].map((text) => text.textContent);

function show(...notices: Partial<Notification>[]) {
  fixture = TestBed.createComponent(NotificationComponent);
  const position = NotificationPosition.Header;
  fixture.componentRef.setInput(
    'notifications',
    notices.map((notice) => new Notification({ position, ...notice })),
  );
  // The texts and buttons exist only after this; later clicks need another round before `texts`
  // tells the new state.
  fixture.detectChanges();
}

it('shows a notice again until the user has closed it, if it can be closed for good', () => {
  const notices = [
    { id: 5, text: 'five', allowDismiss: true },
    { id: 15, text: 'fifteen', allowDismiss: true },
    { id: 6, text: 'stays' },
    { id: 7, text: 'silent', position: NotificationPosition.Message },
  ];
  show(...notices);
  expect(texts()).toEqual(['five', 'fifteen', 'stays']);
  const buttons: HTMLElement[] = [...fixture.nativeElement.querySelectorAll('button')];
  // Closes "five" and "stays". Both go at once, though just the first may be closed for good.
  [buttons[0], buttons[2]].forEach((button) => button.click());
  fixture.detectChanges();
  expect(texts()).toEqual(['fifteen']);
  // The same notices in a new component: "stays" is back, as its closing wasn't stored, and
  // "fifteen" isn't mistaken for the stored 5.
  show(...notices);
  expect(texts()).toEqual(['fifteen', 'stays']);
  expect(localStorage.getItem('DisabledNotifications')).toBe(',5,');
});

it('opens links to our own pages within the app, and then goes', () => {
  // The router is replaced by a stub, so the link is recorded without a page being opened.
  const open = vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  show({ text: '<a href="//elsewhere/x">out</a> <a href="/profile"><b>in</b></a><script>alert(1)</script>' });
  const link = (text: string) => {
    // The click must bubble to reach the listener on the host, and be cancelable, or
    // `defaultPrevented` would stay false even for our own links.
    const click = new MouseEvent('click', { bubbles: true, cancelable: true });
    [...fixture.nativeElement.querySelectorAll('a, b')].find((one) => one.textContent === text)!.dispatchEvent(click);
    return click.defaultPrevented;
  };
  expect(fixture.nativeElement.innerHTML).not.toContain('script');
  expect(link('out')).toBe(false);
  expect(link('in')).toBe(true);
  fixture.detectChanges();
  expect(open.mock.calls).toEqual([['/profile']]);
  // Following the link closed the notice; the outside link before it didn't, or there would have
  // been no second link to click.
  expect(texts()).toEqual([]);
});
