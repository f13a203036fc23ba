/*
 * Checks which ids the Excel commands hand to their request, and that `shownIds` gathers ids over
 * all pages only where a tab's filter or `filteredBy` narrows the list.
 */
import { filterTest, type LoadOptions } from '@common/filter';
import { EMPTY } from 'rxjs';
import { excelCommand, shownIds, wholeExcelCommand } from './list-commands';

const rows = Array.from({ length: 1200 }, (_, id) => ({ id, paid: id % 2 === 0 }));
const load = async ({ skip = 0, take = rows.length, filter }: LoadOptions) => ({
  data: rows.filter(filterTest(filter)).slice(skip, skip + take),
});
const filter: LoadOptions['filter'] = ['paid', '=', true];

it.each([
  [excelCommand, 0, null],
  [excelCommand, 1, [0]],
  [wholeExcelCommand, 1, null],
  [wholeExcelCommand, 2, [0, 1]],
])('%o exports of %i chosen rows %j', async (command, chosen, ids) => {
  // EMPTY ends without a file, so that only the argument of the request counts here.
  const request = vi.fn((): any => EMPTY);
  command([], `${command.name}${chosen}.xlsx`, request).action!(rows.slice(0, chosen), () => {});
  // The ids pass through an async function, so the request comes only after the action has
  // returned.
  await vi.waitFor(() => expect(request).toHaveBeenCalledWith(ids));
});

it.each([
  ['a tab', { tab: { text: 'Paid', filter }, lastLoadOptions: { filter } }, 600],
  ['a filter', { lastLoadOptions: { filter, filteredBy: ['Paid'] } }, 600],
  ['a filter that all pass', { lastLoadOptions: { filteredBy: ['Any'] } }, 1200],
  ['nothing', { tab: { text: 'All' }, lastLoadOptions: { filter } }, undefined],
])('tells the ids of all pages of a list that is narrowed by %s', async (_, list, count) => {
  // In the last case `lastLoadOptions` has a filter, but neither the tab nor `filteredBy` tells of
  // one: the answer is null, its length undefined.
  expect((await shownIds({ ...list, load } as never))?.length).toBe(count);
});
