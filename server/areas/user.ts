/*
 * Declares the calls that sign a user in and out and that read the current user.
 */
import { Type } from 'typebox';
import { openAction, userAction, userRead } from '../http/calls';
import { Refusal } from '../http/refusal';
import { passwordFits } from '../signin/passwords';
import { cloudUser, findUser } from '../signin/users';

const Line = (maxLength: number) => Type.String({ maxLength });
const captcha = { captcha: Line(6), captchaKey: Line(50) };

openAction(
  'user/login',
  null,
  Type.Object({ username: Line(200), password: Line(200), ...captcha }),
  async ({ accounts, captchas, sessions, request, reply }, body) => {
    // Comes before the lookup, so a captcha refused here costs no password check.
    captchas.check(body.captchaKey, body.captcha);
    const user = findUser(accounts, body.username);
    // An unknown name gets the same refusal as a wrong password. `user!` below relies on a missing
    // hash never fitting.
    if (!(await passwordFits(user?.passwordHash, body.password))) throw new Refusal('Wrong-User-Or-Password');
    return sessions.start(user!.id, request, reply);
  },
);

userAction('user/logout', null, null, ({ sessions, session, reply }) => sessions.end(session.id, reply));

userRead('user/GetCurrentUser', null, ({ accounts, user }) => cloudUser(accounts, user.id));
