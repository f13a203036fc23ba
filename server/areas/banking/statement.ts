import { Type } from '../../../common/calls/schema';
import { Permission } from '../../../common/permission';
import { readDay } from '../../../common/wire-date';
import { yearQuery } from '../../http/calls';
import { Refusal } from '../../http/refusal';
import { Declined } from '../../outside/declined';
import { accountNumber, cardNumber, nationalCode } from '../../outside/numbers';
import { textOf } from '../../records/faults';
import { atBank, connectedAccount, ofAccount, shortText } from './connection';
import { withMatches } from './matches';

yearQuery(
  'faraboom/account',
  Permission.Banking_Statement,
  ofAccount,
  atBank((context, { bankCode }) => {
    const { id, holderName } = connectedAccount(context, bankCode);
    const { legalName, name } = context.business;
    return { name: holderName || legalName || name, customerNumber: String(1_000_000 + id) };
  }),
);

yearQuery(
  'faraboom/depositInfo',
  Permission.Banking_Statement,
  ofAccount,
  atBank((context, { bankCode }) => {
    const deposit = context.openBank.deposit(context.db, connectedAccount(context, bankCode));
    return { ...deposit, availableBalance: deposit.balance, currency: 'IRR' };
  }),
);

yearQuery(
  'faraboom/depositStatement',
  Permission.Banking_Statement,
  Type.Object({
    bankCode: shortText,
    offset: Type.Integer({ minimum: 0, maximum: 1e9 }),
    length: Type.Integer({ minimum: 1, maximum: 100 }),
    asc: Type.Boolean(),
    from: shortText,
    to: shortText,
  }),
  atBank((context, { bankCode, ...page }) => {
    const account = connectedAccount(context, bankCode);
    const [from, to] = [readDay(page.from), readDay(page.to)];
    if (!from || !to) throw new Refusal('Invalid-Data');
    const lines = context.openBank.statement(context.db, account, { ...page, from, to });
    const branches = { branch: account.branch, agentBranch: textOf(context.language, 'Test-Bank') };
    return withMatches(context, account, lines).map((line) => ({ ...line, ...branches }));
  }),
);

yearQuery(
  'faraboom/depositToIBan',
  Permission.Banking_IBan,
  Type.Object({ bankCode: shortText, depositNumber: shortText }),
  atBank((context, { bankCode, depositNumber }) =>
    context.openBank.ibanAt(connectedAccount(context, bankCode), accountNumber(depositNumber)),
  ),
);

yearQuery(
  'faraboom/cardToIBan',
  Permission.Banking_IBan,
  Type.Object({ cardNumber: shortText, nationalCode: shortText, bankCode: shortText }),
  atBank((context, body) => {
    connectedAccount(context, body.bankCode);
    const [card, code] = [cardNumber(body.cardNumber), nationalCode(body.nationalCode)];
    const found = context.registries.accountOfCard(context, card);
    if (!found) throw new Declined('Inquiry-Unknown-Bank');
    const { iban, owner } = found;
    if (owner?.nationalCode && owner.nationalCode !== code) throw new Declined('Inquiry-Not-Matched');
    const names = { firstName: owner?.firstName ?? '', lastName: owner?.lastName || owner?.name || '' };
    return { iban, depositNumber: found.accountNumber, ...names };
  }),
);
