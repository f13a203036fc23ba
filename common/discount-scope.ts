/** To whom or on what a discount rule gives its discount. */
export enum DiscountItemType {
  AllProducts = 1,
  AllContacts,
  Product,
  Contact,
  ProductCategory,
  ContactCategory,
}

export const discountTitles: Record<DiscountItemType, MessageKey> = {
  [DiscountItemType.AllProducts]: 'All-Products',
  [DiscountItemType.AllContacts]: 'All-Contacts',
  [DiscountItemType.Product]: 'Product',
  [DiscountItemType.Contact]: 'Contact',
  [DiscountItemType.ProductCategory]: 'Product-Category',
  [DiscountItemType.ContactCategory]: 'Contact-Category',
};

/** Rules for contacts discount a whole invoice, those for products its lines. */
export function isForContacts({ type }: { type: DiscountItemType }): boolean {
  return [DiscountItemType.Contact, DiscountItemType.ContactCategory, DiscountItemType.AllContacts].includes(type);
}

/** Whether a category's path is that of the other category, or of one below it: "Drinks2" is not below "Drinks". */
export function isWithin(path: string, top: string): boolean {
  return `${path} : `.startsWith(`${top} : `);
}
