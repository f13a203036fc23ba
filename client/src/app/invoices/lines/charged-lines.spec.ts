import { InvoiceType } from '@common/enums';
import { Subject } from 'rxjs';
import { linesOf, tea } from '../testing';
import { ChargedLines } from './charged-lines';

it('brings goods back as their contact was charged for them, but for what somebody has typed', () => {
  const lines = linesOf({ contact: { id: 5 } }, InvoiceType.SalesReturn);
  const asked: unknown[] = [];
  let answers = new Subject<any>();
  const charged = new ChargedLines(({ contact, reference }, ids) => {
    asked.push([contact!.id, reference, ids]);
    return (answers = new Subject());
  });
  const follow = () => charged.follow(lines, () => {});
  const sold = {
    productId: tea.id,
    currency: 'IRR',
    currencyRate: 1,
    quantity: 2,
    unit: 'box',
    unitFactor: 1,
    subFactor: 10,
  };
  const price = {
    unitPrice: 800,
    mainPrice: 800,
    amount: 1600,
    discount: 160,
    discountFormula: '160',
    tax: 0,
    totalAmount: 1440,
  };
  const [row, typed] = [lines.addRow(), lines.addRow()];
  const figures = () => [row, typed].map((one) => [one.unitPrice, one.discount, one.tax]);
  row.product = typed.product = tea;
  typed.unitPrice = 700;
  follow();
  // What is typed while the answer is on its way stays.
  Object.assign(row, { quantity: 24, unit: 'piece', description: 'Torn' });
  follow();
  answers.next([{ ...sold, ...price }]);
  expect([row.quantity, row.unit, row.description]).toEqual([24, 'piece', 'Torn']);
  // A box had ten pieces when it was sold.
  expect(figures()).toEqual([
    [80, 192, 0],
    [700, 0, 70],
  ]);
  follow();
  lines.invoice.reference = '12';
  follow();
  answers.next([]);
  expect(figures()[0]).toEqual([83, 0, 199]);
  expect(asked).toEqual([
    [5, '', [tea.id]],
    [5, '12', [tea.id]],
  ]);
});
