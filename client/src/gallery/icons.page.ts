/*
 * Draws each icon exported by the two drawing modules beside its name, in one sorted grid.
 */
import { Component } from '@angular/core';
import * as drawings from '@kit/icons/drawings';
import { IconComponent } from '@kit/icons/icon.component';
import * as startDrawings from '@kit/icons/start-drawings';

@Component({
  imports: [IconComponent],
  template: `
    <section>
      <h2>Icons</h2>
      <ul dir="ltr">
        @for (name of names; track name) {
          <li><lg-icon [name]="name" /> {{ name }}</li>
        }
      </ul>
    </section>
  `,
  styles: `
    ul {
      display: grid;
      grid-template-columns: repeat(auto-fill, minmax(130px, 1fr));
      gap: 8px;
      margin: 0;
      padding: 0;
      list-style: none;
    }
    li {
      display: flex;
      gap: 8px;
      align-items: center;
    }
  `,
})
export default class IconsPage {
  /**
   * The export names of both modules serve as icon names, so a new export appears here by itself.
   * The spread makes a new array, which `sort` may reorder in place.
   */
  protected readonly names = [...Object.keys(startDrawings), ...Object.keys(drawings)].sort();
}
