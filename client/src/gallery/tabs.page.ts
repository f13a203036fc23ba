/*
 * Shows a tab strip twice over one list and one selected index, then a panel whose second tab is
 * kept invisible. Both strips bind the index both ways, so choosing in either one moves the other
 * and the text under the first. The narrow section gives the same five tabs only 300 pixels.
 */
import { Component } from '@angular/core';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { type Tab, TabsComponent } from '@kit/layers/tabs.component';

@Component({
  imports: [TabDirective, TabPanelComponent, TabsComponent],
  template: `
    <section>
      <h2>Tabs with counts</h2>
      <lg-tabs [items]="statuses" [(selectedIndex)]="status" />
      <p>{{ statuses[status].text }}</p>
    </section>
    <section class="narrow">
      <h2>Too many for their place</h2>
      <lg-tabs [items]="statuses" [(selectedIndex)]="status" />
    </section>
    <section>
      <h2>Tab panel</h2>
      <lg-tab-panel keep>
        <ng-template lgTab="General" icon="info"
          ><p>One <input aria-label="Name" /></p
        ></ng-template>
        <ng-template lgTab="Hidden" [visible]="false">Never</ng-template>
        <ng-template lgTab="Address" icon="home"><p>Two</p></ng-template>
      </lg-tab-panel>
    </section>
  `,
  styles: `
    .narrow {
      width: 300px;
    }
  `,
})
export default class TabsPage {
  /**
   * A position in `statuses`, which the template reads without a check, so it must stay between 0
   * and 4; 1 prints "Draft".
   */
  protected status = 0;
  protected readonly statuses: Tab[] = [
    { text: 'All', badge: 1248 },
    { text: 'Draft', badge: 14, tone: 'orange' },
    { text: 'Approved', badge: 96, tone: 'blue' },
    { text: 'Received', badge: 1109, tone: 'success' },
    { text: 'Returned', badge: 29, tone: 'purple', disabled: true },
  ];
}
