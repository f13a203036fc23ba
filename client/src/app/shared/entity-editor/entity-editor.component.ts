/*
 * Lays out an editor's header above its scrolling form and carries the header's clicks to the
 * `EntityEditor` it is given. The editor keeps the record, the loading flag and the tracker of
 * changes, and the header's inputs are read from there; the view itself adds the validation group
 * and the focus. A save passes through the group before it reaches the editor, while a new record
 * starts in the editor, which calls back here.
 */
import { afterNextRender, Component, ElementRef, inject, Input, type OnInit } from '@angular/core';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '../app-header/app-header.component';
import type { EntityEditor } from './entity-editor';

/**
 * The view of an entity's editor: its header, and below it the form that stands inside. What is marked `lgHeader` goes
 * into the header; typing begins in the editor marked `lgFirst`.
 */
@Component({
  selector: 'app-entity-editor',
  imports: [AppHeaderComponent],
  hostDirectives: [ValidationGroupDirective],
  template: `
    <app-app-header
      [title]="editor.config.title"
      [applyTitle]="editor.showNew"
      [loading]="editor.loading"
      [changed]="editor.tracker.hasChanged()"
      [showNew]="editor.showNew && editor.maySave"
      [showSave]="editor.maySave"
      [showHistory]="editor.showHistory && !editor.mobile && editor.record.id > 0"
      [historyObjectType]="editor.config.objectType"
      [historyObjectId]="editor.record.id"
      [showArchive]="editor.record.id > 0 && !!editor.noteKey"
      [archiveObjectType]="editor.config.objectType"
      [archiveObjectId]="editor.record.id"
      [showNote]="editor.record.id > 0 && !!editor.noteKey"
      [noteKey]="editor.noteKey"
      (newClick)="newRecord()"
      (saveClick)="save()"
      (backClick)="editor.cancel()"
    >
      <ng-template #buttonsTemplate><ng-content select="[lgHeader]" /></ng-template>
    </app-app-header>
    <div class="form"><ng-content /></div>
  `,
  styles: `
    :host {
      display: flex;
      flex: 1;
      flex-direction: column;
      min-height: 0;
      background: var(--lg-surface);
    }
    .form {
      flex: 1;
      padding: var(--lg-pad);
      overflow: auto;
    }
  `,
})
export class EntityEditorComponent<T extends { id: number; code?: string }> implements OnInit {
  @Input({ required: true }) editor!: EntityEditor<T>;
  private readonly group = inject(ValidationGroupDirective);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  /**
   * The form's inputs aren't in the page yet while the constructor runs, so the search for the
   * first one waits for a render.
   */
  constructor() {
    afterNextRender(() => this.focusFirst());
  }

  /**
   * `editor` is still undefined in the constructor. The permission is read once here, so the group
   * doesn't follow a later change of it.
   */
  ngOnInit(): void {
    this.group.readOnly = !this.editor.maySave;
  }

  protected newRecord(): void {
    // The callback runs after the tracker has let the new record through and the editor has opened
    // it, so a refused request leaves focus and validation as they were.
    this.editor.newClick(() => (this.focusFirst(), this.group.reset()));
  }

  protected save(): void {
    // The editor's own `save` checks just that no save is running, so an invalid form has to be
    // stopped here.
    if (this.group.validate().isValid) this.editor.save();
  }

  /** On phones that would call up the keyboard over the form. */
  private focusFirst(): void {
    if (!this.editor.mobile) this.host.querySelector<HTMLElement>('[lgFirst] input')?.focus();
  }
}
