import { Component } from '@angular/core';
import { ColorBoxComponent } from '@kit/editors/color-box.component';
import { FileInputComponent } from '@kit/editors/file-input.component';

@Component({
  imports: [ColorBoxComponent, FileInputComponent],
  template: `
    <section>
      <h2>Colour box</h2>
      <div class="row">
        <lg-color-box [label]="$any('Color')" showClearButton [(value)]="color" />
        <lg-color-box [label]="$any('Color')" alpha [(value)]="color" />
        <lg-color-box [label]="$any('Color')" readOnly [value]="color" />
      </div>
      <output>{{ color }}</output>
    </section>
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
  protected color = '#1863b4';
  protected files: File[] = [];
}
