/*
 * Checks when an agent may ask for a payout: two sound commissions are fixed and the third is
 * varied, so each case turns on whether that one still counts, 3 being enough and 2 not.
 */
import { AgentProfile } from './agent-profile';

const commission = { amount: 5000, businessName: 'Avand', userName: 'Sara' };

it.each([
  ['three commissions', {}, true],
  ['one without a user', { userName: '' }, false],
  ['one that is a payout', { withdrawalRequest: true }, false],
  ['one that carries a discount code', { discountToken: 'AB' }, false],
  ['one below zero', { amount: -5000 }, false],
])('allows a payout after three commissions: %s', (_, change, allowed) => {
  const transactions = [commission, commission, { ...commission, ...change }];
  expect(new AgentProfile({ transactions }).allowWithdrawal).toBe(allowed);
  // A list that comes as null is read as an empty one, not as an error.
  expect(new AgentProfile({ transactions: null }).allowWithdrawal).toBe(false);
});
