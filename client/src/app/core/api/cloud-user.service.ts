import { inject, Injectable } from '@angular/core';
import type { HttpRequest } from '../http-request';
import { HttpService } from '../http.service';
import { CloudUser } from '../models/cloud-user';
import { UiHelperService } from '../ui-helper.service';
import { toModel } from './answers';

/** What `storeCredential` keeps, unless a one-time code is asked for first. */
export interface SignInAnswer {
  token?: string;
  otpKey?: string;
}

export interface UserProfile {
  name: string;
  firstName: string;
  lastName: string;
  email: string;
  phone: string;
  phoneConfirmed: boolean;
  emailConfirmed: boolean;
  profileImage: string;
  /** Shown when the picture is taken away. */
  emptyProfileImage: string;
  needOldPassword: boolean;
  /** Minutes without a touch until signing out; 0 is off. */
  autoLogout: number;
  agentActivated: boolean;
  agentCode: string;
  allowChangeAgentCode: boolean;
  useOtp: boolean;
}

export interface VerificationData {
  email: string;
  phone: string;
  emailConfirmed: boolean;
  phoneConfirmed: boolean;
  /** Seconds until a new code may be sent. */
  remainingEmail: number;
  remainingPhone: number;
}

/** The account of the person, whatever business is open. */
@Injectable({ providedIn: 'root' })
export class CloudUserService {
  private readonly http = inject(HttpService);
  private readonly uiHelperService = inject(UiHelperService);

  login(username: string, password: string, captcha: string, captchaKey: string): HttpRequest<SignInAnswer> {
    return this.http.post('user/login', { username, password, captcha, captchaKey });
  }

  validateOtp(otpKey: string, otp: string): HttpRequest<SignInAnswer> {
    return this.http.post('user/validateOtp', { otpKey, otp });
  }

  register(
    name: string,
    lastName: string,
    email: string,
    phone: string,
    password: string,
    agentCode: string,
    captcha: string,
    captchaKey: string,
    queryString: string,
  ): HttpRequest<SignInAnswer> {
    const body = { name, lastName, email, phone, password, agentCode, captcha, captchaKey, queryString };
    return this.http.post('user/register', body);
  }

  /** The request still speaks for the user; every later one speaks for nobody. */
  logout(): HttpRequest<unknown> {
    const request = this.http.post('user/logout');
    this.uiHelperService.clearCredential();
    return request;
  }

  getCurrentUser(): HttpRequest<CloudUser> {
    return this.http.get('user/GetCurrentUser').pipe(toModel(CloudUser));
  }

  googleSignedInWithIdToken(idToken: string, queryString: string): HttpRequest<SignInAnswer> {
    return this.http.post('user/googleSignInWithIdToken', { idToken, queryString });
  }

  googleSignedInWithAccessToken(accessToken: string, queryString: string): HttpRequest<SignInAnswer> {
    return this.http.post('user/googleSignInWithAccessToken', { accessToken, queryString });
  }

  /** Answers the seconds until a new code may be asked for. */
  sendResetPasswordCode(emailOrPhone: string, captcha: string, captchaKey: string): HttpRequest<number> {
    return this.http.post('user/sendResetPasswordCode', { emailOrPhone, captcha, captchaKey });
  }

  resetPassword(emailOrPhone: string, code: string, password: string, captcha: string, captchaKey: string) {
    return this.http.post('user/resetPassword', { emailOrPhone, code, password, captcha, captchaKey });
  }

  /** Answers the seconds until a new code may be asked for, as the next one does. */
  SendVerificationEmail(email: string): HttpRequest<number> {
    return this.http.post('user/SendVerificationEmail', { email });
  }

  sendVerificationSms(phone: string): HttpRequest<number> {
    return this.http.post('user/SendVerificationSms', { phone });
  }

  verifyEmail(code: string): HttpRequest<CloudUser> {
    return this.http.post('user/VerifyEmail', { code }).pipe(toModel(CloudUser));
  }

  verifyPhone(code: string): HttpRequest<CloudUser> {
    return this.http.post('user/VerifyPhone', { code }).pipe(toModel(CloudUser));
  }

  getVerificationData(): HttpRequest<VerificationData> {
    return this.http.get('user/GetVerificationData');
  }

  getProfile(): HttpRequest<UserProfile> {
    return this.http.get('user/getProfile');
  }

  saveProfile(
    name: string,
    firstName: string,
    lastName: string,
    email: string,
    phone: string,
    autoLogout: number,
    image: string,
    imageChanged: boolean,
    changeKey: string,
    privacyPin: string,
    agentCode: string,
    useOtp: boolean,
  ): HttpRequest<CloudUser> {
    const body = {
      name,
      firstName,
      lastName,
      email,
      phone,
      autoLogout,
      image,
      imageChanged,
      changeKey,
      privacyPin,
      agentCode,
      useOtp,
    };
    return this.http.replace('user/saveProfile', body).pipe(toModel(CloudUser));
  }

  changePassword(oldPassword: string, newPassword: string): HttpRequest<CloudUser> {
    return this.http.post('user/changePassword', { oldPassword, newPassword }).pipe(toModel(CloudUser));
  }

  removePhone(): HttpRequest<CloudUser> {
    return this.http.post('user/removePhone').pipe(toModel(CloudUser));
  }

  removeEmail(): HttpRequest<CloudUser> {
    return this.http.post('user/removeEmail').pipe(toModel(CloudUser));
  }

  sendChangeEmailOrPhoneVerificationCode(): HttpRequest<number> {
    return this.http.post('user/sendChangeEmailOrPhoneVerificationCode', {});
  }

  /** The key that `saveProfile` needs to change a confirmed address. */
  getChangeKey(code: string): HttpRequest<{ key: string }> {
    return this.http.post('user/getChangeKey', { code });
  }

  /** Provinces with their cities. */
  getAllCities(): HttpRequest<any> {
    return this.http.post('user/getAllCities');
  }

  checkPrivacyPin(pin: string): HttpRequest<boolean> {
    return this.http.post('user/checkPrivacyPin', { pin });
  }
}
