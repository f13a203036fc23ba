import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  ChangeDetectorRef,
  Component,
  Directive,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  NgZone,
  OnChanges,
  OnDestroy,
  Output,
  type SimpleChanges,
  TemplateRef,
  ViewChild,
  ViewEncapsulation,
} from '@angular/core';
import { foldToSeek } from '@common/fold';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { pressAfter } from '@kit/editors/early-keys';
import { tellEntered } from '@kit/editors/entered';
import { firstPasted } from '@kit/editors/first-pasted';
import { notifyError, notifyWarning, showWarning } from '@kit/layers/notify';
import { LocalDigitsPipe, TranslatePipe } from '@kit/localization/pipes';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import {
  NgLabelTemplateDirective,
  NgLoadingTextTemplateDirective,
  NgNotFoundTemplateDirective,
  NgOptionTemplateDirective,
  NgSelectComponent,
  NgTypeToSearchTemplateDirective,
} from '@ng-select/ng-select';
import { finalize, first, firstValueFrom, map, merge, Subject, Subscription, tap, timer } from 'rxjs';
import { Choices, type Search } from './choices';

export interface ChoiceEditor<T> extends Search<T> {
  id: string;
  display(row: T): string;
  /** The key that tells rows apart: a record loaded twice is two objects. */
  keyOf(row: T): unknown;
  /** Whether a found row may be taken for a typed text before somebody has picked it. */
  isMeant(row: T, text: string): boolean;
  searchEnabled: boolean;
  searchTimeout: number | null;
  itemTemplate: TemplateRef<unknown> | null;
  placeholder: string;
  /** What the list says when it is empty. */
  emptyText: Message;
  dropDownWidth: number;
  name: string;
  ariaLabel: string | null;
  /** Further attributes of the input. */
  inputAttributes: Record<string, string>;
}

/** Tells the library what is chosen. `ngModel` would do so a turn later, when an empty box has been shown. */
@Directive({ selector: 'ng-select[lgChosen]' })
export class ChosenDirective implements OnChanges {
  @Input() lgChosen: unknown;
  private readonly select = inject(NgSelectComponent);

  ngOnChanges() {
    this.select.writeValue(this.lgChosen);
  }
}

/**
 * The field and list under all selects: it finds rows for what is typed and hands on the chosen ones. The boxes around
 * it bring label, frame and buttons.
 */
