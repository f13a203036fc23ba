import { AccessLimitationType as Limit } from '@common/enums';
import { Permission } from '@common/permission';
import { chosenRecordLimits } from '@common/permission-catalogue';
import { chosenFor, type ChoosingLimit } from '@common/rights';
import type { BusinessMember } from '@core/models/business-member';

/** A record that a limitation or a default names. */
export interface Offered {
  id: number;
  code?: string;
  title?: string;
  fullPath?: string;
  displayName?: string;
}

/** The lists to choose from; one that hasn't arrived is missing. */
export type OfferedLists = Partial<Record<Limit, Offered[]>>;

/** A limit goes by the code, the title or the path of its record. */
const unlisted = (name: string): Offered => ({ id: 0, code: name, title: name, fullPath: name });

const kind = (plural: MessageKey, right: ChoosingLimit, preset: Limit | null) => ({
  title: chosenRecordLimits[right],
  plural,
  right,
  type: chosenFor[right],
  preset,
});

export const limitedKinds = [
  kind('Banks', Permission.Bank_Limit, Limit.DefaultBank),
  kind('Cash-On-Hand', Permission.Cash_Limit, Limit.DefaultCash),
  kind('Petty-Cashes', Permission.PettyCash_Limit, Limit.DefaultPettyCash),
  kind('Warehouses', Permission.Warehouse_Limit, Limit.DefaultWarehouse),
  kind('Projects', Permission.Project_Limit, Limit.DefaultProject),
  kind('Categories', Permission.Contact_Category_Limit, null),
];

/**
 * The records to which the member in the form is limited, and his or her defaults. A limit that the lists don't offer,
 * because its record is inactive or its list failed, is shown by its name: it holds until the user takes it away.
 */
export class MemberChoices {
  chosen: Partial<Record<Limit, Offered[]>> = {};
  defaults: Partial<Record<Limit, any>> = {};

  constructor(
    readonly member: BusinessMember,
    readonly lists: OfferedLists,
  ) {
    this.read();
  }

  /** Reads the choices; it is called again whenever a list has arrived. */
  read(): void {
    const { member, lists } = this;
    for (const { type, preset } of limitedKinds) {
      this.chosen[type] = member.getLimitedEntities(lists[type] ?? [], type, unlisted);
      if (preset) this.defaults[preset] = member.getDefaultEntity(lists[type] ?? [], preset);
    }
    for (const preset of [Limit.DefaultSalesman, Limit.DefaultContact]) {
      this.defaults[preset] = member.getDefaultEntity(lists[preset] ?? [], preset);
    }
  }

  choose(type: Limit, records: Offered[]): void {
    this.chosen[type] = records;
    this.member.setLimitedEntities(records, type);
  }

  preset(type: Limit, record: Offered | null): void {
    this.defaults[type] = record;
    this.member.setDefaultEntity(record, type);
  }
}
