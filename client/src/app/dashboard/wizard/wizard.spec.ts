/*
 * Checks which step the guide opens at for a given progress, and how the film's time is written.
 */
import { videoTime } from './setup-video.component';
import { WizardData } from './wizard-data';

// With product alone done, the guide goes back to step 1, the first gap.
it.each([
  ['', 0],
  ['product', 1],
  ['contact product', 2],
  ['contact shareHolder product bank', 5],
  ['contact shareHolder product bank openingBalance', 6],
])('with %j done, opens at step %d', (done, step) => {
  expect(new WizardData(Object.fromEntries(done.split(' ').map((task) => [task, true]))).currentStep).toBe(step);
});

it('tells the film’s time only once its length is known', () => {
  expect([videoTime(61.2, 125.4), videoTime(0, NaN)]).toEqual(['1:01 / 2:05', '']);
});
