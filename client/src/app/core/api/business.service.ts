import { inject, Injectable } from '@angular/core';
import type { AccountingMethod, InventoryMethod, UserType } from '@common/enums';
import type { Permission } from '@common/permission';
import { map } from 'rxjs';
import type { HttpRequest } from '../http-request';
import { HttpService, type Header } from '../http.service';
import { Business } from '../models/business';
import type { AccessLimitation } from '../models/business-member';
import { BusinessUser } from '../models/business-user';
import { FinancialYear } from '../models/financial-year';
import type { LoginTime } from '../models/login-time';
import { marked } from '../random-id';
import { toList, toModel } from './answers';

export interface BusinessAndYears {
  businessUser: BusinessUser;
  years: FinancialYear[];
}

export interface BusinessBackup {
  key: string;
  type: unknown;
  dateTime: string;
}

/** A business as a whole: opening it, its people, its copies. */
@Injectable({ providedIn: 'root' })
export class BusinessService {
  private readonly http = inject(HttpService);

  /** Names the business of a call, or one of its years. */
  static getHeader(business: Pick<Business, 'key'>, year: Pick<FinancialYear, 'key'> | null = null): Header {
    return { 'LEDGORA-BUSINESS-KEY': year?.key || business.key };
  }

  createBusiness(business: Business, financialYear: FinancialYear, defaultLanguage: string): HttpRequest<Business> {
    return this.http.post2('business/create', { business, financialYear, defaultLanguage }).pipe(toModel(Business));
  }

  update(business: Business) {
    return this.http.replace('business/update', business, BusinessService.getHeader(business));
  }

  updateLogo(business: Business, image: string) {
    return this.http.replace('business/updateLogo', { image }, BusinessService.getHeader(business));
  }

  updateSetting(
    business: Business,
    year: FinancialYear,
    calendar: string,
    tax: number,
    useInventorySystem: boolean,
    supportMultiCurrency: boolean,
    otherCurrencies: string,
    inventoryMethod: InventoryMethod,
    accountingMethod: AccountingMethod,
  ) {
    const body = {
      calendar,
      tax,
      useInventorySystem,
      supportMultiCurrency,
      otherCurrencies,
      inventoryMethod,
      accountingMethod,
    };
    // A year that is booked anew takes as long as it takes; anything else is saved soon, or not at all.
    const rebooks =
      accountingMethod !== business.accountingMethod ||
      inventoryMethod !== year.inventoryMethod ||
      useInventorySystem !== year.useInventorySystem;
    const sent = rebooks ? body : marked(body);
    return this.http.post2('business/updateSetting', sent, BusinessService.getHeader(business, year));
  }

  getBusinesses(): HttpRequest<BusinessUser[]> {
    return this.http.get('business/list').pipe(toList(BusinessUser));
  }

  loadBusinessAndYears(business: Pick<Business, 'key'>): HttpRequest<BusinessAndYears> {
    return this.http.get('business/loadBusinessAndYears', BusinessService.getHeader(business)).pipe(
      map((json) => ({
        businessUser: new BusinessUser(json),
        years: json.financialYears.map((year: any) => new FinancialYear(year)),
      })),
    );
  }

  /** Tells the server that the user has entered the business. */
  loginToBusiness(business: Business) {
    return this.http.get('business/loginToBusiness', BusinessService.getHeader(business));
  }

  joinBusiness(business: Business) {
    return this.answerInvitation(business, true);
  }

  rejectInvitation(business: Business) {
    return this.answerInvitation(business, false);
  }

  private answerInvitation(business: Business, accepted: boolean) {
    return this.http.post2('business/setInvitationResult', { accepted }, BusinessService.getHeader(business));
  }

  quitBusiness(business: Business) {
    return this.http.post2('business/quit', null, BusinessService.getHeader(business));
  }

  deleteBusiness(business: Business, password: string) {
    return this.http.post2('business/delete', { password }, BusinessService.getHeader(business));
  }

  backup(business: Business) {
    return this.http.post2('business/backup', null, BusinessService.getHeader(business));
  }

  restore(business: Business, password: string, backupKey: string, type: unknown) {
    return this.http.post2('business/restore', { password, backupKey, type }, BusinessService.getHeader(business));
  }

  getBackupList(business: Business): HttpRequest<BusinessBackup[]> {
    return this.http.get('business/backupList', BusinessService.getHeader(business));
  }

  deleteBackup(business: Business, backupKey: string, type: unknown) {
    return this.http.post2('business/deleteBackup', { backupKey, type }, BusinessService.getHeader(business));
  }

  /** The rows as they come: the users' screen makes its members of them. */
  users(business: Business): HttpRequest<any[]> {
    return this.http.get('business/users', BusinessService.getHeader(business));
  }

  inviteUser(business: Business, ...member: MemberArguments) {
    return this.http.post2('business/inviteUser', memberBody(...member), BusinessService.getHeader(business));
  }

  updateUser(business: Business, ...member: MemberArguments) {
    return this.http.post2('business/updateUser', memberBody(...member), BusinessService.getHeader(business));
  }

  removeUser(business: Business, emailOrPhone: string) {
    return this.http.post2('business/removeUser', { emailOrPhone }, BusinessService.getHeader(business));
  }

  changeOwnership(business: Business, emailOrPhone: string, password: string) {
    return this.http.post2('business/changeOwnership', { emailOrPhone, password }, BusinessService.getHeader(business));
  }

  makeCopy(business: Business, name: string, password: string, copyUsers: boolean) {
    return this.http.post2('business/makeCopy', { name, password, copyUsers }, BusinessService.getHeader(business));
  }
}

type MemberArguments = [
  emailOrPhone: string,
  userType: UserType,
  permissions: Permission[],
  limitations: AccessLimitation[],
  salesmanCode: string,
  disabled: boolean,
  loginTime: LoginTime,
];

function memberBody(...member: MemberArguments) {
  const [emailOrPhone, userType, permissions, limitations, salesmanCode, disabled, loginTime] = member;
  return { emailOrPhone, userType, permissions, limitations, salesmanCode, disabled, loginTime };
}
