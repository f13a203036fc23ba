import { Directive, ViewChild } from '@angular/core';
import type { Category } from '@core/models/category';
import { Contact } from '@core/models/contact';
import type { Product } from '@core/models/product';
import { EntityEditor } from '@shared/entity-editor/entity-editor';
import { CategorySelectComponent } from './category-select.component';

/** The editor of a record that stands in a category: a new one keeps that of the record before it, or takes the first. */
@Directive()
export abstract class CategorizedEditor<T extends Contact | Product> extends EntityEditor<T> {
  @ViewChild(CategorySelectComponent, { static: true }) private readonly categorySelect!: CategorySelectComponent;

  override newRecord(): void {
    const kept = this.record?.category;
    super.newRecord();
    const { record } = this;
    const take = (category: Category | undefined) => this.preset(() => (record.category ??= category ?? null));
    if (kept) take(kept);
    else this.categorySelect.getCategories().subscribe(([first]) => take(first));
  }
}
