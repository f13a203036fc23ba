/*
 * Asks for the name of the copy and whether its users come along, and leaves the password and the
 * course of the action to the surrounding owner-action component. That component calls makeCopy,
 * which reads both fields at that moment, so the latest input is sent.
 */
import { Component, inject } from '@angular/core';
import { cutAtWord } from '@common/cut-at-word';
import { translator } from '@common/localization/translator';
import { BusinessService } from '@core/api/business.service';
import { SessionService } from '@core/session.service';
import { FieldComponent } from '@kit/editors/field.component';
import { SwitchComponent } from '@kit/editors/switch.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { OwnerActionComponent } from './owner-action.component';

@Component({
  selector: 'app-copy-business',
  imports: [FieldComponent, OwnerActionComponent, SwitchComponent, TextBoxComponent],
  template: `
    <app-owner-action
      title="Business-Copy"
      info="Business-Copy-Info"
      button="Business-Copy"
      icon="copy"
      success="Copy-Successfully"
      [action]="makeCopy"
      [chosen]="chosen"
    >
      <lg-text-box label="Business-Name" required [maxLength]="60" [(value)]="name" />
      <lg-field label="Copy-Users"><lg-switch [(value)]="copyUsers" /></lg-field>
    </app-owner-action>
  `,
  host: { style: 'display: flex' },
})
export class CopyBusinessComponent {
  private readonly businessService = inject(BusinessService);
  private readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;
  protected name = proposedName(this.business.name);
  protected copyUsers = true;

  protected readonly chosen = () => this.name;

  protected readonly makeCopy = (password: string) =>
    this.businessService.makeCopy(this.business, { name: this.name, password, copyUsers: this.copyUsers });
}

/**
 * Shortens the old name and not the ending, to stay within the 60 characters of the text box. With
 * the ending " - Copy", which has 7, the name is cut for a length of 53.
 */
function proposedName(name: string): string {
  const ending = ` - ${translator().translate('Copy')}`;
  return cutAtWord(name, 60 - ending.length) + ending;
}
