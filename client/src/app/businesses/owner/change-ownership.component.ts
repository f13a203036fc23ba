/*
 * Offers the members who can take the business over and passes the chosen one, with the password,
 * to the service. The surrounding owner-action component gets the two functions chosen and
 * changeOwnership as inputs and decides when to call them.
 */
import { Component, inject } from '@angular/core';
import { BusinessUserStatus } from '@common/enums';
import { BusinessService } from '@core/api/business.service';
import { TranslatePipe } from '@core/localization/pipes';
import { SessionService } from '@core/session.service';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { OwnerActionComponent } from './owner-action.component';

interface Listed {
  userId: number | null;
  name: string;
  emailOrPhone: string;
}

/** Hands the business over to one of its members. */
@Component({
  selector: 'app-change-ownership',
  imports: [OwnerActionComponent, SelectBoxComponent, TranslatePipe],
  template: `
    <app-owner-action
      title="Change-Ownership"
      info="Change-Ownership-Info"
      button="Change-Ownership"
      icon="owner"
      tone="danger"
      success="Ownership-Transfer-Successfully"
      [disabled]="!users?.length"
      [action]="changeOwnership"
      [chosen]="chosen"
    >
      @if (!users || users.length) {
        <lg-select-box
          searchEnabled
          label="New-Owner"
          required
          [displayExpr]="display"
          [items]="users ?? []"
          [(value)]="next"
        />
      } @else {
        <b role="status">{{ 'No-Member-To-Own' | translate }}</b>
      }
    </app-owner-action>
  `,
  host: { style: 'display: flex' },
})
export class ChangeOwnershipComponent {
  /**
   * Null until the members have arrived: the select box is shown empty meanwhile, and the message
   * that there is no member appears only for an empty list.
   */
  protected users: Listed[] | null = null;
  protected next: Listed | null = null;
  private readonly businessService = inject(BusinessService);
  private readonly business = inject(SessionService).getCurrentBusinessUser().value!.business;

  /**
   * Keeps members who have accepted their invitation, and leaves out the present owner.
   */
  constructor() {
    this.businessService
      .users(this.business)
      .subscribe(
        (users) => (this.users = users.filter(({ status, owner }) => status === BusinessUserStatus.Accepted && !owner)),
      );
  }

  /**
   * A member without a name is shown by the address or number alone, without brackets.
   */
  protected readonly display = ({ name, emailOrPhone }: Listed) => (name ? `${name} (${emailOrPhone})` : emailOrPhone);

  protected readonly chosen = () => this.next?.emailOrPhone ?? '';

  /**
   * An arrow function, so that this stays the component when another one calls it. It needs a
   * chosen member, as next is read without a check.
   */
  protected readonly changeOwnership = (password: string) => {
    const { emailOrPhone, userId } = this.next!;
    return this.businessService.changeOwnership(this.business, { emailOrPhone, userId, password });
  };
}
