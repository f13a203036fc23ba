/**
 * The values with which a new product begins, in its editor and from a spreadsheet: it is bought and sold with the
 * business's tax.
 */
export const newProduct = (taxRate: number, mainUnit: string) => ({
  mainUnit,
  salesTaxable: taxRate > 0,
  purchaseTaxable: taxRate > 0,
  salesTax: taxRate,
  purchaseTax: taxRate,
});
