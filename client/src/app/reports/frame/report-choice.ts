import { translator } from '@common/localization/translator';

/** A select among a report's filters. It begins on its first entry. */
export class ReportChoice {
  readonly items: { id: number; text: string }[];
  value: number;
  hidden = false;

  /** The entries are message keys, counted from 0, or pairs of an id and a key or ready text. */
  constructor(
    readonly label: Message,
    entries: (Message | [id: number, text: Message])[],
    readonly options: { value?: number; width?: number; staysEnabled?: boolean; changed?: () => void } = {},
  ) {
    this.items = entries.map((entry, place) => {
      const [id, text] = typeof entry === 'string' ? [place, entry] : entry;
      return { id, text: translator().convertDigits(translator().translate(text)) };
    });
    this.value = options.value ?? this.items[0].id;
  }

  /** Chooses an entry. An id that isn't among them changes nothing. */
  choose(id: number): void {
    if (!this.items.some((item) => item.id === id)) return;
    this.value = id;
    this.options.changed?.();
  }
}
