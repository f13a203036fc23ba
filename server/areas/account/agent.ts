/*
 * Registers the calls by which a user becomes an agent, sees the earnings and turns them into a
 * payout or a discount code. Money exists only as signed lines in `agentLine`: the balance is
 * their sum, and a request or its cancellation adds a line instead of changing an amount. Requests
 * pass `linesFor` first, which wants a fresh sign-in, an approved agent and enough balance;
 * cancellations go through `takeBack`. Most calls answer with the whole profile, read anew after
 * the change.
 */
import { randomInt } from 'node:crypto';
import { dayOf, toWireDateTime } from '../../../common/wire-date';
import { userAction, userRead, type OpenContext, type UserContext } from '../../http/calls';
import { notFound, refuse } from '../../http/refusal';
import { fieldFault } from '../../records/faults';
import { randomDigits } from '../../signin/codes';
import { findAgent, imageAddress, readUser, refuseStale } from '../../signin/users';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { translators } from '../../texts';

// Agents bring new users and earn a commission on what these pay first. Commissions, payouts and the administrator's
// messages are written by the service's back office.

interface Line {
  id: number;
  dateTime: string;
  /**
   * Positive for commissions and money taken back, negative for payouts and discount codes.
   */
  amount: number;
  description: string;
  businessName: string;
  userName: string;
  discountToken: string;
  discountUsed: number;
  /**
   * 0 or 1, as the database keeps it; `profile` turns it into a boolean for the client.
   */
  withdrawalRequest: number;
  withdrawalRequestMemo: string;
  withdrawalProcessed: number;
  withdrawalDate: string | null;
  withdrawalMemo: string;
}

const commissionsBeforeWithdrawal = 3;

/**
 * Newest first, so the line that a call has just added leads the transactions of its answer.
 */
function linesOf({ accounts, user }: UserContext): Line[] {
  return accounts.all('SELECT * FROM agentLine WHERE userId = ? ORDER BY id DESC', user.id);
}

const balanceOf = (lines: Line[]) => lines.reduce((sum, { amount }) => sum + amount, 0);

function profile(context: UserContext) {
  const { accounts, user } = context;
  const { firstName, lastName } = readUser(accounts, user.id);
  const agent = findAgent(accounts, user.id);
  // Who has never applied has no row in `agent` yet; the names are enough to fill in the form.
  if (!agent) return { approved: false, firstName, lastName, users: [], transactions: [] };
  const lines = linesOf(context);
  const users = accounts.all<{ name: string; image: Uint8Array | null }>(
    'SELECT name, image FROM user WHERE agentCode = ? ORDER BY id',
    agent.code,
  );
  return {
    approved: agent.approved === 1,
    code: agent.code,
    adminComments: agent.adminComments,
    firstName,
    lastName,
    birthDate: `${agent.birthDate}T00:00:00`,
    nationalCode: agent.nationalCode,
    cardNumber: agent.cardNumber,
    iban: agent.iban,
    bank: agent.bank,
    balance: balanceOf(lines),
    users: users.map(({ name, image }) => ({ name, image: imageAddress(image) })),
    transactions: lines.map((line) => ({
      ...line,
      withdrawalRequest: line.withdrawalRequest === 1,
      withdrawalProcessed: line.withdrawalProcessed === 1,
    })),
  };
}

userRead('agent/profile', null, profile);

userAction('agent/approve', null, async (context, body) => {
  refuseStale(context);
  const check = await import('@persian-tools/persian-tools');
  const { accounts, user } = context;
  const birthDate = dayOf(body.birthDate);
  const cardNumber = body.cardNumber.replace(/\D/g, '');
  // "82 0540 …" becomes "IR820540…": the prefix is added only where the text begins with a digit.
  const iban = body.iban
    .replace(/\s/g, '')
    .toUpperCase()
    .replace(/^(?=\d)/, 'IR');
  refuseWrong(context, 'BirthDate', !!birthDate && birthDate < toWireDateTime(clock.now()));
  refuseWrong(context, 'National-Code', !!check.verifyIranianNationalId(body.nationalCode));
  refuseWrong(context, 'Card-Number', !!check.verifyCardNumber(Number(cardNumber)));
  refuseWrong(context, 'IBAN', check.isShebaValid(iban));
  // The writes wait in this function until all checks have passed, so a refused application leaves
  // names and agent as they were.
  return () => {
    accounts.run('UPDATE user SET firstName = ?, lastName = ? WHERE id = ?', body.firstName, body.lastName, user.id);
    // A second application renews all but the code. Users who signed up with the old code are
    // found by it and would otherwise be lost to the agent.
    accounts.run(
      `INSERT INTO agent (userId, approved, code, birthDate, nationalCode, cardNumber, iban, bank)
          VALUES (?, 1, ?, ?, ?, ?, ?, ?)
          ON CONFLICT (userId) DO UPDATE SET approved = 1, birthDate = excluded.birthDate, iban = excluded.iban,
            nationalCode = excluded.nationalCode, cardNumber = excluded.cardNumber, bank = excluded.bank`,
      user.id,
      freeCode(accounts),
      birthDate!,
      body.nationalCode,
      cardNumber,
      iban,
      check.getBankNameFromCardNumber(Number(cardNumber)) ?? '',
    );
    return profile(context);
  };
});

