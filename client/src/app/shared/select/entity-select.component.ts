/*
 * Draws an `EntitySelect`: the template hands its state and configuration down to one
 * `app-basic-select`, and a changed value goes back up through `select.pick`, which stores and
 * emits it. The two templates are projected content, written between this element's tags. The
 * select holds this component as its view in turn, and reaches the inner box through it.
 */
import { Component, ContentChild, Input, TemplateRef, ViewChild } from '@angular/core';
import { BasicSelectComponent } from './basic-select.component';
import type { EntitySelect } from './entity-select';

/** The view of an entity select, whose two templates stand inside it: a row of the list, and the editor of a new one. */
@Component({
  selector: 'app-entity-select',
  imports: [BasicSelectComponent],
  template: `
    <app-basic-select
      [label]="select.label"
      [title]="select.config.title"
      [objectTitle]="select.config.objectTitle"
      [emptyText]="select.emptyText"
      [dataSource]="select.dataSource"
      [calcDisplayValue]="select.display"
      [searchFields]="select.config.searchFields"
      [mainSearchField]="select.config.mainSearchField ?? ''"
      [searchSort]="select.config.searchSort ?? null"
      [required]="select.required"
      [showNewButton]="select.mayAdd && !!fragmentTemplate"
      [showClearButton]="select.showClearButton"
      [readOnly]="select.readOnly"
      [disabled]="select.disabled"
      [dropDownWidth]="select.config.dropDownWidth ?? 300"
      [gridCellInfo]="select.gridCellInfo"
      [itemTemplate]="itemTemplate"
      [fragmentTemplate]="fragmentTemplate ?? null"
      [beforeNew]="select.beforeNew"
      [value]="select.value"
      (valueChange)="select.pick($event)"
    />
  `,
})
export class EntitySelectComponent<T extends object> {
  @Input({ required: true }) select!: EntitySelect<T>;
  @ContentChild('itemTemplate', { static: true }) protected readonly itemTemplate!: TemplateRef<unknown>;
  /**
   * Without this template the button for a new record stays hidden, even where `select.mayAdd` is
   * true.
   */
  @ContentChild('fragmentTemplate', { static: true }) protected readonly fragmentTemplate?: TemplateRef<unknown>;
  @ViewChild(BasicSelectComponent) private readonly basicSelect?: BasicSelectComponent<T>;

  /**
   * False until the view exists. `EntitySelect` asks this when its list is outdated: a closed
   * select drops the old list at once, an open one keeps it until the new one comes.
   */
  get isOpen(): boolean {
    return !!this.basicSelect?.isOpen;
  }

  focus(): void {
    this.basicSelect?.focus();
  }
}
