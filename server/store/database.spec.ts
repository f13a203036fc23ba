import { expect, it } from 'vitest';
import { Database } from './database';

it('keeps numbers that miss a whole one by a trace', () => {
  const db = new Database(':memory:');
  db.exec('CREATE TABLE move (quantity REAL)');
  const quantities = [-0.9999999999999999, 0.9999999999999999, -1.9999999999999998, -0.5, 9e15];
  for (const quantity of quantities) db.run('INSERT INTO move VALUES (?)', quantity);
  const stored = db.all<{ quantity: number }>('SELECT quantity FROM move').map(({ quantity }) => quantity);
  expect(stored).toEqual(quantities.map((quantity) => expect.closeTo(quantity, 12)));
});
