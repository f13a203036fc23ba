/*
 * Shows a file input that takes several pictures, and a disabled one, and prints how many files
 * were picked.
 */
import { Component } from '@angular/core';
import { FileInputComponent } from '@kit/editors/file-input.component';

@Component({
  imports: [FileInputComponent],
  template: `
    <section>
      <h2>File input</h2>
      <div class="row">
        <lg-file-input text="Select-File" accept="image/*" multiple (picked)="files = $event" />
        <lg-file-input text="Select-File" disabled />
      </div>
      <output>{{ files.length }}</output>
    </section>
  `,
})
export default class FurtherEditorsPage {
  /**
   * Replaced as a whole by what `picked` hands over, not added to; the count starts at 0.
   */
  protected files: File[] = [];
}
