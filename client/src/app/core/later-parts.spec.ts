/*
 * Runs `untilThere` against a loader that fails like a broken import, and checks when the part is
 * handed over. The first test uses real time and counts notices and tries; the second uses fake
 * timers to measure the pause in typing; the last passes an error of another kind.
 */
import { registerTexts } from '@common/localization/texts';
import { start } from '@common/texts/start';
import { untilThere } from './later-parts';

const lost = new TypeError('Failed to fetch dynamically imported module: http://localhost/chunk.js');

it('asks for a part until it has come, at once when somebody presses something, and tells of it meanwhile', async () => {
  registerTexts(start);
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  const notices = () => document.querySelectorAll('.lg-notice').length;
  const load = vi.fn().mockRejectedValue(lost);
  const part = untilThere(load);
  await vi.waitFor(() => expect(notices()).toBe(1));
  // The second try follows a pause of 500 ms, within the second that `waitFor` allows by default.
  await vi.waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  // This must precede the click, which starts the third try without the next pause of 1000 ms.
  load.mockResolvedValue('popup');
  document.body.click();
  expect(await part).toBe('popup');
  expect(load).toHaveBeenCalledTimes(3);
  await vi.waitFor(() => expect(notices()).toBe(0));
  vi.unstubAllGlobals();
});

it('keeps a part that comes late from whoever is typing', async () => {
  vi.useFakeTimers();
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')));
  const box = document.body.appendChild(document.createElement('input'));
  box.focus();
  const opened = vi.fn();
  void untilThere(vi.fn().mockRejectedValueOnce(lost).mockResolvedValue('popup')).then(opened);
  // The part is there after 500 ms, but keys at 2000, 4000 and so on up to 10,000 each restart the
  // wait of 3000, which thus ends at 13,000.
  for (let key = 0; key < 5; key++) {
    await vi.advanceTimersByTimeAsync(2000);
    box.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
  }
  expect(opened).not.toHaveBeenCalled();
  await vi.advanceTimersByTimeAsync(3000);
  expect(opened).toHaveBeenCalledWith('popup');
  box.remove();
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

it('gives up on a part that fails by itself', async () => {
  const fault = new TypeError('x is undefined');
  await expect(untilThere(() => Promise.reject(fault))).rejects.toBe(fault);
});
