import { bankIdOf, ibanOf, iranianBanks } from '../../common/banks';
import { bank } from '../kinds/bank';
import { contact } from '../kinds/contact';
import { withCardDigit, withNationalDigit } from '../outside/numbers';
import type { Demo } from './demo';

/** Well-formed numbers for the company's own accounts and for those whom it pays, every other one at its own bank. */
export function addBankDetails({ books, cast }: Demo): void {
  const { db } = books;
  for (const { id, name, accountNumber } of bank.all(books)) {
    const bankId = bankIdOf(name, '');
    bank.update(db, id, { bankId, iban: ibanOf(bankId, accountNumber) });
  }
  const home = iranianBanks.find(({ name }) => name === 'ملت')!;
  [...cast.shareHolders, ...cast.vendors.slice(0, 20)].forEach(({ id }, place) => {
    const { code, name, cards } = place % 2 ? iranianBanks[place] : home;
    const accountNumber = String(100_000 + place * 371);
    const cardNumber = withCardDigit(cards + accountNumber.padStart(9, '0'));
    const account = { bank: name, accountNumber, cardNumber, iban: ibanOf(code, accountNumber), bankId: code };
    contact.update(db, id, { bankAccounts: [account] });
  });
  cast.shareHolders.forEach(({ id }, place) =>
    // No office gives out codes that begin with three zeros.
    contact.update(db, id, { nationalCode: withNationalDigit(`00012345${place}`), postalCode: `100000000${place}` }),
  );
}
