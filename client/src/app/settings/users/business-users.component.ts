import { Component, inject, Injector, runInInjectionContext, ViewChild } from '@angular/core';
import { type Observable, from, map, tap } from 'rxjs';
import { AccessLimitationType as Limit } from '@common/enums';
import { BusinessUserStatus, CategoryType, UserType } from '@common/enums';
import { Permission } from '@common/permission';
import { highestUserType, isLimit, mayLinkStatements } from '@common/rights';
import { addressOf } from '@common/phone';
import { BankService } from '@core/api/bank.service';
import { BusinessService } from '@core/api/business.service';
import { CashService } from '@core/api/cash.service';
import { CategoryService } from '@core/api/category.service';
import { PettyCashService } from '@core/api/petty-cash.service';
import { ProjectService } from '@core/api/project.service';
import { SalesmanService } from '@core/api/salesman.service';
import { WarehouseService } from '@core/api/warehouse.service';
import { environment } from '@core/environment';
import type { HttpFailure } from '@core/http-request';
import { BusinessMember } from '@core/models/business-member';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { dataSource } from '@kit/data/data-source';
import { arrayStore } from '@kit/data/stores';
import { CheckBoxComponent } from '@kit/editors/check-box.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { clearErrors, notifyError, notifySuccess } from '@kit/layers/notify';
import { LocalizeSelectBoxDirective } from '@kit/select/localize-select-box.directive';
import { TranslatePipe } from '@kit/localization/pipes';
import { SelectBoxComponent } from '@kit/select/select-box.component';
import type { ValidationRule } from '@kit/types';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { ObjectListComplexComponent } from '@shared/object-list/object-list-complex.component';
import type { ListActionEvent, ObjectListConfig } from '@shared/object-list/object-list-config';
import { AdaptiveFragmentContainerComponent } from '@shared/popup/adaptive-fragment-container.component';
import { UnsavedChangesTracker } from '@shared/unsaved-changes/unsaved-changes-tracker';
import { ProofComponent } from '@app/account/proof.component';
import { SalesmanSelectComponent } from '@app/masterdata/salesman/salesman-select.component';
import { MemberAccessComponent } from './member-access.component';
import { limitedKinds, MemberChoices, type Offered, type OfferedLists } from './member-choices';
import { MemberListViewComponent } from './member-list-view.component';
import { PermissionRequirement } from './permission-requirement';

const userTypes = [UserType.Admin, UserType.ReadOnly, UserType.Standard, UserType.InvoiceOnly, UserType.Accountant];

/** The members of the business: who they are, and what each may do. */
@Component({
  selector: 'app-business-users',
  imports: [
    AdaptiveFragmentContainerComponent,
    AppHeaderComponent,
    ButtonComponent,
    CheckBoxComponent,
    FirstLoadComponent,
    LocalizeSelectBoxDirective,
    MemberAccessComponent,
    MemberListViewComponent,
    ObjectListComplexComponent,
    ProofComponent,
    SalesmanSelectComponent,
    SelectBoxComponent,
    TextBoxComponent,
    TranslatePipe,
    ValidationGroupDirective,
  ],
  templateUrl: './business-users.component.html',
  styleUrl: '../settings.scss',
  styles: `
    :host {
      display: contents;
    }
    .form {
      overflow-y: auto;
      padding: 0 var(--lg-pad) var(--lg-pad);
    }
  `,
})
export class BusinessUsersComponent extends UnsavedChangesTracker {
  @ViewChild(ObjectListComplexComponent) private readonly objectList?: ObjectListComplexComponent;
  @ViewChild(ProofComponent) private readonly proof!: ProofComponent;
  private readonly businessService = inject(BusinessService);
  private readonly session = inject(SessionService);
  protected readonly businessUser = this.session.getCurrentBusinessUser().value!;
  protected readonly financialYear = this.session.getCurrentFinancialYear().value!;
  private readonly business = this.businessUser.business;

  protected initializing = true;
  protected loading = false;
  private readonly busy = (on: boolean) => (this.loading = on);
  private readonly users: BusinessMember[] = [];
  private readonly lists: OfferedLists = {};
  private readonly injector = inject(Injector);
  /** The member in the form, a copy of the listed one, with what is chosen for him or her. */
  protected choices: MemberChoices | null = null;
  /** The rights that the member had when the form was opened. */
  private rightsBefore: Permission[] = [];
  /** Whether another type of user has taken limits away that the member in the form had. */
  private hasLostLimits = false;
  /** Whether the member in the form may have made links to statements so far. */
  private hasLinks = false;
  protected showAccess = false;

