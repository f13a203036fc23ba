import { DiscountItemType, isForContacts, isWithin } from '@common/discount-scope';
import { discountOf } from '@common/invoice-arithmetic';
import { currencyPrecision } from '@common/localization/currency-precision';
import { CurrencyHelper } from '@core/currency-helper';
import type { DiscountItem } from '@core/models/discount-item';
import type { Invoice } from '@core/models/invoice';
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

/**
 * The rules that an invoice has taken. They follow its lines, except those whose discount somebody has typed since. Where
 * nobody knows any more on which terms they were taken, the lines keep their discounts.
 */
export class TakenRules {
  /** The lines as they were when the rules have given their discounts last; empty before the first time. */
  private state = '';
  /**
   * The products of stored lines that got no discount from these rules, by the line's key: another rule that has given one
   * may be deleted, and a product may have changed its category.
   */
  private readonly left = new Map<string, number>();

  /** With `stored`, the rules have given these lines their discounts already, and go on when one changes. */
  constructor(
    readonly rules: readonly DiscountItem[],
    stored?: InvoiceLines,
  ) {
    if (!stored) return;
    this.state = stateOf(stored);
    for (const row of stored.filled) if (!this.hasGiven(row, stored.invoice)) this.left.set(row.key, row.product!.id);
  }

  /** A rule for contacts discounts the whole invoice. Else each line takes the narrowest rule for its product, if any. */
  apply(lines: InvoiceLines): void {
    if (this.areUnknown || this.state === stateOf(lines)) return;
    const { invoice } = lines;
    if (!this.state) for (const row of this.discounted(lines)) row.giveDiscount('');
    const rows = lines.filled.filter((row) => this.ruleOver(row));
    const whole = this.rules.find(isForContacts);
    if (whole) {
      const gross = rows.reduce((all, row) => all + row.amount, 0);
      lines.shareDiscount(discountBy(whole, CurrencyHelper.fixAmount(gross, invoice.currency), invoice), rows);
    } else {
      for (const row of rows) row.setDiscount(discountBy(this.ruleFor(row)!, row.amount, invoice));
    }
    for (const row of rows) row.giveDiscount(row.discountFormula);
    this.state = stateOf(lines);
  }

  /** Whether somebody has typed another discount, or none, in each line that the rules had discounted. */
  isGivenUp(lines: InvoiceLines): boolean {
    const rows = this.discounted(lines);
    return rows.length > 0 && rows.every((row) => row.discountTyped);
  }

  /** Whether the lines share one amount: then each gets another part when somebody changes the discount of one. */
  shareAmount(lines: InvoiceLines): boolean {
    const isPart = (row: InvoiceItemRow) => !row.discountTyped && Number(row.discountFormula) > 0;
    return this.rules.some(isForContacts) && this.discounted(lines).some(isPart);
  }

  /** The discount of a line as it is stored. A percent with a limit is stored as its amount, for it would lose the limit. */
  storedDiscount(row: InvoiceItemRow): string {
    const { discountFormula, discount } = row;
    const rule = this.ruleOver(row);
    return rule?.percent && rule.amount && discount ? String(discount) : discountFormula;
  }

  /** The rule that a line's discount follows, if any. */
  ruleOver(row: InvoiceItemRow): DiscountItem | undefined {
    return row.discountTyped || this.areUnknown ? undefined : this.ruleFor(row);
  }

  /** Takes back the discounts that the rules have given. */
  withdraw(lines: InvoiceLines): void {
    for (const row of this.discounted(lines)) if (!row.discountTyped) row.giveDiscount('');
  }

  private get areUnknown(): boolean {
    return this.rules.some(({ termsUnknown }) => termsUnknown);
  }

  private discounted({ filled }: InvoiceLines): InvoiceItemRow[] {
    return filled.filter((row) => this.ruleFor(row));
  }

  /** Whether a stored line may have its discount from these rules. */
  private hasGiven(row: InvoiceItemRow, invoice: Invoice): boolean {
    const rule = this.ruleFor(row);
    if (!rule || !row.discount) return false;
    // A rule for contacts is shared by the lines, and a copy counts the rule's amount at another rate.
    if (this.areUnknown || isForContacts(rule) || (rule.amount && !invoice.id)) return true;
    const given = discountOf(discountBy(rule, row.amount, invoice), row.amount, currencyPrecision(invoice.currency));
    return given === row.discount;
  }

  /** The rule that discounts a line: one for contacts, else the narrowest for its product. */
  private ruleFor({ key, product }: InvoiceItemRow): DiscountItem | undefined {
    const { rules } = this;
    const { id, category } = product!;
    if (this.left.get(key) === id) return undefined;
    const path = category?.fullPath ?? '';
    return (
      rules.find(isForContacts) ??
      rules.find((rule) => rule.type === OneProduct && rule.product?.id === id) ??
      rules.find((rule) => rule.type === ProductCategory && isWithin(path, rule.productCategoryPath)) ??
      rules.find((rule) => rule.type === AllProducts)
    );
  }
}

const stateOf = ({ invoice, filled }: InvoiceLines): string =>
  JSON.stringify([
    invoice.currencyRate,
    filled.map(({ product, amount, discountFormula }) => [product!.id, amount, discountFormula]),
  ]);

/**
 * The discount of a rule as it would be typed: the rule's percent, unless its amount is less or stands alone. It is
 * never more than the gross.
 */
function discountBy({ percent, amount }: DiscountItem, gross: number, { currency, currencyRate }: Invoice): string {
  const most = CurrencyHelper.fixAmount(CurrencyHelper.fromHome(amount, currencyRate), currency);
  const isCapped = amount > 0 && (gross * percent) / 100 > most;
  return percent && !isCapped ? `${percent}%` : String(Math.min(most, gross));
}