@Component({
  selector: 'lg-choice',
  imports: [
    ChosenDirective,
    LocalDigitsPipe,
    NgLabelTemplateDirective,
    NgLoadingTextTemplateDirective,
    NgNotFoundTemplateDirective,
    NgOptionTemplateDirective,
    NgSelectComponent,
    NgTemplateOutlet,
    NgTypeToSearchTemplateDirective,
    TranslatePipe,
    WholeNumbersDirective,
  ],
  template: `
    <ng-select
      appendTo="body"
      ngClass="lg-choice-list"
      [items]="rows"
      [lgChosen]="chosen"
      [compareWith]="same"
      [trackByFn]="editor.keyOf"
      [clearSearchOnAdd]="true"
      [multiple]="multiple"
      [closeOnSelect]="!multiple"
      [clearable]="multiple"
      [clearOnBackspace]="multiple"
      [tabFocusOnClearButton]="false"
      [searchable]="editor.searchEnabled"
      [typeahead]="typed"
      [markFirst]="firstIsMeant"
      [openOnEnter]="false"
      [loading]="searching || choices.awaited"
      [placeholder]="editor.placeholder | translate"
      [notFoundText]="emptyText | translate"
      [labelForId]="editor.id"
      [ariaLabel]="editor.ariaLabel ?? ''"
      [ariaLabelDropdown]="editor.name | translate"
      [inputAttrs]="editor.inputAttributes"
      [keyDownFn]="onKey"
      (change)="onPick($event)"
      (open)="onOpen()"
      (close)="onClose()"
      (scrollToEnd)="more()"
    >
      <ng-template ng-label-tmp let-row="item" let-clear="clear">
        <span
          class="lg-choice-label lg-cut"
          [id]="multiple ? null : editor.id + '-value'"
          [lgWholeNumbers]="editor.display(row) | localDigits"
        ></span>
        @if (multiple) {
          <button
            type="button"
            class="ng-value-icon"
            tabindex="-1"
            [attr.aria-label]="('Delete' | translate) + ' ' + editor.display(row)"
            (click)="clear(row)"
          >
            ×
          </button>
        }
      </ng-template>
      <ng-template ng-option-tmp let-row="item">
        @if (editor.itemTemplate) {
          <ng-container [ngTemplateOutlet]="editor.itemTemplate" [ngTemplateOutletContext]="{ $implicit: row }" />
        } @else {
          <span class="lg-cut" [lgWholeNumbers]="editor.display(row) | localDigits"></span>
        }
      </ng-template>
      <ng-template ng-notfound-tmp
        ><div class="ng-option none">{{ emptyText | translate }}</div></ng-template
      >
      <ng-template ng-typetosearch-tmp
        ><div class="ng-option none">
          {{ (emptyText === 'Nothing-Found' ? 'Nothing-To-Display' : emptyText) | translate }}
        </div></ng-template
      >
      <ng-template ng-loadingtext-tmp
        ><div class="ng-option none">{{ 'Loading' | translate }}</div></ng-template
      >
    </ng-select>
  `,
  styleUrl: './choice.component.scss',
  encapsulation: ViewEncapsulation.None, // The styles must reach the list, which hangs below the body.
  host: { '(paste)': 'onPaste($event)', '(keydown.delete)': 'empty()', '(keydown.backspace)': 'empty()' },
})
export class ChoiceComponent<T> implements OnChanges, OnDestroy {
  @Input({ required: true }) choices!: Choices<T>;
  /** The chosen row, or a list of them. */
  @Input() chosen: T | readonly T[] | null = null;
  @Input({ transform: booleanAttribute }) multiple = false;
  /** Whether Delete and Backspace empty the box: its button for that is out of the way of Tab. */
  @Input({ transform: booleanAttribute }) clearable = false;
  /** The editor to which the field belongs. */
  @Input({ required: true }) editor!: ChoiceEditor<T>;
  @Output() readonly picked = new EventEmitter<any>();

  @ViewChild(NgSelectComponent) private readonly select!: NgSelectComponent;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly zone = inject(NgZone);
  private readonly changes = inject(ChangeDetectorRef);

  protected rows: readonly T[] = [];
  protected searching = false;
  /** Whether the last search got no answer. */
  protected failed = false;
  protected readonly typed = new Subject<string>();
  private readonly typing: Subscription = this.typed.subscribe((text) => this.onTyped(text));
  /** The text by which the rows on offer were sought; null when they have to be sought anew. */
  private soughtText: string | null = null;
  private searches = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** Tells whether the rows have come that were sought; they haven't when the list closes before. */
  private readonly found = new Subject<boolean>();
  /** Whether Enter and Tab take the first of the rows that were found for the text. */
  protected firstIsMeant = false;
  /** Whether the last key, or press of the mouse, is one that takes a row of the open list. */
  private entered = false;
  /** The letters that were typed in a list without a search, and the time of the last. */
  private letters = { text: '', time: -Infinity };
  /** The row of the open list to which they have led, or an arrow. */
  private reached: NgSelectComponent['itemsList']['markedItem'] | null = null;
  /** Whether an arrow has opened the list: it leads to the chosen row, or the first. */
  private openedByArrow = false;
  /** What was said of a text that chose nothing. */
  private unmet: HTMLElement | undefined;
  /** The number of rows to which the open list has been scrolled on. */
  private scrolledTo = 0;

  /** The text that is sought, with Latin digits. */
  text = '';

  constructor() {
    this.zone.runOutsideAngular(() => this.host.addEventListener('keydown', this.hear, true));
  }

  ngOnChanges(changes: SimpleChanges) {
    if (!changes['choices']) return;
    const isOpen = !!this.select?.isOpen();
    // Rows that come anew take the place of those on offer once they have been found.
    if (!isOpen || this.choices.awaited) this.rows = this.choices.rows;
    this.soughtText = null;
    // Somebody has begun to type, or opened the list, before the rows came, or before they came anew.
    if (this.text || isOpen) queueMicrotask(() => this.find());
  }

