/*
 * Keeps each business's wallet as one row with an address and a lock flag, and its money as signed
 * lines whose sum is the balance. A transfer writes two opposite lines, one for each business. A
 * charge only starts a payment here; its line is booked when the payment comes back under the same
 * purpose. Changing the lock, transferring and charging are the owner's alone, while two separate
 * rights open the wallet and its list of lines.
 */
import { loadOptions } from '../../../common/calls/parts';
import { Permission } from '../../../common/permission';
import { toWireDateTime } from '../../../common/wire-date';
import { businessAction, businessQuery, businessRead, type BusinessContext } from '../../http/calls';
import { pageOf } from '../../http/page';
import { notFound, refuse } from '../../http/refusal';
import { ownAddress } from '../../http/own-address';
import { receivePayments } from '../../outside/payments';
import { sendOnce } from '../../records/once';
import { randomKey } from '../../signin/codes';
import { refuseStale } from '../../signin/users';
import { clock } from '../../store/clock';
import type { Database } from '../../store/database';
import { translators } from '../../texts';

// The money of a business with the service itself, in tomans. It lies with the accounts: restoring or copying a
// business makes no money.

interface Wallet {
  businessKey: string;
  address: string;
  locked: number;
}

function walletOf(accounts: Database, businessKey: string): Wallet {
  // Makes the wallet on first use. Later calls leave the row as it is, so the address stays the
  // same and the new random key is dropped.
  accounts.run('INSERT OR IGNORE INTO wallet (businessKey, address) VALUES (?, ?)', businessKey, randomKey());
  return accounts.get<Wallet>('SELECT * FROM wallet WHERE businessKey = ?', businessKey)!;
}

/**
 * SQLite's total gives 0 when there are no lines, where sum would give null.
 */
const balanceOf = (accounts: Database, businessKey: string) =>
  accounts.get<{ sum: number }>('SELECT total(amount) AS sum FROM walletLine WHERE businessKey = ?', businessKey)!.sum;

/**
 * The sign of the amount tells the direction: negative takes money out of the wallet, positive
 * brings it in.
 */
function book(accounts: Database, businessKey: string, amount: number, userName: string, note: string): void {
  accounts.run(
    'INSERT INTO walletLine (businessKey, dateTime, amount, userName, note) VALUES (?, ?, ?, ?, ?)',
    businessKey,
    toWireDateTime(clock.now()),
    amount,
    userName,
    note,
  );
}

businessRead('wallet/get', Permission.Wallet, ({ accounts, business }) => {
  const { address, locked } = walletOf(accounts, business.key);
  return { address, debit: balanceOf(accounts, business.key), currency: 'IRT', locked: locked === 1 };
});

businessAction(
  'wallet/changeLockStatus',
  'owner',
  ({ accounts, business }, { locked }) => {
    // The update would match no row for a business whose wallet was never opened, so the row is
    // made first.
    walletOf(accounts, business.key);
    accounts.run('UPDATE wallet SET locked = ? WHERE businessKey = ?', Number(locked), business.key);
  },
  { inClosedYear: true },
);

function refuseLocked({ accounts, business }: BusinessContext): void {
  refuse(walletOf(accounts, business.key).locked && 'Wallet-Locked');
}

businessAction(
  'wallet/transfer',
  'owner',
  (context, body) => {
    refuseStale(context);
    const { address, amount, note } = body;
    const { accounts, business, user } = context;
    // The address is trimmed here as in the lookup below, so blanks around it make no difference
    // to either.
    sendOnce(context, accounts, `wallet ${business.key}`, body, [address.trim(), amount], () => {
      refuseLocked(context);
      refuse(balanceOf(accounts, business.key) < amount && 'Wallet-Balance-Too-Low');
      const target = accounts.get<Wallet>('SELECT * FROM wallet WHERE address = ?', address.trim());
      // A business's own address is answered like an unknown one.
      if (!target || target.businessKey === business.key) throw notFound('Wallet-Not-Found');
      // Sending 500 books -500 here and 500 there, so the two balances together stay the same.
      book(accounts, business.key, -amount, user.name, note);
      book(accounts, target.businessKey, amount, user.name, note);
      return null;
    });
  },
  { inClosedYear: true },
);

businessQuery('wallet/list', Permission.Wallet_Transactions, loadOptions, ({ accounts, business }, options) =>
  pageOf(
    accounts.all(
      'SELECT id, dateTime, amount, userName, note FROM walletLine WHERE businessKey = ? ORDER BY id DESC',
      business.key,
    ),
    options,
  ),
);

const purpose = 'wallet';

businessAction(
  'wallet/startPay',
  'owner',
  (context, { amount, successUrl, failUrl }) => {
    const { business, language, payments, user } = context;
    refuseLocked(context);
    // The reference carries the business and the user through the payment, because the receiver
    // below gets only the accounts and what the payment brings back.
    const url = payments.start({
      language,
      amount,
      description: translators[language].translate('Wallet-Charge-Message', business.name),
      successUrl: ownAddress(context, successUrl),
      failUrl: ownAddress(context, failUrl),
      purpose,
      reference: JSON.stringify({ businessKey: business.key, userName: user.name }),
    });
    return { url };
  },
  { inClosedYear: true },
);

receivePayments(purpose, ({ accounts }, { amount, description, reference }) => {
  const { businessKey, userName } = JSON.parse(reference) as { businessKey: string; userName: string };
  book(accounts, businessKey, amount, userName, description);
});
