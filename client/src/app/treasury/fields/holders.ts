import type { BusinessUser } from '@core/models/business-user';
import type { MoneyHolder } from '@core/models/money-holder';

/** Where the business keeps money; also the names of the members that link to one. */
export type HolderKind = 'bank' | 'cash' | 'pettyCash';

export const holderTitles: Record<HolderKind, string> = { bank: 'Bank', cash: 'Cash', pettyCash: 'PettyCash' };
export const holderKinds = Object.keys(holderTitles) as HolderKind[];

/** The member's own holder of a kind, or for members without one the business's; only where it has the currency. */
export function defaultHolder<T extends MoneyHolder>(
  { defaults }: BusinessUser,
  kind: HolderKind,
  holders: T[],
  currency: string,
): T | null {
  const own = defaults[kind];
  return holders.find((one) => one.currency === currency && (own ? one.code === own : one.isDefault)) ?? null;
}