  ngOnDestroy() {
    clearTimeout(this.timer);
    this.typing.unsubscribe();
    this.onClose();
  }

  /** What an empty list says: where no answer has come, nobody knows what there is. */
  protected get emptyText(): Message {
    return this.failed ? 'Load-Failed' : this.editor.emptyText;
  }

  get isOpen() {
    return this.select.isOpen();
  }

  focus() {
    this.select.focus();
  }

  open() {
    this.select.focus();
    this.select.open();
  }

  /** Closes the list for somebody who has a use for the typed text after all. */
  close() {
    this.select.close();
    this.unmet?.remove();
  }

  protected readonly same = (a: T, b: T) => this.editor.keyOf(a) === this.editor.keyOf(b);

  protected async more() {
    await this.choices.more();
    this.show(this.reached ?? this.select.itemsList.markedItem);
    this.scrolledTo = this.rows.length;
  }

  protected onOpen() {
    // Records may have come since the last time: a list has them already, a server is asked behind the rows it gave.
    if (this.soughtText === this.text) this.rows = this.choices.rows;
    if (this.soughtText !== this.text || !this.choices.isLocal) void this.find();
    else this.markMeant();
    queueMicrotask(() => {
      this.nameList(); // The list is drawn by then.
      this.placeList();
      this.followPointer();
    });
    this.zone.runOutsideAngular(() => {
      document.addEventListener('scroll', this.placeList, true);
      window.addEventListener('pointerdown', this.takeMeant, true); // ahead of a grid, which would end the editor
      for (const type of presses) window.addEventListener(type, this.pressSave, true);
    });
  }

  protected onClose() {
    document.removeEventListener('scroll', this.placeList, true);
    window.removeEventListener('pointerdown', this.takeMeant, true);
    for (const type of presses) window.removeEventListener(type, this.pressSave, true);
    this.found.next(false);
    this.reached = null;
    this.openedByArrow = false;
    this.scrolledTo = 0;
    if (this.entered && !this.multiple) tellEntered(this.host);
    this.entered = false;
  }

  /** Whether the rows on offer are those of an earlier text, or older than the ones that are on their way. */
  private get isBehind(): boolean {
    return this.soughtText !== this.text && !!(this.text || this.soughtText || this.reached || this.openedByArrow);
  }

  /**
   * Hears a key ahead of everybody else. One that leads on takes the row that is meant by the text, or it would stay
   * with the one before. A key that needs the rows waits for them.
   */
  private readonly hear = (event: KeyboardEvent): void => {
    const { key } = event;
    const leadsOn = !!(this.text || this.reached) && /^(Tab|F[248])$/.test(key);
    if (event.isComposing) return;
    if (!this.editor.searchEnabled && this.isSought(event)) return this.zone.run(() => this.goTo(event));
    if (!leadsOn && !(this.isOpen && /^(Enter|Arrow(Up|Down))$/.test(key))) return;
    if (this.isBehind) return this.zone.run(() => this.awaitRows(event));
    const meant = this.reached ?? this.select.itemsList.markedItem;
    // Enter takes the marked row itself, and an arrow goes on to another.
    if (!meant && this.fitsChosen && !key.startsWith('Arrow')) this.zone.run(() => this.select.filter(''));
    else if (!leadsOn) this.reached = null;
    else if (meant) this.zone.run(() => this.select.select(meant));
    else if (key === 'Tab') this.zone.run(() => this.tellUnmet());
    else {
      stop(event);
      this.zone.run(() => this.tellUnchosen());
    }
  };

  /** Whether the text names one of several values that is chosen already: it has done its work then. */
  private get fitsChosen(): boolean {
    if (!this.multiple || !this.text) return false;
    const { filteredItems } = this.select.itemsList;
    return filteredItems.some(({ selected, value }) => selected && this.editor.isMeant(value as T, this.text));
  }

