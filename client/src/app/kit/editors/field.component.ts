import { booleanAttribute, Component, Input } from '@angular/core';
import { TranslatePipe } from '@kit/localization/pipes';

let count = 0;

/** An editor inside a field, as far as the field needs to know it. */
interface Inner {
  label: Message;
  validator: { error: string };
  answerLabel(): void;
}

/**
 * The place of an editor in a form: the name above, the error below, then whatever stands in `lgFacts` (balance,
 * credit). Editors with a `label` bring their own; others, such as entity selects, stand inside one.
 */
@Component({
  selector: 'lg-field',
  imports: [TranslatePipe],
  template: `
    @if (label) {
      <label [id]="labelId" [attr.for]="for || null">
        {{ label | translate }}
        @if (required) {
          <i aria-hidden="true">*</i>
        }
      </label>
    }
    <ng-content />
    @if (shownError) {
      <span class="lg-field-error" [id]="errorId" role="alert">{{ shownError }}</span>
    }
    <ng-content select="[lgFacts]" />
  `,
  styleUrl: './field.component.scss',
  host: { '(click)': 'clicked($event)' },
})
export class FieldComponent {
  /** A message key or ready text. */
  @Input() label: Message = '';
  @Input({ transform: booleanAttribute }) required = false;
  @Input() error = '';
  /** The id of the input that the label belongs to. */
  @Input() for = '';
  @Input() labelId = `lg-field-${++count}`;

  private readonly inner = new Set<Inner>();

  /**
   * Takes in an editor without a label of its own: this field names it and shows its errors here, until the editor is
   * let go.
   */
  adopt(editor: Inner): () => void {
    this.inner.add(editor);
    return () => this.inner.delete(editor);
  }

  get errorId() {
    return `${this.labelId}-error`;
  }

  protected get shownError() {
    return (
      this.error || [...this.inner].find(({ label, validator }) => !label && validator.error)?.validator.error || ''
    );
  }

  /** A label without an input of its own leads to the first editor inside, as labels do. */
  protected clicked({ target }: Event) {
    if (!this.for && (target as HTMLElement).id === this.labelId) [...this.inner][0]?.answerLabel();
  }
}