function refuseWrong({ language }: OpenContext, title: Message, right: boolean): void {
  if (!right) throw fieldFault(language, 'Validation-Pattern', title);
}

/**
 * Draws until no agent has the code, for users are matched to their agent by the code alone.
 */
function freeCode(accounts: Database): string {
  for (;;) {
    const code = randomDigits(6);
    if (!accounts.get('SELECT 1 FROM agent WHERE code = ?', code)) return code;
  }
}

// Row, code and lines stay, so a new application brings the agent back with the same balance.
userAction('agent/unApprove', null, ({ accounts, user }) => {
  accounts.run('UPDATE agent SET approved = 0 WHERE userId = ?', user.id);
});

userAction('agent/adminCommentSeen', null, ({ accounts, user }) => {
  accounts.run(`UPDATE agent SET adminComments = '' WHERE userId = ?`, user.id);
});

type NewLine = Pick<Line, 'amount'> &
  Partial<Pick<Line, 'discountToken' | 'withdrawalRequest' | 'withdrawalRequestMemo'>>;

/**
 * The description is translated when the line is written and keeps that language later on.
 */
function addLine({ accounts, language, user }: UserContext, text: string, line: NewLine): void {
  accounts.run(
    `INSERT INTO agentLine (userId, dateTime, amount, description, discountToken, withdrawalRequest,
        withdrawalRequestMemo) VALUES (?, ?, ?, ?, ?, ?, ?)`,
    user.id,
    toWireDateTime(clock.now()),
    line.amount,
    translators[language].translate(text),
    line.discountToken ?? '',
    line.withdrawalRequest ?? 0,
    line.withdrawalRequestMemo ?? '',
  );
}

/** The booked lines of a payment to an approved agent, who must have the amount. */
function linesFor(context: UserContext, amount: number): Line[] {
  refuseStale(context);
  refuse(!findAgent(context.accounts, context.user.id)?.approved && 'Unauthorized-Access');
  const lines = linesOf(context);
  // The whole balance may go: of 90,000, a request for 90,000 passes and one for 90,001 is
  // refused.
  refuse(balanceOf(lines) < amount && 'Wallet-Balance-Too-Low');
  return lines;
}

userAction('agent/withdrawalRequest', null, (context, { amount, memo }) => {
  const lines = linesFor(context, amount);
  // Money taken back is positive as well, but such lines name no business or user and so don't
  // count as commissions.
  const commissions = lines.filter((line) => line.amount > 0 && line.businessName && line.userName);
  refuse(commissions.length < commissionsBeforeWithdrawal && 'Too-Few-Commissions');
  refuse(lines.some(isPending) && 'Withdrawal-Already-Requested');
  // The money leaves the balance with the request, not with the payout, so it can't be spent twice
  // in between.
  addLine(context, 'Withdrawal-Request', { amount: -amount, withdrawalRequest: 1, withdrawalRequestMemo: memo });
  return profile(context);
});

const isPending = (line: Line) => line.withdrawalRequest === 1 && line.withdrawalProcessed === 0;

userAction('agent/cancelWithdrawalRequest', null, (context) => {
  // Without an open request this finds nothing, and `takeBack` refuses.
  takeBack(context, linesOf(context).find(isPending), 'Withdrawal-Canceled');
  return profile(context);
});

userAction('agent/discountTokenRequest', null, (context, { amount }) => {
  // Called for its refusals only; the lines are not needed here.
  linesFor(context, amount);
  const token = Array.from({ length: 10 }, () => codeLetters[randomInt(codeLetters.length)]).join('');
  addLine(context, 'Discount-Code', { amount: -amount, discountToken: token });
  return profile(context);
});

/** The letters of codes that people read from one screen and type into another: none that look alike. */
const codeLetters = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789';

userAction('agent/cancelDiscountToken', null, (context, { code }) => {
  const line = linesOf(context).find(({ discountToken, discountUsed }) => discountToken === code && !discountUsed);
  takeBack(context, line, 'Discount-Code-Canceled');
  return profile(context);
});

/** Takes a line's money back by a line of its own. The line itself stays, without what made it special. */
function takeBack(context: UserContext, line: Line | undefined, text: string): void {
  if (!line) throw notFound('Invalid-Key');
  const { accounts } = context;
  // Both writes or none: a line that kept its mark after the money came back could be canceled
  // again.
  accounts.transaction(() => {
    accounts.run(`UPDATE agentLine SET withdrawalRequest = 0, discountToken = '' WHERE id = ?`, line.id);
    addLine(context, text, { amount: -line.amount });
  });
}

/** What an agent earns, in tomans, by the plan and the months that a new user pays for first. */
const commissions = [
  { name: 'پایه', c1: 30_000, c3: 90_000, c6: 180_000, c12: 360_000 },
  { name: 'حرفه‌ای', c1: 60_000, c3: 180_000, c6: 360_000, c12: 720_000 },
  { name: 'سازمانی', c1: 120_000, c3: 360_000, c6: 720_000, c12: 1_440_000 },
];

userRead('agent/commissionTable', null, () => commissions);
