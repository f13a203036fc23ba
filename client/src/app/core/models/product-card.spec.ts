/*
 * Builds a card from plain JSON and checks which warehouse items its constructor gives each
 * transaction, matched by invoice id.
 */
import { InvoiceType } from '@common/enums';
import { ProductCard } from './product-card';

it('names each receipt of an invoice once, though both have the product in several lines', () => {
  const line = { invoice: { id: 7 }, invoiceType: InvoiceType.Bill };
  const [central, shop] = [5, 6].map((warehouseReceiptId) => ({ invoiceId: 7, warehouseReceiptId }));
  // Receipt 5 comes twice and must be kept once; both lines then get receipts 5 and 6.
  const card = new ProductCard({
    product: { trackQuantity: true },
    transactions: [line, line],
    warehouseItems: [central, central, shop],
  });
  const receipts = card.transactions.map(({ warehouseReceipts }) =>
    warehouseReceipts.map((one) => one.warehouseReceiptId),
  );
  expect(receipts).toEqual([
    [5, 6],
    [5, 6],
  ]);
});
