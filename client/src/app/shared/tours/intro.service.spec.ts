/*
 * Takes the tour service through its ways to end: left out on a phone, confirmed to the last step,
 * skipped by Escape, and given up because the user has begun to work. The parts build on each
 * other, since the marks in `localStorage` and the list of ended tours carry over from one to the
 * next.
 */
import { registerTexts } from '@common/localization/texts';
import { general } from '@common/texts/general';
import { Business } from '@core/models/business';
import { BusinessUser } from '@core/models/business-user';
import type { SessionService } from '@core/session.service';
import type { UiHelperService } from '@core/ui-helper.service';
import { BehaviorSubject } from 'rxjs';
import { IntroService } from './intro.service';

/**
 * The marks use only the first five characters of the key, as in `show-intro-cash-abcde`.
 */
const business = new Business({ key: 'abcdefgh' });

const screen = { destroyed: false, onDestroy: () => () => {} };

function serviceFor(mobile: boolean): IntroService {
  const businessUser = new BehaviorSubject(new BusinessUser({ business }));
  const session = { getCurrentBusinessUser: () => businessUser } as unknown as SessionService;
  return new IntroService(session, { isRtl: () => true, isMobileVersion: () => mobile } as UiHelperService, screen);
}

const titles = () => [...document.querySelectorAll('.driver-popover-title')].map(({ textContent }) => textContent);

it('shows a tour once for a new business, and brings what a step needs to the screen', async () => {
  registerTexts(general);
  IntroService.init(business);
  const phone = serviceFor(true);
  // The phone uses up the mark and returns before it reads any step, so an empty list will do. The
  // mark for `bank` stays for the service below.
  phone.start({ id: 'cash', steps: [] });
  expect([phone.isFirstTime('cash'), phone.isFirstTime('bank')]).toEqual([false, true]);

  document.body.innerHTML = '<p id="code">1</p><p id="tab"></p>';
  const service = serviceFor(false);
  const ended: string[] = [];
  service.onComplete.subscribe(() => ended.push('complete'));
  service.onSkip.subscribe(() => ended.push('skip'));
  service.onExit.subscribe(() => ended.push('exit'));
  const steps = [
    { element: '#code', title: ['I-Code', 'Bank'] as [string, string], intro: 'I-Save-M' },
    {
      element: '#info',
      title: 'I-Save',
      intro: 'I-Save-M',
      // `#info` doesn't exist until this runs, which the service does before it moves on to the
      // step.
      before: () => (document.querySelector('#tab')!.innerHTML = '<b id="info">2</b>'),
    },
  ];
  service.start({ id: 'bank', steps });
  // The second call finds the mark gone and does nothing, so one tour is shown and one end is
  // told.
  service.start({ id: 'bank', steps });
  await vi.waitFor(() => expect(titles()).toEqual(['کد حسابداری']), 5000);
  // Without the service's own text the button would say "Done" here, as the next element is still
  // missing.
  expect(document.querySelector('.driver-popover-next-btn')!.textContent).toBe('بعدی');
  document.querySelector<HTMLElement>('.driver-popover-next-btn')!.click();
  await vi.waitFor(() => expect(titles()).toEqual(['ذخیره']), 5000);
  const pressed: string[] = [];
  // This listener hears only what the tour lets through: its own, on the window in the capture
  // phase, comes first and stops F8.
  document.addEventListener('keydown', ({ key }) => pressed.push(key));
  const press = (key: string) =>
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  press('F8');
  document.querySelector<HTMLElement>('.driver-popover-next-btn')!.click();
  await vi.waitFor(() => expect(ended).toEqual(['complete', 'exit']), 5000);

  // In a field of the page the tour takes keys as well.
  document.body.innerHTML = '<input id="code">';
  service.start({ id: 'product', steps: steps.slice(0, 1) });
  await vi.waitFor(() => expect(titles()).toEqual(['کد حسابداری']), 5000);
  document.querySelector('input')!.focus();
  // The tour stops this key and moves the focus from the input to its button, so the `keyup` below
  // goes to that button and ends the tour as skipped.
  press('Escape');
  document.activeElement!.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape', bubbles: true }));
  await vi.waitFor(() => expect(ended).toEqual(['complete', 'exit', 'skip', 'exit']), 5000);

  // Whoever has begun to work isn't interrupted.
  service.start({ id: 'contact', steps });
  // Pressed within the 500 ms before the tour is shown, so only `onExit` follows, as the fifth
  // entry. No tour holds the keys now, and `A` reaches the page.
  press('A');
  await vi.waitFor(() => expect(ended.length).toBe(5), 5000);
  expect([titles(), pressed]).toEqual([[], ['A']]);
});
