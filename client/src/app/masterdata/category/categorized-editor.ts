import { Directive } from '@angular/core';
import type { Category } from '@core/models/category';
import type { Contact } from '@core/models/contact';
import type { Product } from '@core/models/product';
import { EntityEditor } from '@shared/records/entity-editor';

/** The editor of a record that stands in a category: a new one keeps that of the record before it, or takes the first. */
@Directive()
export abstract class CategorizedEditor<T extends Contact | Product> extends EntityEditor<T> {
  private firstCategory: Category | null = null;

  protected override begin(): void {
    const kept = this.record?.category;
    super.begin();
    this.preset(() => (this.record.category ??= kept ?? this.firstCategory));
  }

  /** Takes the categories; bind it to `loaded` of the category select. */
  protected categoriesLoaded(categories: Category[]): void {
    this.firstCategory = categories[0] ?? null;
    if (!this.id) this.preset(() => (this.record.category ??= this.firstCategory));
  }
}
