import type { InvoiceType, ReceiptKind, ReceiptType } from './enums';
import { mergedText } from './merged-text';

/** The kinds of tiles. Layouts are stored with these numbers. */
export enum DashboardWidgetType {
  QuickAccess = 1,
  Reports,
  ProfitAndLoss,
  TopAccountItems,
  Invoice,
  Banking,
  BalanceChart,
  Checks,
  TopSales,
  ExchangeRate,
  LastDocuments,
  DebtorsCreditors,
  Note,
  SalesBySalesman,
  Account,
  Installment,
}

/** Each widget adds fields of its own. */
export interface WidgetSettings {
  /** The key of what this device remembers of the tile. */
  id?: string;
  /** A message key, or what somebody has typed. */
  title?: Message;
  /** 0 or missing for all projects. */
  projectId?: number;
}

/** One tile. Columns count from the left in every language; a new tile has no place until the grid gives it one. */
export interface DashboardItem {
  x?: number;
  y?: number;
  rows: number;
  cols: number;
  data?: { type: DashboardWidgetType; settings?: WidgetSettings & Record<string, unknown> };
}

/**
 * What a page has changed on a tile, which it names by the `id` of its settings. A new tile comes whole, the others
 * with only what changed.
 */
export type TileChange = Partial<Omit<DashboardItem, 'data'>> & {
  removed?: true;
  /** The text of the settings as the page knew it, where it has changed or removed that: others may have written there too. */
  textBefore?: string;
  /** Texts that the page has sent since then and that no answer has come for: they may be stored or not. */
  textsSent?: string[];
  data?: Partial<NonNullable<DashboardItem['data']>>;
};

export const tileId = ({ data }: TileChange): string | undefined => data?.settings?.id;

/** What stands in a note; other tiles have no text. */
export const textOf = ({ data }: TileChange): string => String(data?.settings?.['text'] ?? '');

/**
 * The tiles with a page's changes. What others did to them meanwhile stays, also a tile that was removed by somebody who
 * had not seen what they wrote there; what they removed doesn't come back.
 */
export function mergeTiles(tiles: DashboardItem[], changes: TileChange[]): DashboardItem[] {
  const kept = tiles.flatMap((tile) => {
    const found = changes.find((one) => tileId(one) === tileId(tile));
    if (!found) return tile;
    const { removed, textBefore, textsSent = [], ...change } = found;
    if (removed) return [textBefore ?? textOf(tile), ...textsSent].includes(textOf(tile)) ? [] : tile;
    const settings = { ...tile.data?.settings, ...change.data?.settings };
    const [stored, typed] = [tile, change].map(({ data }: TileChange) => data?.settings?.['text']);
    if ([textBefore, stored, typed].every((text) => typeof text === 'string'))
      settings['text'] = mergedText(textBefore!, stored as string, typed as string, textsSent);
    return { ...tile, ...change, data: { ...tile.data, ...change.data, settings } } as DashboardItem;
  });
  const known = new Set(tiles.map(tileId));
  const added = changes.filter((change) => !change.removed && change.data?.type && !known.has(tileId(change)));
  return [...kept, ...(added as DashboardItem[])];
}

/** The rates that a tile can ask the rate service for, by its keys. */
export const marketRates: { title: MessageKey; groups: { title: MessageKey; rates: Record<string, MessageKey> }[] }[] =
  [
    {
      title: 'Gold',
      groups: [
        {
          title: 'Gold-Coins',
          rates: { sekeb: 'Coin-Bahar', sekee: 'Coin-Emami', nim: 'Coin-Half', rob: 'Coin-Quarter' },
        },
      ],
    },
    {
      title: 'Foreign-Currencies',
      groups: [
        {
          title: 'Free-Market',
          rates: {
            price_dollar_rl: 'Rate-USD',
            price_eur: 'Rate-EUR',
            price_aed: 'Rate-AED',
            price_gbp: 'Rate-GBP',
            price_jpy: 'Rate-JPY',
            price_cny: 'Rate-CNY',
            price_try: 'Rate-TRY',
          },
        },
        { title: 'Official-Market', rates: { sana_sell_usd: 'Rate-Official-USD', sana_sell_eur: 'Rate-Official-EUR' } },
      ],
    },
  ];

/** The title of each rate, by its key and in their order. */
export const rateTitles = new Map<string, MessageKey>(
  marketRates.flatMap(({ groups }) => groups.flatMap(({ rates }) => Object.entries(rates))),
);

/** What it takes to open a record that the search has found. */
export type FoundRecord = { id: number } & (
  | { type: 'invoice'; invoiceType: InvoiceType }
  | { type: 'receipt'; receiptType: ReceiptKind; receiptType2: ReceiptType }
  | { type: 'check'; paid: boolean; number: string }
  | { type: 'document' | 'transfer' | 'warehouseReceipt' | 'stockTaking' | 'salary' | 'installmentAgreement' }
  | { type: 'contact' | 'product' | 'service' | 'bank' | 'cash' | 'pettyCash' | 'project' | 'salesman' | 'warehouse' }
);

export type SearchHit = FoundRecord & {
  title: string;
  /** The kind of record, in the member's language. */
  objectTitle: string;
  text: string;
  dateTime?: string | null;
};
