/*
 * Lists, invites, changes and removes the members of a business, takes an invited person's answer,
 * lets members quit, and hands the business to a new owner. All of it works on membership rows in
 * the accounts database, which keep rights, limits and times as JSON text. Inviting and updating
 * pass refuseGrantingMore before dataValues turns the body into column values, so nobody gives
 * more access than the rules there allow. Updating, removing and handing over find their row by
 * findMember, while the answer and the quitting go by the signed-in user.
 */
import type { Body } from '../../../common/calls/described';
import { AccessLimitationType, ActionType, BusinessUserStatus, UserType } from '../../../common/enums';
import { Translator } from '../../../common/localization/translator';
import { Permission } from '../../../common/permission';
import { checkBoxOf, chosenRecordLimits, givenRights, ownRecordLimits } from '../../../common/permission-catalogue';
import { addressOf } from '../../../common/phone';
import { type ChoosingLimit, highestUserType, isLimit } from '../../../common/rights';
import { businessAction, businessRead, userAction, type BusinessContext } from '../../http/calls';
import { businessHeader } from '../../http/context';
import { publicAddress } from '../../http/own-address';
import { notAllowed, notFound, refuse } from '../../http/refusal';
import { editMinutes } from '../../kinds/settings';
import { textOf } from '../../records/faults';
import { keptWhole } from '../../records/kept-whole';
import { goneNames } from '../../records/limits';
import { sendTo } from '../../signin/codes';
import { entryTimes, lacksTimes, type LoginTime, opensTimes } from '../../signin/login-time';
import { findMissingLimits, findNewRights, type Granted, opensMore } from '../../signin/member-rights';
import { acceptInvitation, endMembership, invitationsOf, isMember, refuseInvitation } from '../../signin/members';
import { checkPassword, imageAddress, refuseStale } from '../../signin/users';
import { writeLog } from '../../store/action-log';
import { listed, translators } from '../../texts';
import { salesmanByCode } from '../masterdata/salesman';

interface MemberRow {
  userId: number | null;
  address: string;
  name: string | null;
  email: string | null;
  phone: string | null;
  image: Uint8Array | null;
  status: BusinessUserStatus;
  owner: number;
  userType: UserType;
  permissions: string;
  limitations: string;
  salesmanCode: string;
  loginTime: string;
  isDisabled: number;
  lastLoginAt: string | null;
}

/**
 * dataValues returns its values in this order, and both the INSERT and the UPDATE bind them by
 * position. A column that is added or moved here needs the same change there.
 */
const dataColumns = ['userType', 'permissions', 'limitations', 'salesmanCode', 'isDisabled', 'loginTime'] as const;

/**
 * Reads what an update overwrites, or null if the row is gone. The list of members hands out a
 * mark of it, which comes back as stateMark when the change is saved. The time of the last login
 * is left out, so a member who merely enters doesn't alter what is read here.
 */
const keptMember = keptWhole(({ accounts, business }: BusinessContext, address: string) => {
  const sql = `SELECT ${dataColumns} FROM membership WHERE businessKey = ? AND address = ?`;
  return accounts.get(sql, business.key, address) ?? null;
});

businessRead('business/users', Permission.Setting_Users, (context) =>
  context.accounts
    .all<MemberRow>(
      `SELECT userId, address, user.name, user.email, user.phone, user.image, status, owner, userType, permissions,
          limitations, salesmanCode, loginTime, isDisabled, membership.lastLoginAt
        FROM membership LEFT JOIN user ON user.id = userId WHERE businessKey = ? ORDER BY membership.id`,
      context.business.key,
    )
    .map((row) => ({
      userId: row.userId,
      self: row.userId === context.member.userId,
      emailOrPhone: row.address,
      // Somebody who has not accepted yet is known by the address alone.
      name: row.name ?? '',
      email: row.email ?? (row.address.includes('@') ? row.address : ''),
      phone: row.phone ?? (row.address.includes('@') ? '' : row.address),
      image: imageAddress(row.image),
      status: row.status,
      owner: row.owner === 1,
      userType: row.userType,
      permissions: JSON.parse(row.permissions) as number[],
      limitations: JSON.parse(row.limitations) as unknown[],
      salesman: salesmanByCode(context, row.salesmanCode),
      loginTime: JSON.parse(row.loginTime) as unknown,
      isDisabled: row.isDisabled === 1,
      lastLoginDate: row.lastLoginAt,
      stateMark: keptMember.mark(context, row.address),
    })),
);

