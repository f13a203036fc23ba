/*
 * Looks up who owns the values in a field and shows a warning when one belongs to a record other
 * than the one being edited. A change of the value or the record runs ngOnChanges, which splits
 * the text and starts a search for each value not yet known. Answers go into a map by value, from
 * which the template's condition is worked out, so one that comes late is not taken for the
 * present value's.
 */
import { Component, inject, Input, type OnChanges, type SimpleChanges } from '@angular/core';
import { translator } from '@common/localization/translator';
import { ContactService } from '@core/api/contact.service';
import { ProductService } from '@core/api/product.service';
import type { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { TranslatePipe } from '@core/localization/pipes';
import type { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import type { FinancialYear } from '@core/models/financial-year';
import type { Product } from '@core/models/product';
import { of } from 'rxjs';

/** Warns while a field of a contact or product holds a value that belongs to another record. */
@Component({
  selector: 'app-duplicate-value-warning',
  imports: [TranslatePipe],
  template: `
    @if (visible) {
      <span role="status">{{ error | translate }}</span>
    }
  `,
  styles: `
    span {
      color: var(--lg-orange);
      font-size: var(--lg-small);
    }
  `,
})
export class DuplicateValueWarningComponent implements OnChanges {
  @Input({ required: true }) entity!: Contact | Product;
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /** The name of the field in the server's search; the next is that on the record. */
  @Input() serverField = '';
  @Input() clientField = '';
  @Input() value: string | null = '';
  /** Finds the values in a field's text that holds several. */
  @Input() valuesIn = (text: string): string[] => (text ? [text] : []);
  @Input() error = 'Duplicate';

  /** The records to which the values belong, as far as the server has been asked; null for nobody's. */
  private readonly owners = new Map<string, number | null>();
  private values: string[] = [];
  private readonly contactService = inject(ContactService);
  private readonly productService = inject(ProductService);
  private readonly http = inject(HttpService);

  ngOnChanges(changes: SimpleChanges): void {
    const { entity } = this;
    const read = (text: string | null) => this.valuesIn(clean(text));
    // The record's own values are entered before the searches start, so its saved code is neither
    // sought nor warned of.
    if (changes['entity'] && entity.id) {
      const own = (entity as unknown as Record<string, string>)[this.clientField];
      for (const value of read(own)) this.owners.set(value, entity.id);
    }
    if (!changes['value'] && !changes['entity']) return;
    this.values = read(this.value);
    // Asks by has, since a stored null is an answer too and need not be sought again.
    for (const value of this.values) if (!this.owners.has(value)) this.search(value);
  }

  protected get visible(): boolean {
    // A value without an answer and one of nobody's both fall back to the record's own id, which
    // makes the two sides equal. With record 1, an owner of 2 warns and null does not.
    return this.values.some((value) => (this.owners.get(value) ?? this.entity.id) !== this.entity.id);
  }

  private search(value: string): void {
    const service = this.entity instanceof Contact ? this.contactService : this.productService;
    const { business } = this.businessUser;
    const asked = { field: this.serverField, value };
    const request: HttpRequest<Contact | Product> = service.find(business, this.financialYear, asked);
    // A 404 becomes null, for nobody's value; other failures go to the common handler.
    request
      .handleError((failure) => (failure.status === 404 ? of(null) : this.http.defaultErrorHandler(failure)))
      .subscribe((found: Contact | Product | null) => this.owners.set(value, found?.id ?? null));
  }
}

/**
 * Gives equal values one spelling, so that ' ۷ ' and '7' share an entry in the map; null becomes
 * an empty text.
 */
function clean(text: string | null | undefined): string {
  return translator().convertDigits(String(text ?? '').trim(), true);
}
