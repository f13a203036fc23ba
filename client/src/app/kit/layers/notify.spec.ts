/*
 * Checks notices as they stand in the document, under fake timers. Each test shows some, moves the
 * clock or clicks, and reads what is left. Notices belong to no component, so after each test the
 * clock runs out to clear them.
 */
import { madeText } from '@common/localization/message';
import { notifyError, notifySuccess } from './notify';

const notices = () => [...document.querySelectorAll('.lg-notice span')].map((text) => text.textContent);

describe('notices', () => {
  beforeEach(() => vi.useFakeTimers());
  afterEach(() => {
    // Must come before the real timers return, or the pending removals would be lost and notices
    // stay for the next test.
    vi.runAllTimers();
    vi.useRealTimers();
  });

  it('shows text as text, and the same text only once', () => {
    notifyError(madeText('<img src=x onerror=alert(1)>'));
    notifyError(madeText('<img src=x onerror=alert(1)>'));
    notifySuccess('Delete');
    expect(notices()).toEqual(['<img src=x onerror=alert(1)>', 'Delete']);
    expect(document.querySelector('.lg-notice img')).toBeNull();
  });

  // A direction is set only when the text has a letter of the page's own script: Latin in the
  // first row, Arabic in the second, none in the third.
  it.each([
    ['ltr', '“گوشی” has serial numbers.', 'ltr'],
    ['rtl', '«iPhone» سریال دارد.', 'rtl'],
    ['ltr', 'گوشی', ''],
  ])('writes in a page that runs %s the text %s in the direction "%s"', (page, text, direction) => {
    onTestFinished(() => void (document.documentElement.dir = ''));
    document.documentElement.dir = page;
    notifyError(madeText(text));
    expect(document.querySelector<HTMLElement>('.lg-notice span')!.dir).toBe(direction);
  });

  it('takes a notice away after its time, counted anew when it is shown again', () => {
    notifyError('Save', 1000);
    vi.advanceTimersByTime(900);
    // Replaces the notice at 900, so the new one still stands at 1800 and goes at 1900, before the
    // check at 2000.
    notifyError('Save', 1000);
    vi.advanceTimersByTime(900);
    expect(notices()).toEqual(['Save']);
    vi.advanceTimersByTime(200);
    expect(notices()).toEqual([]);
  });

  it('lets long notices be closed', () => {
    notifyError('Save');
    notifyError('Delete', 60_000);
    const buttons = document.querySelectorAll<HTMLElement>('.lg-notice button');
    expect(buttons.length).toBe(1);
    buttons[0].click();
    expect(notices()).toEqual(['Save']);
  });

  it('goes at a touch on a phone, where it covers commands', () => {
    notifyError('Save');
    const press = () => document.querySelector<HTMLElement>('.lg-notice')!.click();
    press();
    expect(notices()).toEqual(['Save']);
    document.body.classList.add('app-mobile');
    press();
    document.body.classList.remove('app-mobile');
    expect(notices()).toEqual([]);
  });
});
