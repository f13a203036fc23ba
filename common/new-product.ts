/**
 * The values with which a new product begins, in its editor and from a spreadsheet: it is bought and sold with the
 * business's tax, unless the sheet names another.
 */
export const newProduct = (taxRate: number, mainUnit: string, { salesTax = taxRate, purchaseTax = taxRate } = {}) => ({
  mainUnit,
  salesTaxable: salesTax > 0,
  purchaseTaxable: purchaseTax > 0,
  salesTax,
  purchaseTax,
});
