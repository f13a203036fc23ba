import { GridBatch } from './grid-batch';
import { GridColumn } from './grid-column';

it('tells what a waiting value was typed over, whatever its row has been loaded with since', () => {
  const batch = new GridBatch<{ id: number; price: number }>(
    ({ id }) => id,
    () => {},
  );
  const shown = { id: 1, price: 100 };
  batch.watch(shown, new GridColumn('price', { dataField: 'price' }));
  shown.price = 5;
  const loaded = { id: 1, price: 200 };
  batch.carryOver([loaded]);
  expect(loaded.price).toBe(5);
  expect(batch.changes()).toMatchObject([{ data: loaded, values: { price: 5 }, before: { price: 100 } }]);
  // What went with a save that got no answer is sent again, though it was put back.
  batch.keepSent();
  loaded.price = 100;
  expect(batch.changes()).toMatchObject([{ values: { price: 100 } }]);
  batch.accept();
  expect(batch.changes()).toEqual([]);
});