  protected readonly Status = BusinessUserStatus;
  protected readonly backUrl = PageUrl.Dashboard;
  protected readonly supportAddress = environment.supportAddress;
  protected readonly permissionRequirement = new PermissionRequirement(
    this.businessUser,
    inject(UiHelperService).isIran(),
  );
  /** The types that may be given to the member in the form. */
  protected userTypes: { value: UserType; text: string }[] = [];
  protected readonly addressRules: ValidationRule[] = [
    {
      type: 'custom',
      message: 'Invalid-Email-Or-Phone',
      validationCallback: ({ value }) => /^([^\s@]+@[^\s@]+\.[^\s@]+|\d{11})$/.test(addressOf(value)),
    },
  ];
  protected readonly list: ObjectListConfig = {
    title: 'User-Management',
    dataSource: dataSource({ store: arrayStore(this.users, 'emailOrPhone'), pageSize: 1000 }),
    alwaysShowList: true,
    showMore: false,
    addPermission: Permission.Setting_Users,
    viewPermission: Permission.Setting_Users,
    deletePermission: Permission.Setting_Users,
    listSearchColumns: ['email', 'name', 'phone'],
    sortColumns: [
      { dataField: 'name', caption: 'Name' },
      { dataField: 'email', caption: 'Email' },
      { dataField: 'phone', caption: 'Phone' },
      { dataField: 'status', caption: 'Status' },
      { dataField: 'userType', caption: 'Type' },
    ],
    deleteQuestion: 'Remove-Member-Question',
    keptBecause: ({ owner }: BusinessMember) => (owner ? 'Cannot-Remove-Owner' : null),
    removeFunction: (_, member) => {
      const { emailOrPhone, userId } = member as BusinessMember;
      const removed = () => this.replace(emailOrPhone);
      // Somebody who is gone may have a successor under the same address.
      const failed = ({ status }: HttpFailure) => status === 404 && this.readUsers().subscribe();
      return this.businessService
        .removeUser(this.business, { emailOrPhone, userId })
        .asObservable()
        .pipe(tap({ next: removed, error: failed }));
    },
  };

  constructor() {
    super();
    this.load();
  }

  protected load(): void {
    runRequest(this.readUsers(), this.busy, () => (this.initializing = false));
  }

  private readUsers(): Observable<unknown> {
    const read = this.businessService.users(this.business).asObservable();
    return read.pipe(
      tap((rows) => {
        this.users.splice(0, this.users.length, ...rows.map((row) => new BusinessMember(row)));
        this.objectList?.reload();
      }),
    );
  }

  private loadData(): void {
    const { business, financialYear: year } = this;
    const load = (type: Limit, list: Observable<Offered[]>) =>
      list.subscribe((records) => {
        this.lists[type] = records;
        this.choices?.read();
      });
    load(Limit.Bank, inject(BankService).activeList(business, year));
    load(Limit.Cash, inject(CashService).activeList(business, year));
    load(Limit.PettyCash, inject(PettyCashService).activeList(business, year));
    if (year.useInventorySystem) load(Limit.Warehouse, inject(WarehouseService).activeList(business, year));
    load(Limit.Project, inject(ProjectService).activeList(business, year));
    load(Limit.Category, inject(CategoryService).list(business, year, CategoryType.Contact));
    const salesmen = inject(SalesmanService).activeList(business, year, { take: 1000 });
    load(Limit.DefaultSalesman, from(salesmen).pipe(map(({ data }) => data)));
  }

  protected addUser(event: ListActionEvent): void {
    event.handled = true;
    this.open(this.newMember(Math.min(UserType.Standard, highestUserType(this.businessUser))));
  }

  protected editUser(event: ListActionEvent<BusinessMember>): void {
    event.handled = true;
    const { emailOrPhone, userId } = event.params!;
    // The form takes the member as he or she is now: somebody may have taken rights away since the list was read.
    runRequest(this.readUsers(), this.busy, () => {
      // A member may have given up an address, and somebody else have been invited by it.
      const member = this.users.find((one) => (userId ? one.userId === userId : one.emailOrPhone === emailOrPhone));
      if (member) this.open(new BusinessMember(JSON.parse(JSON.stringify(member))));
      else notifyError('User-Not-Found');
    });
  }

  /** Whether to tell that the limits are gone; no more once some are set again. */
  protected get areLimitsLifted(): boolean {
    return this.hasLostLimits && !this.choices!.member.permissions.some(isLimit);
  }

