/*
 * Draws one product as a compact row out of a light or full record. The template takes the
 * picture's address from `productPicture` and the small notes from the `notes` getter, and both
 * are worked out again whenever the row is checked. Callers project their own figures into the two
 * marked slots, and the rest of their content goes below the notes.
 */
import { Component, Input } from '@angular/core';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Business } from '@core/models/business';
import type { Product } from '@core/models/product';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { productPicture } from './product-picture';

/** What a row needs of a product: lists hold light ones, too. */
export type RowProduct = Partial<Product> & Pick<Product, 'name' | 'code'>;

/**
 * A product as the row of a list: its name and what is marked `lgFigure`, then its codes and category beside what is
 * marked `lgSecond`. All else stands below.
 */
@Component({
  selector: 'app-product-row',
  imports: [LocalDigitsPipe, WholeNumbersDirective],
  template: `
    <img loading="lazy" [src]="picture(product, business)" [alt]="product.name" />
    <div class="text">
      <div class="lead">
        <bdi class="name lg-lines">{{ product.name | localDigits }}</bdi>
        <ng-content select="[lgFigure]" />
      </div>
      <div>
        <span class="notes">
          @for (note of notes; track $index) {
            <bdi class="lg-cut" [lgWholeNumbers]="note | localDigits"></bdi>
          }
        </span>
        <ng-content select="[lgSecond]" />
      </div>
      <ng-content />
    </div>
  `,
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      padding-block: 8px;
    }
    img {
      flex: none;
      width: 36px;
      height: 36px;
      border-radius: var(--lg-radius);
      object-fit: cover;
    }
    .text {
      flex: 1;
      min-width: 0;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .text > div {
      display: flex;
      gap: 12px;
      align-items: baseline;
      justify-content: space-between;
    }
    .lead {
      color: var(--lg-ink);
      font-size: var(--lg-text);
    }
    .name {
      min-width: 0;
      font-weight: 500;
    }
    /* Prices and stock are shorter than the totals of other lists, and the names need the room. */
    .text ::ng-deep .lg-figures {
      min-width: calc(7.5 * var(--lg-text));
    }
    /* One line: a code that doesn't fit goes to the next, out of sight, for half of it would be another one. */
    .notes {
      display: flex;
      flex: 1;
      flex-wrap: wrap;
      gap: 0 12px;
      height: 1lh;
      overflow: hidden;
    }
  `,
})
export class ProductRowComponent {
  @Input({ required: true }) product!: RowProduct;
  /**
   * May stay null; it is passed on to `productPicture` together with the product.
   */
  @Input() business: Business | null = null;
  /**
   * A template can only call members of its class, so the imported function is held here.
   */
  protected readonly picture = productPicture;

  /**
   * Builds a new array at each check, which is why the template tracks by `$index`: the drawn
   * elements are kept although the array is another one.
   */
  protected get notes(): string[] {
    const { code, productCode, category, barcode } = this.product;
    // Code and category path share one note: 'A1' and 'Tea' give 'A1 · Tea', and without a
    // category it is 'A1' alone, with no dot left over.
    const joined = [code, category?.path].filter(Boolean).join(' · ');
    // Drops what is missing or empty, so that no blank note takes up a gap in the line.
    return [joined, productCode, barcode].filter((note) => !!note) as string[];
  }
}
