import { translator } from '@common/localization/translator';

/**
 * Shows local digits in an input of the page that is no editor of the kit; a hidden input holds its value in Latin
 * ones.
 */
export class NumberLocalizer {
  constructor(
    private readonly input: HTMLInputElement,
    private readonly hidden?: HTMLInputElement,
  ) {}

  /** Keeps the digits local from now on. */
  localizeNumbers() {
    for (const event of ['blur', 'focus', 'keyup', 'input', 'keypress']) {
      this.input.addEventListener(event, () => this.localize());
    }
  }

  localize() {
    this.show(translator().convertDigits(this.findActualValue()));
  }

  /** Shows Latin digits again. */
  localizeBack() {
    this.show(this.findActualValue());
  }

  findActualValue(): string {
    return translator().convertDigits(this.input.value, true);
  }

  findTranslatedValue(): string {
    return this.findActualValue();
  }

  private show(text: string) {
    const { input, hidden } = this;
    const latin = this.findActualValue();
    if (hidden) hidden.value = latin;
    input.ariaValueNow = latin;
    if (input.value === text) return; // Writing the same text would end a composition.
    const { selectionStart, selectionEnd } = input;
    input.value = text;
    if (document.activeElement === input) input.setSelectionRange(selectionStart, selectionEnd);
  }
}