/** Finds a member by the address, unless the caller was shown somebody else under it. */
function findMember({ accounts, business }: BusinessContext, { emailOrPhone, userId }: Body<'business/removeUser'>) {
  // The member may have another address since the page was read.
  const sql = `SELECT * FROM membership WHERE businessKey = ?1 AND (userId = ?2 OR address = ?3)
    ORDER BY userId IS NOT ?2 LIMIT 1`;
  // Without an id, ?2 is null and "userId = NULL" matches no row, so the address alone decides.
  // With an id, "IS NOT" gives 0 for that person's row and 1 for another one that has the address
  // by now, so the person comes first.
  const values = [business.key, userId ?? null, addressOf(emailOrPhone)];
  const stored = accounts.get<MemberRow & { id: number }>(sql, ...values);
  if (!stored) throw notFound('User-Not-Found');
  // Only the address has matched here, and it belongs to somebody else by now, or to an open
  // invitation.
  if (userId && userId !== stored.userId) throw notFound('User-Has-Successor');
  return stored;
}

/** Refuses access that the giver doesn't have, and names it. Whoever is limited is told which limits the other one lacks. */
function refuseGrantingMore(
  context: BusinessContext,
  after: Granted & { loginTime: LoginTime },
  before: (Granted & { loginTime: Partial<LoginTime> }) | null,
): void {
  const { member, language } = context;
  const named = ([title, name]: readonly string[]) =>
    [title, name].map((key) => textOf(language, key as MessageKey)).join(': ');
  // User types are compared as numbers. The type that the member has already is taken into
  // account, too.
  const isTooHigh = after.userType > highestUserType(member, before?.userType);
  // Pairs of a title and a name. A right without a check box in the catalogue is named by its enum
  // member.
  const tooMuch = [
    ...(isTooHigh ? [['User-Type', UserType[after.userType]]] : []),
    ...findNewRights(member, after, before).map((right) => checkBoxOf(right) ?? ['Permissions', Permission[right]]),
  ];
  refuse(tooMuch.length > 0 && textOf(language, 'Cannot-Grant-More', listed(language, tooMuch.map(named), 5)));
  const { owner, loginTime } = member;
  // Times beyond the giver's own are refused only if they are also wider than what the member has.
  // If the giver may enter from 8 to 16 and the member already from 8 to 20, the 8 to 20 can stay.
  const isWider = [loginTime, ...(before ? [before.loginTime] : [])].every((own) => opensTimes(after.loginTime, own));
  // A function, so that the text is made only when there is a refusal to explain.
  const times = () => entryTimes(loginTime, new Translator(language, context.business.calendar));
  refuse(!owner && isWider && textOf(language, 'Cannot-Grant-Other-Times', times()));
  // The longer of the giver's and the member's present edit time is the most that can be given.
  // With 60 minutes for the giver and 120 for the member, 120 passes and 121 is refused. For an
  // owner the most is Infinity, which nothing exceeds.
  const own = owner ? Infinity : editMinutes(context, loginTime.editTime);
  const most = before ? Math.max(own, editMinutes(context, before.loginTime.editTime)) : own;
  const isTooLong = editMinutes(context, after.loginTime.editTime) > most;
  refuse(isTooLong && textOf(language, 'Cannot-Grant-Longer-Edit-Time', most));
  // The titles come from two catalogues: one is a list of pairs to search, the other is looked up
  // by the limit itself.
  const titleOf = (limit: Permission) =>
    ownRecordLimits.find(([, right]) => right === limit)?.[0] ?? chosenRecordLimits[limit as ChoosingLimit];
  const titles = findMissingLimits(member, after, before).map((limit) => textOf(language, titleOf(limit)));
  refuse(titles.length > 0 && textOf(language, 'Cannot-Lift-Own-Limit', listed(language, titles)));
}

/**
 * Checks the body and gives the values in the order of dataColumns. It runs while the arguments of
 * the statement are gathered, so bad data is refused before that statement writes. A missing or
 * empty default contact passes.
 */
function dataValues(body: Body<'business/updateUser'>) {
  const contact = body.limitations.find(({ type }) => type === AccessLimitationType.DefaultContact)?.codes[0];
  refuse(contact && !isRecord(contact) && 'Invalid-Data');
  refuse(lacksTimes(body.loginTime) && 'Login-Time-Missing');
  return [
    body.userType,
    JSON.stringify(givenRights(body.permissions)),
    JSON.stringify(body.limitations),
    body.salesmanCode,
    Number(body.disabled ?? false),
    JSON.stringify(body.loginTime),
  ];
}

