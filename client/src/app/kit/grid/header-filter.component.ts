/*
 * Shows a column's values as a tree of ticks and emits the filter that follows from them. On init
 * the nodes are fetched, wrapped into choices with ticks from the incoming filter, and put in a
 * signal. From then on the template walks the visible choices, while ticks and open groups change
 * in place on the same objects. The state of a parent is worked out from what lies below it, both
 * for display and for the result. Nothing is emitted before apply or clear.
 */
import {
  afterNextRender,
  Component,
  ElementRef,
  EventEmitter,
  Input,
  OnInit,
  Output,
  signal,
  viewChild,
} from '@angular/core';
import { translator } from '@common/localization/translator';
import { holding } from '@common/nearness';
import { ButtonComponent } from '@kit/buttons/button.component';
import { IconComponent } from '@kit/icons/icon.component';
import { BoxComponent } from '../editors/box.component';
import type { HeaderFilterNode } from '../types';
import type { GridColumn } from './grid-column';
import type { ColumnFilter } from './grid-filter';

/**
 * Once the tree is built, checked counts only on choices without inner ones; for a parent, stateOf
 * looks below and ignores its own flag.
 */
interface Choice {
  text: string;
  value: unknown;
  parent: Choice | null;
  choices: Choice[];
  level: number;
  checked: boolean;
  open: boolean;
}

/** The trees that columns bring, which are asked for once. */
const loaded = new WeakMap<object, Promise<HeaderFilterNode[]>>();

/** A list of a column's values to tick. A ticked parent stands for everything below it. */
@Component({
  selector: 'lg-header-filter',
  imports: [BoxComponent, ButtonComponent, IconComponent],
  template: `
    <lg-box icon="search">
      <input
        #field
        type="search"
        [placeholder]="text('Search')"
        [attr.aria-label]="text('Search')"
        (input)="search($event)"
      />
    </lg-box>
    <div class="list" role="group" [attr.aria-label]="column.caption">
      @if (!choices()) {
        <p>{{ text('Loading') }}</p>
      }
      @for (choice of visible; track choice) {
        <div class="choice" [style.padding-inline-start.px]="choice.level * 18">
          @if (choice.choices.length) {
            <button
              type="button"
              [attr.aria-label]="choice.text"
              [attr.aria-expanded]="choice.open"
              (click)="choice.open = !choice.open"
            >
              <lg-icon [name]="choice.open ? 'chevrondown' : 'chevronright'" [class.turns]="!choice.open" />
            </button>
          } @else if (isTree) {
            <i></i>
          }
          <label>
            <input
              type="checkbox"
              [checked]="stateOf(choice) === 'true'"
              [indeterminate]="stateOf(choice) === 'mixed'"
              (change)="tick(choice, stateOf(choice) !== 'true')"
            />
            <span>{{ choice.text }}</span>
          </label>
        </div>
      } @empty {
        @if (choices()) {
          <p>{{ text('Nothing-Found') }}</p>
        }
      }
    </div>
    <label class="except">
      <input type="checkbox" [checked]="exclude" (change)="exclude = !exclude" /> {{ text('Except') }}
    </label>
    <footer>
      <lg-button look="filled" tone="default" text="OK" (click)="apply()" />
      <lg-button look="outlined" text="Clear" (click)="clear()" />
    </footer>
  `,
  styleUrl: './header-filter.component.scss',
})
export class HeaderFilterComponent implements OnInit {
  @Input({ required: true }) column!: GridColumn;
  @Input() filter: ColumnFilter = {};
  /** The rows whose values are offered when the column brings no list of its own. */
  @Input() rows: () => Promise<any[]> = async () => [];
  @Output() readonly filterChange = new EventEmitter<ColumnFilter>();

  protected exclude = false;
  protected readonly choices = signal<Choice[] | null>(null);
  protected isTree = false;
  private word = '';

  private readonly field = viewChild.required<ElementRef<HTMLElement>>('field');

  constructor() {
    afterNextRender(() => this.field().nativeElement.focus());
  }

  protected readonly text = (key: Message) => translator().translate(key);

