/*
 * Runs the condition built by byStateName over three stored province ids and one typed name,
 * comparing what each search text finds.
 */
import { matches } from '@common/filter';
import { byStateName } from './contact-columns';

it('finds a province by its name, though its id is stored, and a state abroad by what was typed', () => {
  const found = (text: string) =>
    ['1', '2', '8', 'Ohio'].filter((state) => matches({ state }, byStateName(text, 'contains', 'filterRow') as never));
  expect([found('آذربايجان'), found('hio'), found('تهران')]).toEqual([['1', '2'], ['Ohio'], ['8']]);
});
