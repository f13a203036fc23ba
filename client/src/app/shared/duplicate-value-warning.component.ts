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
  @Input() error = 'Duplicate';

  protected visible = false;
  /** The records to which the values belong, as far as the server has been asked; null for nobody's. */
  private readonly owners = new Map<string, number | null>();
  private sought = '';
  private readonly contactService = inject(ContactService);
  private readonly productService = inject(ProductService);
  private readonly http = inject(HttpService);

  ngOnChanges(changes: SimpleChanges): void {
    if (changes['entity'] && this.entity.id) this.remember(this.entity);
    if (changes['value'] || changes['entity']) this.check(clean(this.value));
  }

  private check(value: string): void {
    this.sought = value;
    this.visible = false;
    if (!value) return;
    if (this.owners.has(value)) this.show(value);
    else this.search(value);
  }

  private search(value: string): void {
    const service = this.entity instanceof Contact ? this.contactService : this.productService;
    const { business } = this.businessUser;
    const asked = { field: this.serverField, value };
    const request: HttpRequest<Contact | Product> = service.find(business, this.financialYear, asked);
    request
      .handleError((failure) => (failure.status === 404 ? of(null) : this.http.defaultErrorHandler(failure)))
      .subscribe((found: Contact | Product | null) => {
        if (found) this.remember(found);
        this.owners.set(value, found?.id ?? null);
        this.show(value);
      });
  }

  /** Shows the warning for a value, unless another one has been typed when the answer comes. */
  private show(value: string): void {
    const owner = this.owners.get(value);
    if (value === this.sought) this.visible = !!owner && owner !== this.entity.id;
  }

  private remember(record: Contact | Product): void {
    const value = clean((record as unknown as Record<string, string>)[this.clientField]);
    if (value) this.owners.set(value, record.id);
  }
}

function clean(text: string | null | undefined): string {
  return translator().convertDigits(String(text ?? '').trim(), true);
}