  /** Whether links to statements, which contacts may have got from the member, would no longer open. */
  protected get losesLinks(): boolean {
    return this.hasLinks && !mayLinkStatements(this.choices!.member);
  }

  /** A hint on what hangs on the type alone, whatever is ticked. */
  protected get typeHint(): string {
    const { userType } = this.choices!.member;
    if (userType === UserType.Admin) return 'User-Type-Admin-Hint';
    return userType === UserType.ReadOnly ? 'User-Type-ReadOnly-Hint' : 'User-Type-Hint';
  }

  protected userTypeChange(): void {
    const { member } = this.choices!;
    this.hasLostLimits ||= member.permissions.some(isLimit);
    member.permissions = this.permissionRequirement.createPermissions(member.userType, this.rightsBefore);
  }

  protected cancel(): void {
    this.requestLeave(() => this.closeForm());
  }

  protected saveUser(group: ValidationGroupDirective): void {
    if (group.validate().isValid) this.send(this.choices!.member, () => this.closeForm());
  }

  protected addSupportUser(): void {
    this.send(this.newMember(highestUserType(this.businessUser), this.supportAddress));
  }

  private newMember(userType: UserType, emailOrPhone = ''): BusinessMember {
    const own = this.users.find(({ self }) => self);
    const limitations = own?.limitations.filter(({ type }) => limitedKinds.some((kind) => kind.type === type));
    return new BusinessMember({
      userType,
      emailOrPhone,
      permissions: this.permissionRequirement.createPermissions(userType),
      limitations,
      loginTime: own?.loginTime,
    });
  }

  private open(member: BusinessMember): void {
    this.choices = new MemberChoices(member, this.lists);
    // Their records may have got other names since the last form.
    runInInjectionContext(this.injector, () => this.loadData());
    const highest = highestUserType(this.businessUser, member.userType);
    this.userTypes = userTypes.filter((value) => value <= highest).map((value) => ({ value, text: UserType[value] }));
    this.rightsBefore = member.permissions;
    this.hasLostLimits = false;
    this.hasLinks = member.status === BusinessUserStatus.Accepted && mayLinkStatements(member);
    this.resetSnapshot(member);
  }

  private closeForm(): void {
    this.choices = null;
    this.resetSnapshot();
  }

  /** Sends a member: invites whoever is new or has declined, and changes the others. */
  private send(member: BusinessMember, done = () => {}): void {
    if (this.loading) return;
    clearErrors();
    const { userId, userType, permissions, limitations, salesman, isDisabled, loginTime, status, stateMark } = member;
    const address = addressOf(member.emailOrPhone);
    loginTime.enable = loginTime.enableHour || loginTime.enableWeekday || loginTime.enableDateRange;
    // The time is missing when its box was emptied and then switched off.
    loginTime.from ??= new Date();
    loginTime.to ??= new Date();
    const invite = status === BusinessUserStatus.Unknown || status === BusinessUserStatus.Rejected;
    const request = this.businessService[invite ? 'inviteUser' : 'updateUser'](this.business, {
      emailOrPhone: address,
      userId,
      userType,
      permissions,
      limitations,
      loginTime,
      salesmanCode: salesman?.code ?? '',
      disabled: isDisabled,
      stateMark,
    });
    // Somebody may have been invited although the answer was lost, or by somebody else.
    const failed = () => this.readUsers().subscribe();
    const sent = request.pipe(this.proof.whenRefused(() => this.send(member, done))).asObservable();
    runRequest(this.follow(sent.pipe(tap({ error: failed }))), this.busy, () => {
      if (invite) {
        member.status = BusinessUserStatus.Invited;
        member[address.includes('@') ? 'email' : 'phone'] = member.emailOrPhone = address;
      }
      this.replace(address, member);
      done();
      if (invite) notifySuccess('Invitation-Send', 4000);
      else notifySuccess('Save-Successful', 2000);
    });
  }

  /** Puts a member in the place of the one with this address, or at the end; without one, takes that one out. */
  private replace(address: string, ...member: BusinessMember[]): void {
    const place = this.users.findIndex(({ emailOrPhone }) => emailOrPhone === address);
    this.users.splice(place < 0 ? this.users.length : place, 1, ...member);
    this.objectList?.reload();
    // Customers can't pay into the account of a former admin, which a notice tells.
    this.session.getMessageBroadCast().next('Show-Business-Notifications');
  }
}
