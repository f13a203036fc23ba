/*
 * Saves a payroll for up to 200 contacts and times how long it takes to open from the list of
 * salaries. The accounts of the business supply the payroll's items and the account on its
 * opposite side.
 */
import { AccountType } from '../../../common/enums';
import { payroll } from '../../../common/texts/payroll';
import type { Bench } from '../area';
import { untilShown } from '../browser';
import { middle, tell } from '../figures';

export default async function ({ call, open }: Bench): Promise<void> {
  const accounts = await call<{ id: number; name: string; accountType: AccountType }[]>('account/list');
  const keys = ['Wages', 'Overtime', 'HouseholdAllowance', 'ChildrenAllowance', 'Bonus', 'OtherAllowances'] as const;
  // An account becomes an item when its name is found in one of these six payroll texts, so the
  // texts and the accounts must be in the same language.
  const items = accounts.filter(({ name }) => keys.some((key) => payroll[key].includes(name)));
  const oppositeSideAccountCredit = accounts.find(({ accountType }) => accountType === AccountType.AccountsPayable);
  const { data: contacts } = await call<{ data: { id: number }[] }>('contact/list', { take: 200 });
  const description = 'Two hundred employees';
  // Keyed by the account's id and shared by every row: each employee gets the same amount for each
  // item.
  const amounts = Object.fromEntries(items.map(({ id }) => [id, 7_654_321]));
  const { id } = await call<{ id: number }>('salary/save', {
    dateTime: '2027-03-20T00:00:00', // The list begins with the latest.
    description,
    setting: { items, oppositeSideAccountCredit },
    rows: contacts.map(({ id }) => ({ contact: { id }, amounts })),
  });

  try {
    const times: number[] = [];
    for (let round = 0; round < 5; round++) {
      const page = await open('salaries');
      const entry = page.getByRole('dialog').getByText(description);
      times.push(await untilShown(page, () => entry.dblclick(), 'td.salary-earned', '۷'));
    }
    tell('a payroll of 200 employees opens', middle(times), 'ms', 500);
  } finally {
    // The payroll is deleted even when a round fails.
    await call('salary/delete', [id]);
  }
}
