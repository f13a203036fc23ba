import { DiscountItemType, discountTitles } from '@common/discount-scope';
import { translator } from '@common/localization/translator';
import { DateHelper } from '../date-helper';
import { Category } from './category';
import { Contact } from './contact';
import { fill, type Json } from './model';
import { Product } from './product';

/** A rule that offers invoices a discount for some days. `type` says which of its links and paths counts. */
export class DiscountItem {
  id = 0;
  title = '';
  type = DiscountItemType.Product;
  product: Product | null = null;
  contact: Contact | null = null;
  productCategoryPath = '';
  contactCategoryPath = '';
  percent = 0;
  /** The discount in the business's currency; beside a percent, the most that the percent may come to. */
  amount = 0;
  oneTime = false;
  useCount = 0;
  useDate: Date | null = null;
  /** The invoice that used the discount last. */
  info = '';
  /** The first day on which the discount holds; the last one follows. */
  validFrom = DateHelper.today();
  validTo = DateHelper.today();
  /** Of a stored sale's rule: it was taken before its terms were kept, and has been changed since. */
  termsUnknown = false;
  /** Whether a new sale would get the discount on the same terms. */
  offered = true;

  constructor(json?: Json) {
    fill(this, json, { dates: ['validFrom', 'validTo', 'useDate'], links: { product: Product, contact: Contact } });
  }

  get expired(): boolean {
    return DateHelper.compare(this.validTo, DateHelper.today()) < 0;
  }

  get activated(): boolean {
    return DateHelper.compare(this.validFrom, DateHelper.today()) <= 0 && !this.expired;
  }

  /** The category, which has nothing but its path. */
  get category(): Category | null {
    const isOfCategory = [DiscountItemType.ProductCategory, DiscountItemType.ContactCategory].includes(this.type);
    return isOfCategory && this.description ? new Category({ path: this.description }) : null;
  }

  get productCode(): string {
    return this.product?.code ?? '';
  }

  get contactCode(): string {
    return this.contact?.code ?? '';
  }

  /** The records that the discount is for; empty where it holds for all. */
  get description(): string {
    switch (this.type) {
      case DiscountItemType.Product:
        return this.product?.displayName ?? '';
      case DiscountItemType.Contact:
        return this.contact?.getDisplayName() ?? '';
      case DiscountItemType.ProductCategory:
        return this.productCategoryPath;
      case DiscountItemType.ContactCategory:
        return this.contactCategoryPath;
      default:
        return '';
    }
  }

  get fullDescription(): string {
    return this.description || translator().translate(discountTitles[this.type]);
  }

  /** The form in which the discount is sent: its product and contact as their codes. */
  toObjectId() {
    const { id, title, type, productCode, contactCode, productCategoryPath, contactCategoryPath } = this;
    const { percent, amount, oneTime, validFrom, validTo } = this;
    const { requestMark, stateMark } = this as Json;
    return {
      requestMark,
      stateMark,
      id,
      title,
      type,
      productCode,
      contactCode,
      productCategoryPath,
      contactCategoryPath,
      percent,
      amount,
      oneTime,
      validFrom,
      validTo,
    };
  }
}