  /**
   * Says that the typed text chooses nothing, and which rows the list leaves out: who reads from a paper takes the choice
   * for what he has typed. The box's button for a new record may still take the text over.
   */
  private tellUnmet(): void {
    const { emptyText } = this.editor;
    const told = translator().translate('Text-Fits-Nothing', this.text);
    const reason = emptyText === 'Nothing-Found' ? '' : translator().translate(emptyText);
    this.unmet = showWarning(madeText(`${told} ${reason}`.trim()));
  }

  /** Says why a command waits: something may be on offer for the text, but nothing in it is meant for sure. */
  private tellUnchosen(): void {
    notifyWarning(madeText(translator().translate('Text-Awaits-Choice', this.text)));
  }

  /**
   * Who types a name and presses elsewhere means it as much as with Tab. The row that was found for it is taken, not the
   * marked one: a mouse on its way out of the list marks rows. What is pressed before the rows have come waits for them,
   * and is given up when none come: the text stays, or the one chosen before would pass for what it means.
   */
  private readonly takeMeant = (event: PointerEvent): void => {
    const place = event.target as Element;
    // A press on the box's edge or arrow closes the list like one elsewhere. Its buttons may have a use for the text.
    const isInList = !!document.getElementById(this.select.dropdownId)?.contains(place);
    const isHere = (this.frame.contains(place) && !!place.closest('input, button')) || isInList;
    this.entered = isInList && !!place.closest('.ng-option');
    if (isHere || this.multiple || place.closest(saveButtons)) return;
    const { reached } = this;
    if (reached) return this.zone.run(() => this.select.select(reached));
    if (!this.text) return;
    const take = (came: boolean) => {
      const [first] = this.select.itemsList.filteredItems;
      if (came && this.firstIsMeant && first) this.zone.run(() => this.select.select(first));
      else if (came) this.tellUnmet();
      return came;
    };
    if (!this.isBehind || this.found.observed) return void take(true);
    event.stopImmediatePropagation();
    // The click comes after a key that does nothing by itself.
    this.zone.run(() => this.awaitRows(new KeyboardEvent('keydown', { key: 'Shift' }), take));
    place.dispatchEvent(new (event.constructor as typeof PointerEvent)(event.type, event));
  };

  /**
   * Lets a click on a command that saves do what its key does here: it waits for the rows and takes the one that is meant,
   * and a text that has found none holds it back. The focus stays, for the text would go with it. The button of another
   * form on the page has no key: its press has taken the row already, if there is one.
   */
  private readonly pressSave = (event: Event): void => {
    const place = event.target as Element;
    const button = place.closest(saveButtons);
    const isOther = !button && !this.multiple && !this.isBehind && place.closest('[type=submit]');
    if (!(this.text || this.reached) || !(button || isOther)) return;
    stop(event);
    if (!button) return;
    // There may be nothing to save yet but this name: a button that is off hears no click.
    if (event.type !== (button.matches(':disabled') ? 'pointerup' : 'click')) return;
    this.markMeant(); // The mouse may have marked another on its way.
    const key = new KeyboardEvent('keydown', { key: 'F8', bubbles: true, cancelable: true });
    this.host.querySelector('input')!.dispatchEvent(key);
  };

  /** Marks the row that Enter takes. Of several values it is one that isn't chosen yet, or Enter would take it out. */
  private markMeant() {
    const { itemsList } = this.select;
    const isNew = ({ selected, value }: (typeof itemsList.filteredItems)[number]) =>
      !selected && this.editor.isMeant(value as T, this.text);
    const meant = this.multiple ? itemsList.filteredItems.find(isNew) : itemsList.filteredItems[0];
    if (this.firstIsMeant && meant) itemsList.markItem(meant);
    else if (this.text) itemsList.unmarkItem();
    else if (this.openedByArrow && !itemsList.markedItem) itemsList.markItem(itemsList.filteredItems[0]);
  }

  /** Presses a key once the rows are there, if it works then. */
  private awaitRows(
    event: KeyboardEvent,
    works = (came: boolean) => {
      const isMet = event.key.startsWith('Arrow') || !!this.select.itemsList.markedItem || this.fitsChosen;
      if (came && !isMet && event.key.startsWith('F')) this.tellUnchosen();
      return came && isMet;
    },
  ): void {
    // A list may never come.
    const late = timer(10_000).pipe(
      tap(() => notifyError('Connection-Error')),
      map(() => false),
    );
    // Whoever clicks meanwhile means what lies beneath the list, which will be gone.
    const list = document.getElementById(this.select.dropdownId);
    list?.toggleAttribute('inert', true);
    const came = merge(this.found, late).pipe(
      first(),
      finalize(() => list?.toggleAttribute('inert', false)),
      map(works),
    );
    pressAfter(firstValueFrom(came), event);
    if (this.timer || !this.searching) void this.find();
  }

