import { inject, Injectable } from '@angular/core';
import { clearErrors, notifyWarning } from '@kit/layers/notify';
import { tap } from 'rxjs';
import type { Answer } from '@common/calls/described';
import { type HttpFailure, type HttpRequest, isPasswordNew } from '../http-request';
import { HttpService } from '../http.service';
import { CloudUser } from '../models/cloud-user';
import { SessionService } from '../session.service';
import { UiHelperService } from '../ui-helper.service';
import { toModel } from './answers';
import { openCaller } from './caller';

/** A code that is right takes away what was said of the wrong one before it. */
const rightCode = <T>() => tap<T>(() => clearErrors());

/** Tells somebody who was signed out by a new password that it holds: the answer to its change may have been lost. */
export function tellNewPassword(failure: HttpFailure): void {
  if (isPasswordNew(failure)) notifyWarning('Password-Was-Changed', 60_000);
}

/** The account of the person, whatever business is open. */
@Injectable({ providedIn: 'root' })
export class CloudUserService {
  private readonly http = inject(HttpService);
  private readonly call = openCaller();
  private readonly sessionService = inject(SessionService);
  private readonly uiHelperService = inject(UiHelperService);

  readonly login = this.call('user/login');
  readonly validateOtp = this.call('user/validateOtp', rightCode<Answer<'user/validateOtp'>>());
  readonly register = this.call('user/register');
  readonly googleSignedInWithIdToken = this.call('user/googleSignInWithIdToken');
  readonly googleSignedInWithAccessToken = this.call('user/googleSignInWithAccessToken');
  readonly sendResetPasswordCode = this.call('user/sendResetPasswordCode');
  readonly resetPassword = this.call('user/resetPassword');

  /** This request still speaks for the user; every later one speaks for nobody. */
  logout(): HttpRequest<unknown> {
    const request = this.http.post('user/logout');
    this.uiHelperService.clearCredential();
    return request.pipe(tap(() => this.sessionService.tellSignedOut()));
  }

  readonly getCurrentUser = this.call.get('user/GetCurrentUser', toModel(CloudUser));
  readonly SendVerificationEmail = this.call('user/SendVerificationEmail');
  readonly sendVerificationSms = this.call('user/SendVerificationSms');
  readonly verifyEmail = this.call('user/VerifyEmail', rightCode(), toModel(CloudUser));
  readonly verifyPhone = this.call('user/VerifyPhone', rightCode(), toModel(CloudUser));
  readonly getVerificationData = this.call.get('user/GetVerificationData');

  readonly getProfile = this.call.get('user/getProfile');
  readonly saveProfile = this.call('user/saveProfile', toModel(CloudUser));
  readonly showPassword = this.call('user/showPassword');
  readonly changePassword = this.call('user/changePassword', toModel(CloudUser));

  removePhone(): HttpRequest<CloudUser> {
    return this.http.post('user/removePhone').pipe(toModel(CloudUser));
  }

  removeEmail(): HttpRequest<CloudUser> {
    return this.http.post('user/removeEmail').pipe(toModel(CloudUser));
  }

  readonly sendChangeEmailOrPhoneVerificationCode = this.call('user/sendChangeEmailOrPhoneVerificationCode');
  readonly getChangeKey = this.call('user/getChangeKey');

  /** The provinces with their cities. */
  getAllCities(): HttpRequest<any> {
    return this.http.post('user/getAllCities');
  }

  readonly checkPrivacyPin = this.call('user/checkPrivacyPin');
}
