/*
 * Checks that validating a form brings back the hidden tab of a faulty field and focuses the
 * field. The index is bound both ways, so the test changes tabs through `tab` and reads the
 * panel's answer there.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Translator, useTranslator } from '@common/localization/translator';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { TabDirective, TabPanelComponent } from './tab-panel.component';

@Component({
  imports: [TabDirective, TabPanelComponent, TextBoxComponent, ValidationGroupDirective],
  template: `
    <form lgValidationGroup #group="lgValidationGroup">
      <lg-tab-panel keep [(selectedIndex)]="tab">
        <ng-template lgTab="General"><lg-text-box label="Name" /></ng-template>
        <ng-template lgTab="Dates"><lg-text-box required label="Date" /></ng-template>
      </lg-tab-panel>
    </form>
  `,
})
class HostComponent {
  /**
   * The second tab comes first so that its body gets created; `keep` then leaves the required
   * field in the page, hidden, once the first tab is chosen.
   */
  tab = 1;
}

it('turns to the tab of a field that is not right, which has been left for another', () => {
  useTranslator(new Translator('en'));
  const fixture = TestBed.createComponent(HostComponent);
  fixture.detectChanges();
  fixture.componentInstance.tab = 0;
  fixture.changeDetectorRef.markForCheck();
  fixture.detectChanges();
  const group = fixture.debugElement.children[0].references['group'] as ValidationGroupDirective;
  expect(group.validate().isValid).toBe(false);
  expect(fixture.componentInstance.tab).toBe(1);
  expect(document.activeElement!.closest('[hidden]')).toBeNull();
  // The check before would also pass with the focus on the page body, so this one is needed too.
  expect(document.activeElement!.closest('lg-text-box')).not.toBeNull();
});