  /** Handles the keys that mean something else here than to the library, which goes on when this answers true. */
  protected readonly onKey = (event: KeyboardEvent): boolean => {
    this.entered = this.isOpen && event.key === 'Enter' && !!this.select.itemsList.markedItem;
    if (!this.isOpen) {
      this.openedByArrow = event.key === 'ArrowDown';
      return event.key !== 'Escape' && event.key !== 'Tab';
    }
    if (event.key !== 'Tab') event.stopPropagation(); // Neither the popup nor the grid around acts on the key too.
    if (this.multiple || !/^Arrow(Up|Down)$/.test(event.key)) return true;
    event.preventDefault();
    const { itemsList } = this.select;
    if (event.key === 'ArrowDown') itemsList.markNextItem();
    else itemsList.markPreviousItem();
    this.reach(itemsList.markedItem);
    return false;
  };

  /** Shows the row of the open list that a key has marked. Tab, a command and a click elsewhere take it as Enter does. */
  private reach(item: typeof this.reached) {
    this.reached = item;
    this.select.detectChanges();
    if (item) document.getElementById(item.htmlId!)?.scrollIntoView({ block: 'nearest' });
  }

  /** Pasted digits are sought as they are stored, in Latin; of several cells the first. */
  protected onPaste(event: ClipboardEvent) {
    event.preventDefault();
    const input = event.target as HTMLInputElement;
    const pasted = firstPasted(event.clipboardData?.getData('text') ?? '');
    input.setRangeText(pasted, input.selectionStart ?? 0, input.selectionEnd ?? 0, 'end');
    input.value = translator().convertDigits(input.value, true);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  }

  protected empty() {
    if (this.text || !this.clearable) return;
    this.close();
    this.onPick(null);
  }

  protected onPick(rows: any) {
    this.picked.emit(rows ?? null);
    queueMicrotask(this.placeList); // Further tags may have made the box higher.
  }

  private onTyped(text: string | null) {
    this.reached = null;
    this.scrolledTo = 0;
    this.text = translator().convertDigits(text ?? '', true);
    clearTimeout(this.timer);
    this.timer = undefined;
    // Who types the same again finds its rows there, and another of them may be meant by now.
    if (this.text && this.text === this.soughtText) this.markMeant();
    if (text === null && !(this.multiple && this.isOpen)) return; // All rows are sought with the next opening.
    const delay = this.editor.searchTimeout ?? (this.choices.isLocal ? 0 : 500);
    if (delay) this.timer = setTimeout(() => this.find(), delay);
    else void this.find();
  }

  /** Whether a key is one of the letters that seek a row. A space is while the others are being typed. */
  private isSought(event: KeyboardEvent): boolean {
    const { key, ctrlKey, altKey, metaKey } = event;
    return key.length === 1 && !ctrlKey && !altKey && !metaKey && (key !== ' ' || this.goesOn(event));
  }

  private goesOn({ timeStamp }: KeyboardEvent): boolean {
    return timeStamp - this.letters.time < 1000;
  }

  /**
   * Goes to the row of which a text begins with the typed letters, or has a word that does, in a list without a search.
   * It does so at once, for an Enter may follow. The library would wait, and knows only texts that are items themselves.
   */
  private goTo(event: KeyboardEvent) {
    stop(event); // A space would scroll the page.
    const text = (this.goesOn(event) ? this.letters.text : '') + foldToSeek(event.key);
    this.letters = { text, time: event.timeStamp };
    const { itemsList } = this.select;
    const find = (fits: (found: string) => boolean) =>
      itemsList.filteredItems.find(({ value }) =>
        this.editor.searchTexts(value as T).some((found) => fits(` ${foldToSeek(found)}`)),
      );
    const item = find((found) => found.startsWith(` ${text}`)) ?? find((found) => found.includes(` ${text}`));
    if (!item) return;
    if (this.isOpen) {
      itemsList.markItem(item);
      this.reach(item);
    } else if (!this.multiple) {
      this.select.select(item);
    }
  }

