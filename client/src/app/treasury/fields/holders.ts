import type { BusinessUser } from '@core/models/business-user';
import { MoneyHolder } from '@core/models/money-holder';

/** Where the business keeps money; also the names of the members that link to one. */
export type HolderKind = 'bank' | 'cash' | 'pettyCash';

export const holderTitles: Record<HolderKind, MessageKey> = { bank: 'Bank', cash: 'Cash', pettyCash: 'PettyCash' };
export const holderKinds = Object.keys(holderTitles) as HolderKind[];

/** The member's own holder of a kind, or for members without one the business's, or the only one there is. */
export function defaultHolder<T extends MoneyHolder>(
  { defaults }: BusinessUser,
  kind: HolderKind,
  holders: T[],
  currency: string,
): T | null {
  const fitting = holders.filter((one) => one.currency === currency);
  const own = defaults[kind];
  if (own) return fitting.find(({ code }) => code === own) ?? null;
  return fitting.find(({ isDefault }) => isDefault) ?? (fitting.length === 1 ? fitting[0] : null);
}

/** Empties what names a holder that no select offers, being out of use or closed to the member: a copy can't be saved with it. */
export function dropUnoffered(part: object): void {
  const unoffered = Object.entries(part).filter(([, value]) => value instanceof MoneyHolder && !value.active);
  Object.assign(part, Object.fromEntries(unoffered.map(([name]) => [name, null])));
}
