/*
 * Runs load options through a store hooked by searchByWords and compares the filter that reaches
 * the load function with the expected one.
 */
import type { Filter, LoadOptions } from '@common/filter';
import { dataSource } from '@kit/data/data-source';
import { customStore } from '@kit/data/stores';
import { searchByWords } from './word-search';

const both: Filter = [['name', 'contains', 'ali'], 'and', ['name', 'contains', 'reza']];

// A search value without a filter gives the word conditions wrapped in a list, hence [both]; a
// grid's condition is replaced where it stands, hence plain both.
it.each<[string, LoadOptions, Filter]>([
  ['a search of the list', { searchValue: 'ali reza' }, [both]],
  ['a filter of the grid', { filter: ['name', 'contains', 'ali reza'] }, both],
  [
    'one condition of several',
    { filter: [['name', 'contains', 'ali reza'], 'and', ['city', '=', 'ali reza']] },
    [both, 'and', ['city', '=', 'ali reza']],
  ],
  ['another field alone', { filter: ['city', 'contains', 'ali reza'] }, ['city', 'contains', 'ali reza']],
])('looks for each word of the name: %s', async (_, asked, expected) => {
  const sent: LoadOptions[] = [];
  const store = customStore({ load: async (options) => (sent.push(options), []) });
  searchByWords(dataSource({ store }), 'name');
  // The hook sits on the store, so loading it directly is enough.
  await store.load(asked);
  expect(sent[0].filter).toEqual(expected);
});
