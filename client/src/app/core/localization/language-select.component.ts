import { Component, ElementRef, EventEmitter, inject, Input, Output } from '@angular/core';
import { afterPaint } from '@kit/after-paint';
import { newRandomId } from '../random-id';
import { UiHelperService } from '../ui-helper.service';
import { LocalizationManager, type LanguageEntry } from './localization-manager';
import { TranslatePipe } from './pipes';

/** The languages side by side, each by its own name. Plain radio buttons: the first page shows them too. */
@Component({
  selector: 'app-language-select',
  imports: [TranslatePipe],
  template: `
    <div role="radiogroup" [attr.aria-label]="'Language' | translate">
      @for (entry of languages; track entry.locale) {
        <label [lang]="entry.locale">
          <input type="radio" [name]="group" [checked]="entry === selected" (change)="select(entry)" />
          <span>{{ entry.translated }}</span>
        </label>
      }
    </div>
  `,
  styles: `
    div {
      display: inline-flex;
      gap: 4px;
    }
    label {
      position: relative;
      cursor: pointer;
    }
    input {
      position: absolute;
      inset: 0;
      margin: 0;
      opacity: 0;
      cursor: inherit;
    }
    span {
      display: block;
      padding: 2px 10px;
      border-radius: var(--lg-radius);
      color: var(--lg-ink-2);
      font-family: var(--lg-font);
    }
    input:checked + span {
      background: var(--lg-surface);
      color: var(--lg-ink);
      font-weight: 500;
    }
    input:focus-visible + span {
      outline: 2px solid var(--lg-accent);
    }
    :host-context(.app-mobile) span {
      padding-block: 10px;
    }
  `,
})
export class LanguageSelectComponent {
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly uiHelperService = inject(UiHelperService);
  /**
   * Whether the choice changes the language of the screen; off where that of something else is chosen, such as a print.
   */
  @Input() changeUiLanguage = true;
  @Output() readonly languageChanged = new EventEmitter<LanguageEntry>();

  readonly languages = LocalizationManager.languages;
  selected =
    this.languages.find(({ locale }) => locale === this.uiHelperService.getLanguage()) ??
    LocalizationManager.languages[0];
  protected readonly group = newRandomId();

  select(entry: LanguageEntry): void {
    this.selected = entry;
    if (this.changeUiLanguage) this.uiHelperService.setLanguage(entry.locale);
    this.languageChanged.emit(entry);
    // The screen is built again in the new language, so the focus is put back where it was.
    afterPaint(() => this.host.isConnected || this.focus());
  }

  /** Leads the keyboard to the chosen language, also where the screen has been built again. */
  focus(): void {
    document.querySelector<HTMLElement>('app-language-select :checked')?.focus();
  }
}
