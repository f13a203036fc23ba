/*
 * Draws one member of a business as a row: picture, name, type and last login, with the phone
 * number or the state of the invitation at the end. Name, mail address, login and phone number
 * show only once the member has accepted; until then the address stands in for the name. The texts
 * are worked out anew whenever the template is checked, but the link to the user log only once,
 * when the row is created.
 */
import { Component, Input, inject } from '@angular/core';
import { RouterLink } from '@angular/router';
import { BusinessUserStatus } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import type { BusinessMember } from '@core/models/business-member';
import { PageUrl } from '@core/page-url';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { IconComponent } from '@kit/icons/icon.component';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';

/** A member of the business as the row of a list. */
@Component({
  selector: 'app-member-list-view',
  imports: [IconComponent, LocalDigitsPipe, RouterLink, TranslatePipe],
  template: `
    @let accepted = member.status === Status.Accepted;
    @if (member.image && !broken) {
      <img [src]="member.image" [alt]="member.name" (error)="broken = true" />
    } @else {
      <span class="picture"><lg-icon name="user" /></span>
    }
    <div class="text">
      <bdi class="name">{{ (accepted && member.name) || address }}</bdi>
      <div class="facts">
        <span>{{ member.userTypeName | translate }}</span>
        @if (accepted && member.email) {
          <bdi dir="ltr">{{ member.email }}</bdi>
        }
      </div>
      @if (accepted && member.lastLoginDate) {
        <div class="facts">
          <span>{{ lastLogin(member.lastLoginDate) }}</span>
          @if (logUrl) {
            <a [routerLink]="logUrl" [queryParams]="{ id: member.emailOrPhone }">{{ 'Reports_UserLog' | translate }}</a>
          }
        </div>
      }
    </div>
    @if (accepted && member.phone) {
      <span class="said hint"
        ><lg-icon name="phone" /><bdi dir="ltr">{{ member.phone | localDigits }}</bdi></span
      >
    } @else if (member.status === Status.Invited) {
      <span class="invited">{{ 'Invitation-Sent' | translate }}</span>
    } @else if (member.status === Status.Rejected) {
      <span class="red">{{ 'Invitation-Rejected' | translate }}</span>
    }
  `,
  styleUrl: '../settings.scss',
  styles: `
    :host {
      display: flex;
      gap: 12px;
      align-items: center;
      padding-block: 8px;
    }
    img,
    .picture {
      display: grid;
      flex: none;
      place-items: center;
      width: 36px;
      height: 36px;
      border-radius: 50%;
      background: var(--lg-sunken);
    }
    .text {
      flex: 1;
      min-width: 0;
      overflow-wrap: anywhere;
    }
    .name {
      font-weight: 500;
    }
    .facts {
      display: flex;
      flex-wrap: wrap;
      gap: 0 12px;
      color: var(--lg-ink-2);
      font-size: var(--lg-small);
    }
    .invited {
      color: var(--lg-blue);
    }
    /* A phone has no room beside the mail address: the number stands below it. */
    :host-context(.app-mobile) {
      flex-wrap: wrap;
      row-gap: 0;
      .text {
        flex-basis: calc(100% - 48px);
      }
      .text ~ * {
        margin-inline-start: 48px;
      }
    }
  `,
})
export class MemberListViewComponent {
  @Input({ required: true }) member!: BusinessMember;

  /**
   * Turns true when the image fails to load and is not set back; the template then draws the user
   * icon instead.
   */
  protected broken = false;
  /**
   * A template reaches only the members of its class, so the enum is handed over for the
   * comparisons there.
   */
  protected readonly Status = BusinessUserStatus;
  /**
   * Has to stand above logUrl: fields are initialised in the order they are written, and logUrl
   * reads the session.
   */
  private readonly session = inject(SessionService);
  /**
   * An empty string means no link. The mobile version ends the test before the session is read;
   * otherwise the business user, and for the link the financial year too, must already be set, as
   * both are taken without a check.
   */
  protected readonly logUrl =
    !inject(UiHelperService).isMobileVersion() &&
    this.session.getCurrentBusinessUser().value!.hasPermission(Permission.Reports_UserLog)
      ? PageUrl.getAppUrl(this.session.getCurrentFinancialYear().value!, PageUrl.RptUsersLog)
      : '';

  /** A number is written as people read it; the digits of a mail address are typed as they stand. */
  protected get address(): string {
    // Serves an accepted member too, if the name is empty.
    const { emailOrPhone } = this.member;
    return emailOrPhone.includes('@') ? emailOrPhone : translator().convertDigits(emailOrPhone);
  }

  /**
   * The template calls it only when there has been a login. Date and time are passed apart, so the
   * message has to take the date first.
   */
  protected lastLogin(date: Date): string {
    const words = translator();
    return words.translate(
      'Last-Login-Date-Message',
      words.formatDate(date, 'longDate'),
      words.formatDate(date, 'HH:mm'),
    );
  }
}
