import { answer, get, post, postEmpty } from './describe';
import { asDay, line, password, stateMark } from './parts';
import { Type } from './schema';

/** The server trims it: phones put a space behind an address that they complete. */
const email = Type.String({ maxLength: 200, pattern: '^\\s*([^\\s@]+@[^\\s@]+\\.[^\\s@]+\\s*)?$' });
const phone = Type.String({ pattern: '^[0-9]{11}$' });
const code = line(10);
/** Seconds until a new code may be asked for. */
const seconds = answer<number>();

const captcha = { captcha: line(10), captchaKey: line(50) };
const queryString = line(2000);
/** Its token signs in; where a one-time code is asked for first, there is its key. */
export interface SignInAnswer {
  token?: string;
  otpKey?: string;
  /** Whether the browser keeps the key too, so that the code may come without it. */
  otpKeyKept?: boolean;
}
const signedIn = answer<SignInAnswer>();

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
  stateMark?: string;
}

export interface VerificationData {
  email: string;
  phone: string;
  emailConfirmed: boolean;
  phoneConfirmed: boolean;
  /** The seconds for which a code still works that went to the address. */
  remainingEmail: number;
  remainingPhone: number;
  /** Those of a code that allows to change a confirmed address. */
  remainingChange: number;
}

/** What an agent earns by the months of a new user's first payment. */
export interface CommissionRow {
  name: string;
  c1: number;
  c3: number;
  c6: number;
  c12: number;
}
const name = line(70, 1);
const amount = Type.Integer({ minimum: 10_000 });

export const account = {
  'user/login': post({ username: line(200), password, ...captcha }, signedIn),
  'user/validateOtp': post({ otpKey: line(50), otp: code }, signedIn),
  'user/register': post(
    {
      name: line(30, 3),
      lastName: line(50, 3),
      email,
      phone,
      password,
      agentCode: line(6),
      queryString,
      ...captcha,
    },
    signedIn,
  ),
  'user/googleSignInWithIdToken': post({ idToken: line(5000), queryString }, signedIn),
  'user/googleSignInWithAccessToken': post({ accessToken: line(5000), queryString }, signedIn),
  'user/sendResetPasswordCode': post({ emailOrPhone: line(200, 1), ...captcha }, seconds),
  'user/resetPassword': post({ emailOrPhone: line(200), code, password, ...captcha }),

  'user/GetCurrentUser': get(),
  'user/GetVerificationData': get(answer<VerificationData>()),
  'user/SendVerificationEmail': post({ email }, seconds),
  'user/VerifyEmail': post({ code }),
  'user/SendVerificationSms': post({ phone }, seconds),
  'user/VerifyPhone': post({ code }),
  'user/getProfile': get(answer<UserProfile>()),
  'user/saveProfile': post({
    name: line(30, 3),
    firstName: line(50),
    lastName: line(70),
    email,
    /** Empty as long as the user has none. */
    phone: Type.String({ pattern: '^([0-9]{11})?$' }),
    autoLogout: Type.Union([0, 5, 10, 15, 20, 30].map((minutes) => Type.Literal(minutes))),
    image: line(400_000),
    imageChanged: Type.Boolean(),
    /** What `getChangeKey` has answered. The local server knows by the session itself that the code was right. */
    changeKey: line(50),
    privacyPin: Type.String({ pattern: '^([0-9]{4}|\\*{4}|)$' }),
    agentCode: line(6),
    useOtp: Type.Boolean(),
    stateMark,
  }),
  /** Allows for a while what an open session alone may not do; see the refusal "Change-Needs-Password". */
  'user/showPassword': post({ password }),
  'user/changePassword': post({ oldPassword: password, newPassword: password }),
  'user/sendChangeEmailOrPhoneVerificationCode': postEmpty(seconds),
  'user/getChangeKey': post({ code }, answer<{ key: string }>()),
  'user/checkPrivacyPin': post({ pin: line(4) }, answer<boolean>()),

  'agent/profile': get(),
  'agent/approve': post({
    firstName: name,
    lastName: name,
    birthDate: asDay(line(30)),
    nationalCode: line(20),
    cardNumber: line(30),
    iban: line(40),
  }),
  'agent/unApprove': postEmpty(),
  'agent/withdrawalRequest': post({ amount, memo: line(500) }),
  'agent/cancelWithdrawalRequest': postEmpty(),
  'agent/discountTokenRequest': post({ amount }),
  'agent/cancelDiscountToken': post({ code: Type.String({ minLength: 1 }) }),
  'agent/commissionTable': get(answer<CommissionRow[]>()),
  'agent/adminCommentSeen': postEmpty(),
};
