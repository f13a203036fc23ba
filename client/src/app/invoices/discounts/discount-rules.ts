import { DiscountItemType, isForContacts, isWithin } from '@common/discount-scope';
import { isRate } from '@common/money';
import { CurrencyHelper } from '@core/currency-helper';
import type { DiscountItem } from '@core/models/discount-item';
import type { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import type { InvoiceLines } from '../lines/invoice-lines';

const { Contact, ContactCategory, AllContacts, Product: OneProduct, ProductCategory, AllProducts } = DiscountItemType;

/** What is ticked at first: a rule for the contact before any for products, the narrower before the wider. */
export function proposedRules(offered: DiscountItem[]): DiscountItem[] {
  for (const scope of [Contact, ContactCategory, AllContacts, OneProduct, ProductCategory, AllProducts]) {
    const rules = offered.filter(({ type }) => type === scope);
    if (rules.length) return scope === OneProduct || scope === ProductCategory ? rules : rules.slice(0, 1);
  }
  return [];
}

/** The choice after a further rule was ticked: one for contacts stands alone, those for products go together. */
export function withRule(chosen: DiscountItem[], rule: DiscountItem): DiscountItem[] {
  return isForContacts(rule) ? [rule] : [...chosen.filter((other) => !isForContacts(other)), rule];
}

/** A rule for contacts discounts the whole invoice. Else each line takes the narrowest rule for its product, if any. */
export function applyRules(lines: InvoiceLines, rules: DiscountItem[]): void {
  const { invoice, filled } = lines;
  const whole = rules.find(isForContacts);
  if (whole) {
    const gross = filled.reduce((all, row) => all + row.gross, 0);
    return lines.setDiscount(discountBy(whole, CurrencyHelper.fixAmount(gross, invoice.currency), invoice));
  }
  for (const row of filled) {
    const rule = ruleFor(row.product!, rules);
    if (rule) row.setDiscount(discountBy(rule, row.gross, invoice));
  }
  lines.calcTotals();
}

function ruleFor({ id, category }: Product, rules: DiscountItem[]): DiscountItem | undefined {
  const path = category?.fullPath ?? '';
  return (
    rules.find((rule) => rule.type === OneProduct && rule.product?.id === id) ??
    rules.find((rule) => rule.type === ProductCategory && isWithin(path, rule.productCategoryPath)) ??
    rules.find((rule) => rule.type === AllProducts)
  );
}

/** As a discount is typed: the rule's percent, unless its amount is less or stands alone. Never more than the gross. */
function discountBy({ percent, amount }: DiscountItem, gross: number, { currency, currencyRate }: Invoice): string {
  const most = CurrencyHelper.fixAmount(amount / (isRate(currencyRate) ? currencyRate : 1), currency);
  const isCapped = amount > 0 && (gross * percent) / 100 > most;
  return percent && !isCapped ? `${percent}%` : String(Math.min(most, gross));
}
