import type { TestClient } from '../../testing';

/** A customer, a vendor, goods that come in dozens and a service, for tests that trade. */
export async function addTraders(owner: TestClient) {
  const root = async (type: number) => (await owner.get(`category/list/${type}`))[0];
  const addContact = async (displayName: string) =>
    owner.post('contact/save', { displayName, category: await root(3) });
  const units = { mainUnit: 'box', subUnit: 'piece', conversionFactor: 12 };
  return {
    customer: await addContact('Customer'),
    vendor: await addContact('Vendor'),
    goods: await owner.post('product/save', {
      name: 'Nails',
      category: await root(1),
      salesPrice: 1200,
      purchaseCost: 600,
      ...units,
    }),
    service: await owner.post('product/save', { name: 'Repair', category: await root(2), productType: 2 }),
  };
}

export const invoiceLine = ({ id }: { id: number }, quantity: number, unitPrice: number, more = {}) => ({
  product: { id },
  quantity,
  unitPrice,
  ...more,
});

/** What an editor sends for a new invoice. */
export const invoiceBody = (contact: { id: number } | null, items: object[], more = {}) => ({
  id: 0,
  dateTime: '2026-05-01T00:00:00',
  contact,
  items,
  ...more,
});