  async ngOnInit() {
    this.exclude = this.filter.type === 'exclude';
    // Holds signs, not values, since a Set would compare dates and ranges by identity and never
    // find them again.
    const chosen = new Set(this.filter.values?.map(sign));
    const make = (nodes: HeaderFilterNode[], parent: Choice | null): Choice[] =>
      nodes.map(({ text, value, items }) => {
        // A chosen parent passes its tick down, because the filter names only the parent and not
        // what stands below it.
        const checked = !!parent?.checked || chosen.has(sign(value));
        const level = parent ? parent.level + 1 : 0;
        const choice: Choice = { text, value, parent, level, checked, open: false, choices: [] };
        // The choice must exist before its inner ones, which point back to it, and stateOf in the
        // next step needs them in place.
        choice.choices = make(items ?? [], choice);
        // A group that is not chosen itself opens when something below it is ticked, so that the
        // tick can be seen. A chosen group stays closed.
        choice.open = !checked && choice.choices.some((inner) => this.stateOf(inner) !== 'false');
        return choice;
      });
    const nodes = await this.nodes();
    this.isTree = nodes.some(({ items }) => items?.length);
    this.choices.set(make(nodes, null));
  }

  private async nodes(): Promise<HeaderFilterNode[]> {
    const { headerFilter, lookup } = this.column.options;
    if (headerFilter) {
      const { dataSource } = headerFilter;
      if (Array.isArray(dataSource)) return dataSource;
      // The promise itself is kept, so a second filter opened during loading shares the request.
      if (!loaded.has(dataSource)) {
        const nodes = dataSource.load();
        loaded.set(dataSource, nodes);
        // A failed load is forgotten, so the next opening asks again; this time the list is just
        // empty.
        nodes.catch(() => loaded.delete(dataSource));
      }
      return loaded.get(dataSource)!.catch(() => []);
    }
    // Lookup values keep the order of their source. Values from rows are made unique by their sign
    // and then sorted, with null compared as an empty text.
    const values = lookup
      ? lookup.dataSource.map((entry) => entry[lookup.valueExpr])
      : [...new Map((await this.rows()).map(this.column.read).map((value) => [sign(value), value])).values()];
    if (!lookup) values.sort((a, b) => (a === b ? 0 : (a ?? '') > (b ?? '') ? 1 : -1));
    return values.map((value) => ({ text: this.column.inWords(value) || '–', value: value ?? null }));
  }

  protected get visible(): Choice[] {
    const fits = holding(this.word);
    // Who opens a group that was found sees all that stands in it.
    const shown = (choices: Choice[], isFound = false): Choice[] =>
      choices.flatMap((choice) => {
        const isShown = isFound || fits(choice.text);
        // A search also looks into closed groups. If only "May" fits, a closed 2024 shows with May
        // below it. If only "2024" fits, it stands alone until it is opened, and then all its
        // months show.
        const inner = this.word || choice.open ? shown(choice.choices, isShown && choice.open) : [];
        return inner.length || isShown ? [choice, ...inner] : [];
      });
    return shown(this.choices() ?? []);
  }

  protected stateOf(choice: Choice): 'true' | 'false' | 'mixed' {
    if (!choice.choices.length) return choice.checked ? 'true' : 'false';
    const states = new Set(choice.choices.map((inner) => this.stateOf(inner)));
    // Equal states pass upwards, also when all are mixed; ticked beside unticked gives mixed.
    return states.size === 1 ? [...states][0] : 'mixed';
  }

  protected tick(choice: Choice, checked: boolean) {
    choice.checked = checked;
    // Ticks go downwards only; the parents above need no update, as stateOf works them out anew.
    choice.choices.forEach((inner) => this.tick(inner, checked));
  }

  protected search(event: Event) {
    this.word = (event.target as HTMLInputElement).value.trim();
  }

  protected clear() {
    // The keys are given as undefined and not left out, so spreading this over an earlier filter
    // overwrites its entries.
    this.filterChange.emit({ values: undefined, names: undefined, type: undefined });
  }

  protected apply() {
    // Stops at the topmost ticked choice: a year with all its months ticked gives just the year,
    // while one with only May ticked gives May.
    const ticked = (choices: Choice[]): Choice[] =>
      choices.flatMap((choice) => (this.stateOf(choice) === 'true' ? [choice] : ticked(choice.choices)));
    // Starts from the whole tree and not from visible, so ticks that a search or a closed group
    // hides count too.
    const chosen = ticked(this.choices() ?? []);
    // Without a tick the filter is cleared even if exclude is set, as there would be nothing to
    // exclude.
    if (!chosen.length) return this.clear();
    const [values, names] = [chosen.map(({ value }) => value), chosen.map(({ text }) => text)];
    this.filterChange.emit({ values, names, type: this.exclude ? 'exclude' : 'include' });
  }
}

/** A text that tells values apart, also those that are dates or ranges. */
const sign = (value: unknown) => JSON.stringify(value ?? null);
