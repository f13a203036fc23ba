/*
 * Answers the calls by which a user finds and enters a business: the list of memberships, the
 * opened business with its years, and the note of an entry. The list goes by the user alone: it
 * takes the membership rows from the accounts database and then opens each business for its
 * details. The other two get the business and the member from the call's context.
 */
import { ActionType, BusinessUserStatus, type UserType } from '../../common/enums';
import { toWireDateTime } from '../../common/wire-date';
import { businessRead, userRead, type BusinessContext } from '../http/calls';
import { readBusiness, readYears, yearAnswer } from '../store/business';

userRead('business/list', null, ({ accounts, businesses, user }) => {
  const rows = accounts.all<MembershipRow>(
    `SELECT businessKey, status, owner, userType, permissions, isDisabled FROM membership
      WHERE userId = ? AND status IN (${BusinessUserStatus.Invited}, ${BusinessUserStatus.Accepted}) ORDER BY id`,
    user.id,
  );
  return rows.map((row) => {
    // Whoever is only invited gets the key and name, and the other details after accepting.
    const business = readBusiness(businesses.open(row.businessKey)!, row.businessKey);
    return {
      business: row.status === BusinessUserStatus.Accepted ? business : { key: business.key, name: business.name },
      status: row.status,
      owner: row.owner === 1,
      userType: row.userType,
      permissions: JSON.parse(row.permissions) as number[],
      isDisabled: row.isDisabled === 1,
    };
  });
});

interface MembershipRow {
  businessKey: string;
  status: BusinessUserStatus;
  owner: number;
  userType: UserType;
  permissions: string;
  isDisabled: number;
}

businessRead('business/loadBusinessAndYears', null, ({ db, business, member }) => ({
  ...membership({ business, member }),
  financialYears: readYears(db, business.key).map(yearAnswer),
}));

/** Reported by the client when a business is opened. */
businessRead('business/loginToBusiness', null, ({ accounts, business, member, log }) => {
  const now = toWireDateTime(new Date());
  const sql = 'UPDATE membership SET lastLoginAt = ? WHERE businessKey = ? AND userId = ?';
  accounts.run(sql, now, business.key, member.userId);
  log(ActionType.Login, 0, '');
});

/**
 * Status and isDisabled are constants, because invited and disabled members are refused before a
 * handler that uses this runs.
 */
function membership({ business, member }: Pick<BusinessContext, 'business' | 'member'>) {
  return {
    business,
    status: BusinessUserStatus.Accepted,
    owner: member.owner,
    userType: member.userType,
    permissions: [...member.permissions],
    limitations: member.limitations,
    isDisabled: false,
    salesman: null,
  };
}