/** Whether a text is the JSON of a record, as a member's default contact is kept. */
function isRecord(text: string): boolean {
  try {
    // The text {"id":5} passes. The texts null and 5 parse but have no id, and {5 doesn't parse at
    // all, so each of them gives false.
    return Number.isSafeInteger((JSON.parse(text) as { id?: unknown } | null)?.id);
  } catch {
    return false;
  }
}

businessAction(
  'business/inviteUser',
  Permission.Setting_Users,
  (context, body) => {
    const { accounts, attempts, business, language, log, request, user } = context;
    const address = addressOf(body.emailOrPhone);
    // The pattern takes eleven ASCII digits or a mail address. It must follow addressOf, which has
    // turned Persian digits into these.
    refuse(!/^([^\s@]+@[^\s@]+\.[^\s@]+|\d{11})$/.test(address) && 'Invalid-Data');
    refuseGrantingMore(context, body, null);
    refuseStale(context);
    // Counted for the inviting user over all businesses, and before the checks below, so an
    // attempt that ends in User-Already-Invited counts as well.
    attempts.count(`invitations by ${user.id}`, 50);
    // Finds members by their other confirmed addresses, too. An open invitation is not found here
    // but by the INSERT below, or else a lost one could not be replaced.
    refuse(isMember(accounts, business.key, address) && 'User-Already-Invited');
    // A rejected invitation may be repeated, as a new one; members are changed and not invited again.
    const withdraw = (status: BusinessUserStatus) =>
      accounts.run(
        'DELETE FROM membership WHERE businessKey = ? AND address = ? AND status = ?',
        business.key,
        address,
        status,
      );
    withdraw(BusinessUserStatus.Rejected);
    // Who has invited somebody else before, without hearing of it, is asked whether to invite this one as well.
    const { inPlaceOfLost } = body as { inPlaceOfLost?: boolean };
    // Only a call that follows a lost one withdraws an open invitation. If a row goes, the lost
    // call had invited this same address and is now corrected. If none goes, there is no such
    // invitation to correct, and the caller is asked.
    refuse(inPlaceOfLost && withdraw(BusinessUserStatus.Invited) === 0 && 'Done-Before');
    const invited = accounts.run(
      `INSERT OR IGNORE INTO membership (businessKey, address, status, ${dataColumns.join(', ')})
        VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)`,
      business.key,
      address,
      BusinessUserStatus.Invited,
      ...dataValues(body),
    );
    // INSERT OR IGNORE adds nothing, and raises no error, if the address already has a row in this
    // business. The count of 0 is the only sign of it.
    refuse(invited === 0 && 'User-Already-Invited');
    log(ActionType.AddUser, 0, address);
    // The message is sent only after the row is in place, so a refused invitation reaches nobody.
    const page = publicAddress(request, 'u/register');
    const text = translators[language].translate('Invitation-Mail', user.name, business.name, page);
    sendTo(context, address, 'Invitation-Mail-Subject', text);
  },
  { inClosedYear: true, follow: (body) => ({ ...body, inPlaceOfLost: true }) },
);

businessAction(
  'business/updateUser',
  Permission.Setting_Users,
  (context, body) => {
    const { accounts, db, language, member } = context;
    const stored = findMember(context, body);
    refuse((stored.owner === 1 || stored.userId === member.userId) && 'Cannot-Change-Owner-Or-Self');
    refuse(stored.status === BusinessUserStatus.Rejected && 'Invitation-Declined-Meanwhile');
    // The stored row holds JSON text, while the comparisons below need the parsed values.
    const before = {
      ...stored,
      permissions: JSON.parse(stored.permissions),
      limitations: JSON.parse(stored.limitations),
      loginTime: JSON.parse(stored.loginTime) as Partial<LoginTime>,
    };
    refuseGrantingMore(context, body, before);
    // The page may have been opened before a record got another name, which the stored limits have followed.
    const named = ({ limitations, salesmanCode }: Pick<typeof before, 'limitations' | 'salesmanCode'>) => [
      ...limitations,
      { type: AccessLimitationType.DefaultSalesman, codes: [salesmanCode] },
    ];
    // The salesman has a column of its own and joins the limits here only so that a changed name
    // is noticed for it as well. Without a stateMark nothing is compared.
    const gone = body.stateMark ? [...new Set(goneNames(db, named(body), named(before)))] : [];
    refuse(gone.length > 0 && textOf(language, 'Limit-Names-Changed', listed(language, gone, 5)));
    // Switching a member on again, opening more hours or giving more rights needs a session that
    // has proved itself lately. A change that only narrows access goes through without that.
    const isLetIn = (stored.isDisabled && !body.disabled) || opensTimes(body.loginTime, before.loginTime);
    if (isLetIn || opensMore(body, before)) refuseStale(context);
    const sql = `UPDATE membership SET ${dataColumns.map((column) => `${column} = ?`).join(', ')} WHERE id = ?`;
    const save = () => void accounts.run(sql, ...dataValues(body), stored.id);
    // The address comes from the stored row, because the one in the body may be a former address
    // that leads to another row by now.
    return keptMember.save(context, body.stateMark, save, stored.address);
  },
  { inClosedYear: true },
);

