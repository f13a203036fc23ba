/*
 * Gathers the calls that concern a business as a whole, and the list of businesses a person
 * belongs to. Operations that are fields come from one of three makers, which differ in what must
 * be passed first: nothing, a business, or a business and a year. The business travels in a
 * header, not in the path. The session holds the list of businesses, so `knownBusinesses` asks the
 * server only while that list is missing there.
 */
import { inject, Injectable } from '@angular/core';
import { map, type Observable, of, tap } from 'rxjs';
import { HttpService } from '../http.service';
import { Business } from '../models/business';
import { BusinessUser } from '../models/business-user';
import { FinancialYear } from '../models/financial-year';
import { SessionService } from '../session.service';
import { toList, toModel } from './answers';
import { businessCaller, businessHeader, caller, openCaller } from './caller';

export interface BusinessAndYears {
  businessUser: BusinessUser;
  years: FinancialYear[];
  /** The mark of how the books are kept. */
  basisMark?: string;
}

/** A business as a whole: opening it, its people, its copies. */
@Injectable({ providedIn: 'root' })
export class BusinessService {
  static readonly getHeader = businessHeader;
  private readonly http = inject(HttpService);
  private readonly session = inject(SessionService);
  /**
   * The makers must stand above the operations, because fields are set in order and the operations
   * use them at once. Members follow the place: `call` takes them at index 1, `callInYear` at 2
   * and `openCall` at 0.
   */
  private readonly call = businessCaller();
  private readonly callInYear = caller();
  private readonly openCall = openCaller();

  readonly getBusinesses = this.openCall.get('business/list', toList(BusinessUser));
  readonly createBusiness = this.openCall('business/create', toModel(Business));
  /**
   * The user is made of the whole answer and the years of its `financialYears`, which must be an
   * array for this to work.
   */
  readonly loadBusinessAndYears = this.call.get(
    'business/loadBusinessAndYears',
    map((json): BusinessAndYears => ({
      businessUser: new BusinessUser(json),
      years: json.financialYears.map((year: any) => new FinancialYear(year)),
      basisMark: json.basisMark,
    })),
  );
  readonly loginToBusiness = this.call.get('business/loginToBusiness');
  readonly update = this.call('business/update');
  readonly updateLogo = this.call('business/updateLogo');
  /**
   * With a null year the header falls back to the key of the business.
   */
  readonly updateSetting = this.callInYear('business/updateSetting');

  joinBusiness(business: Business) {
    return this.answerInvitation(business, { accepted: true });
  }

  rejectInvitation(business: Business) {
    return this.answerInvitation(business, { accepted: false });
  }

  private readonly answerInvitation = this.call('business/setInvitationResult');

  quitBusiness(business: Business) {
    return this.http.post2('business/quit', null, businessHeader(business));
  }

  readonly deleteBusiness = this.call('business/delete');

  backup(business: Business) {
    return this.http.post2('business/backup', null, businessHeader(business));
  }

  readonly restore = this.call('business/restore');
  readonly getBackupList = this.call.get('business/backupList');
  readonly deleteBackup = this.call('business/deleteBackup');
  readonly makeCopy = this.call('business/makeCopy');

  /** The rows stay as they come: the users' screen makes its members of them. */
  readonly users = this.call.get('business/users');
  readonly inviteUser = this.call('business/inviteUser');
  readonly updateUser = this.call('business/updateUser');
  readonly removeUser = this.call('business/removeUser');
  readonly changeOwnership = this.call('business/changeOwnership');

  /** The user's businesses as the session knows them. A new tab or a reload comes without them. */
  knownBusinesses(): Observable<BusinessUser[]> {
    // An empty list counts as known and is returned without a request. A failed request stores
    // nothing, so the next call asks again.
    const known = this.session.getBusinessList().value;
    if (known) return of(known);
    return this.getBusinesses()
      .asObservable()
      .pipe(tap((businesses) => this.session.setBusinessList(businesses)));
  }
}
