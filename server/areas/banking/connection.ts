import type { OpenBankingResult } from '../../../common/calls/banking';
import { bareNumber } from '../../../common/banks';
import { toLatinDigits } from '../../../common/localization/digits';
import { connectionRights } from '../../../common/open-banking';
import { openAction, type OpenContext, openRead, yearAction, type YearContext, yearRead } from '../../http/calls';
import { holds } from '../../http/context';
import { FileAnswer } from '../../http/file-answer';
import { html, pageAnswer } from '../../http/html';
import { notAllowed } from '../../http/refusal';
import { bank } from '../../kinds/bank';
import { Declined } from '../../outside/declined';
import { inClosedYear } from '../../records/define-record';
import { textOf } from '../../records/faults';
import { refuseStale } from '../../signin/users';
import { readBusiness } from '../../store/business';
import { stillAllowed, tellOfEnd } from '../outside/attempt';

export type BankAccount = ReturnType<typeof bank.get>;

/** Wraps a handler that asks the bank. What the bank declines is answered, and is no failure of the call. */
export function atBank<B, T>(work: (context: YearContext, body: B) => T) {
  return (context: YearContext, body: B): OpenBankingResult<T> => {
    try {
      return { success: true, data: work(context, body), errorMessage: '' };
    } catch (error) {
      if (!(error instanceof Declined)) throw error;
      return { success: false, data: null as T, errorMessage: wordsOf(context, error) };
    }
  };
}

/** The same for a call that sends money: whoever has only found the screen open can't. */
export const payingAtBank = <B, T>(work: (context: YearContext, body: B) => T) =>
  atBank((context, body: B) => {
    refuseStale(context);
    return work(context, body);
  });

export const wordsOf = ({ language }: YearContext, { key, about }: Declined) =>
  textOf(language, key, textOf(language, about));

/** An account as the bank knows it: another number in its record means another account. */
const atItsBank = ({ business }: YearContext, { id, accountNumber }: BankAccount) => ({
  businessKey: business.key,
  accountId: id,
  accountNumber: bareNumber(accountNumber),
});

/** Those of some accounts to which the bank has granted access, with the seconds that are left. */
function granted(context: YearContext, accounts: BankAccount[]) {
  const access = context.bankLogins.access(context.business.key);
  return accounts.flatMap((one) => {
    const { accountId, accountNumber } = atItsBank(context, one);
    const isMeant = access?.accountId === accountId && access.accountNumber === accountNumber;
    return isMeant ? { bank: one, expiresIn: access.expiresIn } : [];
  });
}

/** The account with that code; refused while it isn't the connected one. */
export function connectedAccount(context: YearContext, bankCode: string): BankAccount {
  const account = bank.findByCode(context, bankCode);
  if (!granted(context, [account]).length) throw new Declined('Bank-Is-Not-Connected');
  return account;
}

const mayConnect = ({ can }: YearContext) => connectionRights.some((right) => can(right));

const connections = (context: YearContext) => (mayConnect(context) ? granted(context, bank.all(context)) : []);

yearRead('faraboom/getConnectionList', null, atBank(connections));

function connectionCall(
  path: `faraboom/${'startLogin' | 'refreshToken' | 'disconnect'}`,
  work: (context: YearContext, bankCode: string) => any,
): void {
  const handler = atBank((context, { bankCode }: { bankCode: string }) => {
    if (!mayConnect(context)) throw notAllowed();
    return work(context, bankCode);
  });
  yearAction(path, null, handler, { ...inClosedYear, forPeopleOnly: true });
}

connectionCall('faraboom/startLogin', (context, bankCode) => {
  const account = bank.findByCode(context, bankCode);
  const { active, currency, accountNumber } = account;
  if (!active || currency !== 'IRR' || !accountNumber) throw new Declined('Bank-Can-Not-Be-Connected');
  return context.bankLogins.start({ userId: context.user.id, ...atItsBank(context, account) }, context.language);
});

connectionCall('faraboom/refreshToken', (context, bankCode) => {
  const account = bank.findByCode(context, bankCode);
  if (!context.bankLogins.renew(atItsBank(context, account))) throw new Declined('Bank-Is-Not-Connected');
  return connections(context);
});

connectionCall('faraboom/disconnect', (context, bankCode) =>
  context.bankLogins.drop(context.business.key, bank.findByCode(context, bankCode).id),
);

// The pages of the pretended bank, on which the account's holder lets the business in.

/** The login that a page asks for; null once it is over, or who began it may no longer connect an account. */
const findLogin = (context: OpenContext) =>
  stillAllowed(context, context.bankLogins.waiting(context.params['key']), (member) =>
    connectionRights.some((right) => holds(member, right)),
  );

openRead('faraboom/login/:key', null, (context) => {
  const login = findLogin(context);
  if (!login) return tellOfEnd(context, 'Test-Bank');
  const { businesses, params, language } = context;
  const { businessKey, accountId, accountNumber } = login;
  const db = businesses.open(businessKey)!;
  const business = readBusiness(db, businessKey);
  const { name } = bank.get({ db, business, member: null }, accountId);
  const text = (key: MessageKey) => textOf(language, key, business.name, name, accountNumber);
  return pageAnswer(
    language,
    text('Test-Bank'),
    html`<main>
      <p>${text('Test-Bank-Question')}</p>
      <form method="post" action="${params['key']}/allow?language=${language}">
        <button class="main">${text('Test-Gateway-Allow')}</button>
      </form>
      <form method="post" action="${params['key']}/deny?language=${language}"><button>${text('Cancel')}</button></form>
    </main>`,
  );
});

for (const ending of ['allow', 'deny']) {
  openAction(`faraboom/login/:key/${ending}`, null, null, (context) => {
    const login = findLogin(context);
    if (!login) return tellOfEnd(context, 'Test-Bank');
    const { bankLogins, openBank, businesses, language } = context;
    bankLogins.finish(login, ending === 'allow');
    const words = (key: MessageKey, ...values: string[]) => toLatinDigits(textOf(language, key, ...values));
    if (ending === 'allow') openBank.connected(businesses.open(login.businessKey)!, login.accountId, words);
    const content = html`<main><p>${words('Test-Bank-Done')}</p></main>
      <script src="../../close.js"></script>`;
    return pageAnswer(language, words('Test-Bank'), content);
  });
}

// This page of the pretended bank closes its window, which is how the client learns that it may go on.
openRead('faraboom/close.js', null, () => new FileAnswer(Buffer.from('window.close();'), 'text/javascript'));
