import { DiscountItemType, isForContacts, isWithin } from '@common/discount-scope';
import { CurrencyHelper } from '@core/currency-helper';
import type { DiscountItem } from '@core/models/discount-item';
import type { Invoice } from '@core/models/invoice';
import type { Product } from '@core/models/product';
import type { InvoiceItemRow } from '../lines/invoice-item-row';
import type { InvoiceLines } from '../lines/invoice-lines';

const { Contact, ContactCategory, AllContacts, Product: OneProduct, ProductCategory, AllProducts } = DiscountItemType;

/** The rules that are ticked at first: one for the contact before any for products, the narrower before the wider. */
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

/** The rules that an invoice has taken. They follow its lines, except those whose discount somebody has typed since. */
export class TakenRules {
  /** The discounts that the rules have given, by the keys of the lines; null before the first time. */
  private given: Map<string, string> | null = null;

  constructor(readonly rules: readonly DiscountItem[]) {}

  /** A rule for contacts discounts the whole invoice. Else each line takes the narrowest rule for its product, if any. */
  apply(lines: InvoiceLines): void {
    const rows = this.given ? this.withdraw(lines) : lines.filled;
    const { invoice } = lines;
    const whole = this.rules.find(isForContacts);
    let discounted = rows;
    if (whole) {
      const gross = rows.reduce((all, row) => all + row.amount, 0);
      lines.shareDiscount(discountBy(whole, CurrencyHelper.fixAmount(gross, invoice.currency), invoice), rows);
    } else {
      discounted = rows.filter((row) => {
        const rule = this.ruleFor(row.product!);
        if (rule) row.setDiscount(discountBy(rule, row.amount, invoice));
        return !!rule;
      });
    }
    this.given = new Map(discounted.map((row) => [row.key, row.discountFormula]));
  }

  /** The discount of a line as it is stored. A percent with a limit is stored as its amount, for it would lose the limit. */
  storedDiscount({ key, product, discountFormula, discount }: InvoiceItemRow): string {
    const rule = this.given?.get(key) === discountFormula ? this.ruleFor(product!) : undefined;
    return rule?.percent && rule.amount && discount ? String(discount) : discountFormula;
  }

  /** The rule that discounts a product: one for contacts, else the narrowest. */
  private ruleFor({ id, category }: Product): DiscountItem | undefined {
    const { rules } = this;
    const path = category?.fullPath ?? '';
    return (
      rules.find(isForContacts) ??
      rules.find((rule) => rule.type === OneProduct && rule.product?.id === id) ??
      rules.find((rule) => rule.type === ProductCategory && isWithin(path, rule.productCategoryPath)) ??
      rules.find((rule) => rule.type === AllProducts)
    );
  }

  /** Takes back the discounts that the rules have given. Answers the lines that have no discount of their own. */
  withdraw({ filled }: InvoiceLines): InvoiceItemRow[] {
    const rows = filled.filter((row) => row.discountFormula === (this.given?.get(row.key) ?? ''));
    for (const row of rows) row.setDiscount('');
    return rows;
  }
}

/**
 * The discount of a rule as it would be typed: the rule's percent, unless its amount is less or stands alone. It is
 * never more than the gross.
 */
function discountBy({ percent, amount }: DiscountItem, gross: number, { currency, currencyRate }: Invoice): string {
  const most = CurrencyHelper.fixAmount(CurrencyHelper.fromHome(amount, currencyRate), currency);
  const isCapped = amount > 0 && (gross * percent) / 100 > most;
  return percent && !isCapped ? `${percent}%` : String(Math.min(most, gross));
}