businessAction(
  'business/removeUser',
  Permission.Setting_Users,
  (context, body) => {
    // A userId of null says that the page showed an open invitation. If it is absent, the caller
    // has said nothing about it, and the check for a member who has joined is passed over.
    const { id, owner, address, userId } = findMember(context, body);
    refuse(owner && 'Cannot-Remove-Owner');
    // Who takes back an invitation doesn't mean the member whom it has brought meanwhile, perhaps by another address.
    if (userId && body.userId === null) throw notFound('User-Has-Joined');
    endMembership(context.accounts, id);
    context.log(ActionType.RemoveUser, 0, address);
  },
  { inClosedYear: true },
);

// The two answers to an invitation check the membership themselves, for whoever gives them may not enter the business.

userAction('business/setInvitationResult', null, (context, { accepted }) => {
  const { accounts, businesses, request, user } = context;
  const key = businessHeader(request);
  // Looks only among invitations to addresses that this user has confirmed.
  const invitation = invitationsOf(accounts, user.id).find(({ businessKey }) => businessKey === key);
  // Another tab may have accepted it.
  const joined = 'SELECT 1 FROM membership WHERE businessKey = ? AND userId = ?';
  // Accepting twice is fine and changes nothing, but a refusal can't undo a joining.
  if (!invitation && accounts.get(joined, key, user.id)) return refuse(!accepted && 'Invitation-Is-Accepted');
  if (!invitation) throw notFound('Invitation-Is-Gone');
  // Goes by the user and not by one row, since the same person may be invited by several
  // addresses.
  if (!accepted) return refuseInvitation(accounts, key, user.id);
  // The log is written first: if the business's file is damaged, nobody can join it.
  writeLog(businesses.open(key)!, user, ActionType.JoinBusiness, 0, '');
  acceptInvitation(accounts, invitation, user.id);
});

userAction('business/quit', null, null, ({ accounts, businesses, request, user }) => {
  const key = businessHeader(request);
  // An owner is not found by this query and gets the same refusal as a stranger, so a business
  // can't lose its owner this way.
  const sql = 'SELECT id FROM membership WHERE businessKey = ? AND userId = ? AND owner = 0';
  const stored = accounts.get<{ id: number }>(sql, key, user.id);
  if (!stored) throw notAllowed();
  endMembership(accounts, stored.id);
  // A damaged file must not hold anybody in the business, so the membership has ended already and
  // only the log entry is left out.
  if (!businesses.describe(key).damaged) writeLog(businesses.open(key)!, user, ActionType.QuitBusiness, 0, '');
});

/**
 * Object.values of a numeric enum gives the names as well as the numbers, so the names are
 * dropped. Limits are dropped too, because holding one takes access away.
 */
const allPermissions = Object.values(Permission).filter(
  (right): right is Permission => typeof right === 'number' && !isLimit(right),
);

businessAction(
  'business/changeOwnership',
  'owner',
  async (context, body) => {
    await checkPassword(context, body.password);
    const { accounts, api, business, language, log } = context;
    // The member is looked up only after the wait for the password check, in the same step as the
    // changes, so nothing can happen in between.
    return () => {
      const next = findMember(context, body);
      if (next.owner || next.status !== BusinessUserStatus.Accepted) throw notFound('User-Not-Found');
      // This has to come before the new owner is set. It finds the former owner by owner = 1, and
      // would otherwise take the ownership from both.
      accounts.run(
        'UPDATE membership SET owner = 0, userType = ?, permissions = ? WHERE businessKey = ? AND owner = 1',
        UserType.Admin,
        JSON.stringify(allPermissions),
        business.key,
      );
      // Nothing that limited the member holds for an owner.
      accounts.run(
        `UPDATE membership SET owner = 1, userType = ?, limitations = '[]', loginTime = '{}', isDisabled = 0 WHERE id = ?`,
        UserType.Admin,
        next.id,
      );
      // A program with the old API key would still act for the former owner, so there is a new key.
      api.reset(business.key);
      log(ActionType.BusinessSetting, 0, `${textOf(language, 'Change-Ownership')} - ${next.address}`);
    };
  },
  { inClosedYear: true },
);
