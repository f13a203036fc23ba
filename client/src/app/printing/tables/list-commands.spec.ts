import { filterTest, type LoadOptions } from '@common/filter';
import { shownIds } from './list-commands';

const rows = Array.from({ length: 1200 }, (_, id) => ({ id, paid: id % 2 === 0 }));
const load = async ({ skip = 0, take = rows.length, filter }: LoadOptions) => ({
  data: rows.filter(filterTest(filter)).slice(skip, skip + take),
});
const filter: LoadOptions['filter'] = ['paid', '=', true];

it.each([
  ['a tab', { tab: { text: 'Paid', filter }, lastLoadOptions: { filter } }, 600],
  ['a filter', { lastLoadOptions: { filter, filteredBy: ['Paid'] } }, 600],
  ['a filter that all pass', { lastLoadOptions: { filteredBy: ['Any'] } }, 1200],
  ['nothing', { tab: { text: 'All' }, lastLoadOptions: { filter } }, undefined],
])('tells the ids of all pages of a list that is narrowed by %s', async (_, list, count) => {
  expect((await shownIds({ ...list, load } as never))?.length).toBe(count);
});
