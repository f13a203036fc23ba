/*
 * Gives the tabs of the member form their data: the choices of the member, the weekdays in local
 * order and the titles of records. It keeps no copy of the member, so a change goes straight into
 * the object inside choices. BusinessUsersComponent makes that object a copy of the listed member,
 * or a new one, and puts it into the list only after a successful save.
 */
import { Component, Input, inject } from '@angular/core';
import { AccessLimitationType as Limit } from '@common/enums';
import { getDayNames, getFirstDayOfWeek } from '@common/localization/local-date';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { DateBoxComponent } from '@kit/editors/date-box.component';
import { NumberBoxComponent } from '@kit/editors/number-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { isTime } from '@kit/editors/text-mask';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { TooltipDirective } from '@kit/layers/tooltip.directive';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import { TagBoxComponent } from '@kit/select/tag-box.component';
import { BankListViewComponent } from '@app/masterdata/bank/bank-list-view.component';
import { CashListViewComponent } from '@app/masterdata/cash/cash-list-view.component';
import { ContactSelectComponent } from '@app/masterdata/contact/contact-select.component';
import { PettyCashListViewComponent } from '@app/masterdata/petty-cash/petty-cash-list-view.component';
import { ProjectListViewComponent } from '@app/masterdata/project/project-list-view.component';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { WarehouseListViewComponent } from '@app/warehouse/warehouse/warehouse-list-view.component';
import { type MemberChoices, type Offered, limitedKinds } from './member-choices';
import { ownRecordLimits } from '@common/permission-catalogue';
import type { PermissionRequirement } from './permission-requirement';

/**
 * The place in this list is the number of the day, with Sunday as 0. The weekdays field relies on
 * this order, and the ids stay the same in every language.
 */
const weekdayIds = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** A member's access, in tabs: rights, limits, times of signing in, and defaults. */
@Component({
  selector: 'app-member-access',
  imports: [
    BankListViewComponent,
    CashListViewComponent,
    CheckBoxComponent,
    ContactSelectComponent,
    DateBoxComponent,
    LocalDigitsPipe,
    NumberBoxComponent,
    PettyCashListViewComponent,
    ProjectListViewComponent,
    SalesmanSelectComponent,
    SelectBoxComponent,
    TabDirective,
    TabPanelComponent,
    TagBoxComponent,
    TextBoxComponent,
    TooltipDirective,
    TranslatePipe,
    WarehouseListViewComponent,
  ],
  templateUrl: './member-access.component.html',
  styleUrl: '../settings.scss',
  styles: `
    .right {
      grid-template-columns: 190px 1fr;
    }
    .right > div {
      display: flex;
      flex-wrap: wrap;
      gap: 6px 20px;
    }
    :host-context(.app-mobile) .right {
      grid-template-columns: 1fr;
    }
  `,
})
export class MemberAccessComponent {
  /**
   * Belongs to the parent. Its lists arrive one by one, and each arrival makes it replace its
   * chosen records and defaults, so read them through this object rather than keeping them in
   * fields here.
   */
  @Input({ required: true }) choices!: MemberChoices;
  @Input() readOnly = false;
  @Input({ required: true }) permissionRequirement!: PermissionRequirement;

  /**
   * Taken once, when the component is built. The assertion means that a business user must be set
   * by then, and the same goes for the year below.
   */
  protected readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  protected readonly year = inject(SessionService).getCurrentFinancialYear().value!;
  /**
   * Mind the negation: true everywhere except in the mobile version.
   */
  protected readonly compact = !inject(UiHelperService).isMobileVersion();
  /**
   * A template reaches only members of its class, so the imported enum and lists are repeated as
   * fields.
   */
  protected readonly Limit = Limit;
  protected readonly projectDocuments = Permission.Project_Documents_Limit;
  protected readonly limitedKinds = limitedKinds;
  protected readonly ownRecordLimits = ownRecordLimits;
  /**
   * One array for the life of the component, so a binding to it sees the same reference at each
   * check.
   */
  protected readonly none: Offered[] = [];
  /**
   * The seven days, starting with the first day of the local week. The id list is mapped only for
   * its seven places; which day stands there is worked out below.
   */
  protected readonly weekdays = weekdayIds.map((_, place) => {
    // The remainder wraps the week round. If it starts on day 6, place 0 gives 6 (Saturday), place
    // 1 gives 7 % 7 = 0 (Sunday) and place 6 gives 12 % 7 = 5 (Friday).
    const day = (getFirstDayOfWeek() + place) % 7;
    // Id and text must be taken with the same number, or a ticked day would be stored as another
    // one.
    return { id: weekdayIds[day], text: getDayNames('wide')[day] };
  });

  /** Takes over a time that is typed in full. Half a one stays in its box, which refuses it. */
  protected setTime(end: 'fromHourMinute' | 'toHourMinute', text: string): void {
    // Until the text is complete, the member keeps the time set before.
    if (isTime(text)) this.choices.member.loginTime[end] = text;
  }

  /**
   * The path comes first, as it tells apart records of the same name in different branches; the
   * display name follows, then an empty text, which null gets too. A limit missing from the lists
   * has its name as its path, so it is still shown.
   */
  protected readonly titleOf = (record: Offered | null) =>
    translator().convertDigits(record?.fullPath ?? record?.displayName ?? '');
}