  private async find() {
    clearTimeout(this.timer);
    this.timer = undefined;
    const search = ++this.searches;
    const { text, choices } = this;
    this.searching = !choices.isLocal;
    // The user has been told of a server's refusal; the old rows stay, and none of them is meant.
    const came = await choices.search(text, this.editor, this.scrolledTo).then(
      () => true,
      () => false,
    );
    if (search !== this.searches) return;
    this.searching = false;
    this.failed = !came;
    this.soughtText = came && !choices.awaited ? text : null;
    const [nearest] = choices.rows;
    this.firstIsMeant = came && !!text && nearest !== undefined && this.editor.isMeant(nearest, text);
    const { reached } = this;
    this.show(reached);
    if (!reached) this.markMeant();
    this.select.detectChanges();
    if (!choices.awaited) this.found.next(came);
  }

  /** Shows the rows by now. The marked one stays marked; none is when it has gone, for no other is meant. */
  private show(marked: typeof this.reached) {
    this.rows = this.choices.rows;
    this.changes.detectChanges();
    if (!marked) return;
    const { itemsList } = this.select;
    itemsList.markItem(itemsList.filteredItems.find(({ value }) => this.same(value as T, marked.value as T))!);
    if (this.reached) this.reached = itemsList.markedItem;
    this.select.detectChanges();
  }

  private get frame(): Element {
    return this.host.closest('lg-box') ?? this.host;
  }

  /** Points screen readers to the list, for the library points them to the frame around it. */
  private nameList() {
    const list = document.getElementById(this.select.dropdownId)?.querySelector('[role=listbox]');
    if (!list) return;
    list.id = `${this.editor.id}-list`;
    this.host.querySelector('input')?.setAttribute('aria-controls', list.id);
  }

  /**
   * Marks the row to which the pointer has moved. The library marks also the one on which it rests when the rows are
   * drawn or scrolled, and Enter would take that.
   */
  private followPointer() {
    const list = document.getElementById(this.select.dropdownId);
    list?.addEventListener('mouseover', (event) => event.stopPropagation(), true);
    list?.addEventListener('mousemove', ({ target }) => {
      const row = (target as Element).closest('.ng-option');
      const { itemsList } = this.select;
      const item = row && itemsList.filteredItems.find(({ htmlId }) => htmlId === row.id);
      if (!item || item === itemsList.markedItem) return;
      itemsList.markItem(item);
      this.select.detectChanges();
    });
  }

  /**
   * Places the list below the whole box. The library would place it by the field inside the box, and as wide as that.
   */
  private readonly placeList = () => {
    const list = document.getElementById(this.select.dropdownId);
    if (!list) return;
    const box = this.frame.getBoundingClientRect();
    const { innerWidth, innerHeight } = window;
    const width = Math.min(Math.max(box.width, this.editor.dropDownWidth), innerWidth - 16);
    const rtl = getComputedStyle(this.host).direction === 'rtl';
    const left = Math.max(8, Math.min(rtl ? box.right - width : box.left, innerWidth - width - 8));
    const above = innerHeight - box.bottom < 260 && box.top > innerHeight - box.bottom;
    const room = (above ? box.top : innerHeight - box.bottom) - 12;
    const place = above ? `auto auto ${innerHeight - box.top + 4}px` : `${box.bottom + 4}px auto auto`;
    list.style.setProperty('--lg-list-inset', `${place} ${left}px`);
    list.style.setProperty('--lg-list-width', `${width}px`);
    list.style.setProperty('--lg-room', `${room}px`);
  };
}

/** The buttons whose key is F8: those that name it, and a window's own. */
const saveButtons = '[aria-keyshortcuts=F8], [role=dialog] [type=submit]';
/** The events of a click, up to the one that presses a button. */
const presses = ['pointerdown', 'mousedown', 'pointerup', 'click'] as const;

function stop(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
