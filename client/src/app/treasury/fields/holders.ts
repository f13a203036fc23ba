import type { BusinessUser } from '@core/models/business-user';
import { MoneyHolder } from '@core/models/money-holder';
import { warnOfLeft } from '@shared/records/warn-of-inactive';

/** Where the business keeps money; also the names of the members that link to one. */
export type HolderKind = 'bank' | 'cash' | 'pettyCash';

export const holderTitles: Record<HolderKind, MessageKey> = { bank: 'Bank', cash: 'Cash', pettyCash: 'PettyCash' };
export const holderKinds = Object.keys(holderTitles) as HolderKind[];

/** The kinds of which the member has a holder to choose. */
export const holderKindsOf = (member: BusinessUser) => holderKinds.filter((kind) => member.hasAny(kind));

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

const emptied = new WeakSet<object>();

/** Whether a part of a copy waits for a holder that somebody chooses: no default takes the place of the one that it had. */
export const isEmptied = (part: object): boolean => emptied.has(part);

/**
 * Empties what names a holder that no select offers, being out of use or closed to the member: a copy can't be saved with
 * it.
 */
export function dropUnoffered(...parts: object[]): void {
  const names = parts.flatMap((part) =>
    Object.entries(part).flatMap(([member, value]) => {
      if (!(value instanceof MoneyHolder) || value.active) return [];
      Object.assign(part, { [member]: null });
      emptied.add(part);
      return value.name;
    }),
  );
  warnOfLeft(names);
}
