/** What a product begins with, typed in or from a spreadsheet: it is sold and bought with the tax of the business. */
export const newProduct = (taxRate: number, mainUnit: string) => ({
  mainUnit,
  salesTaxable: taxRate > 0,
  purchaseTaxable: taxRate > 0,
  salesTax: taxRate,
  purchaseTax: taxRate,
});
