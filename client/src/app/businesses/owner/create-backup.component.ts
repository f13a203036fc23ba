/*
 * Offers a backup of the current business through the owner-action component, with no fields of
 * its own and without asking for a password.
 */
import { Component, inject } from '@angular/core';
import { BusinessService } from '@core/api/business.service';
import { SessionService } from '@core/session.service';
import { OwnerActionComponent } from './owner-action.component';

@Component({
  selector: 'app-create-backup',
  imports: [OwnerActionComponent],
  template: `
    <app-owner-action
      title="Create-Backup"
      info="Create-Backup-Info"
      button="Create-Backup"
      icon="save"
      success="Backup-Successful"
      [askPassword]="false"
      [action]="backup"
    />
  `,
  host: { style: 'display: flex' },
})
export class CreateBackupComponent {
  private readonly businessService = inject(BusinessService);
  private readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;

  /**
   * An arrow function, so that this is still the component when the child calls it.
   */
  protected readonly backup = () => this.businessService.backup(this.business);
}
