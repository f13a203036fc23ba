import { NgTemplateOutlet } from '@angular/common';
import {
  booleanAttribute,
  Component,
  DestroyRef,
  ElementRef,
  EventEmitter,
  inject,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { EntryType } from '@common/enums';
import type { Filter } from '@common/filter';
import { fold } from '@common/fold';
import { groupBy } from '@common/group-by';
import { madeText } from '@common/localization/message';
import { translator } from '@common/localization/translator';
import { holding, nearness } from '@common/nearness';
import { AccountService } from '@core/api/account.service';
import { LocalDigitsPipe } from '@core/localization/pipes';
import type { Account } from '@core/models/account';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { UiHelperService } from '@core/ui-helper.service';
import { pressAfter } from '@kit/editors/early-keys';
import { tellEntered } from '@kit/editors/entered';
import { Layers } from '@kit/layers/layers';
import { notifyWarning } from '@kit/layers/notify';
import { DropDownBoxComponent } from '@kit/select/drop-down-box.component';
import { TreeComponent } from '@kit/tree/tree.component';
import type { CellInfo, DataSource, ValidationRule } from '@kit/types';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FullPagePanelComponent } from '@shared/popup/full-page-panel.component';
import { requiredSelect } from '@shared/select/required-select';
import { firstValueFrom, Subject } from 'rxjs';

/**
 * An account in one select's tree. The accounts are shared by all selects, so what one tree has opened stands beside
 * them.
 */
interface AccountNode {
  id: number;
  parentId: number;
  expanded: boolean;
  account: Account;
  /** The name as it is compared: folded, and without spaces, which stand for half-spaces too. */
  name: string;
}

/** A select for an account of the chart, which narrows as its name is typed. */
@Component({
  selector: 'app-account-select',
  imports: [
    AppHeaderComponent,
    DropDownBoxComponent,
    FullPagePanelComponent,
    LocalDigitsPipe,
    NgTemplateOutlet,
    TreeComponent,
  ],
  templateUrl: './account-select.component.html',
  styles: `
    :host {
      display: block;
    }
    .page {
      flex: 1;
      padding: var(--lg-gap) var(--lg-pad);
    }
    .child-1 {
      font-weight: 600;
    }
    .child-2 {
      font-weight: 500;
    }
    .branch {
      color: var(--lg-ink-2);
    }
  `,
})
export class AccountSelectComponent implements OnChanges, OnInit {
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  @Input() label: Message = '';
  /** The filter for the accounts, which is read once, when the select starts. */
  @Input() filter: Filter | null = null;
  /** Whether the list opens narrowed to the text in the box. */
  @Input({ transform: booleanAttribute }) applyInitialFilter = false;
  /** Whether groups and other accounts that take no entries can be chosen too. */
  @Input({ transform: booleanAttribute }) allowSelectAllAccounts = false;
  @Input({ transform: booleanAttribute }) required = false;
  @Input({ transform: booleanAttribute }) showClearButton = false;
  @Input({ transform: booleanAttribute }) readOnly = false;
  @Input({ transform: booleanAttribute }) disabled = false;
  /** The cell that the picker edits: its value shows, and what is picked is written into it. */
  @Input() gridCellInfo: CellInfo | null = null;
  @Input() value: Account | null = null;
  @Output() readonly valueChange = new EventEmitter<Account | null>();

  @ViewChild(DropDownBoxComponent) private readonly box!: DropDownBoxComponent<Account>;
  @ViewChild(TreeComponent, { read: ElementRef }) private readonly tree?: ElementRef<HTMLElement>;
  @ViewChild(TreeComponent) private readonly nodesShown?: TreeComponent<AccountNode>;
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly min = Math.min;
  protected nodes: AccountNode[] = [];
  /** Whether the accounts could not be loaded: they are asked for again when the list is opened. */
  protected isMissing = false;
  /** Tells whether the accounts have come, while they are awaited. */
  private coming: Subject<boolean> | null = new Subject();
  private source?: DataSource<Account>;
  protected rules: ValidationRule[] = [];
  protected opened = false;
  protected searchValue = '';
  /** Whether it is the page that gives the focus, and not the user who comes: then the list stays closed. */
  private isGiven = false;
  /** The node on which the keyboard stood when it has just left the tree: who leads on from there means it. */
  private reached: AccountNode | null = null;
  private readonly input = () => this.host.querySelector('input')!;
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly api = inject(AccountService);
  private readonly builder = inject(SelectDataSourceBuilder);
  private readonly destroyed = inject(DestroyRef);
  private readonly layers = inject(Layers);

  protected readonly display = (account: Account | null) => translator().convertDigits(account?.name ?? '');

  ngOnChanges({ disabled }: SimpleChanges): void {
    this.rules = requiredSelect(this.required, 'Account');
    // A page that has loaded what was chosen gives the focus back.
    if (disabled?.previousValue) this.stayClosed();
  }

  ngOnInit(): void {
    // A form begins with its first field, whose list would cover the others.
    if (!this.gridCellInfo) this.stayClosed();
    this.builder
      .createCacheDataSource<Account>({
        cacheKey: SelectDataSourceBuilder.AccountsDataSource,
        pageSize: 1000,
        loadFunction: async () => {
          const data: Account[] = await this.api.list(this.businessUser.business, this.financialYear).toPromise();
          return { data, totalCount: data.length };
        },
      })
      .pipe(takeUntilDestroyed(this.destroyed))
      .subscribe((source) => {
        source.filter(this.filter?.length ? this.filter : null);
        this.source = source;
        this.load();
      });
  }

  private load(): void {
    const coming = (this.coming ??= new Subject());
    const came = (accounts: Account[] | null) => {
      if (accounts) this.nodes = toNodes(accounts);
      this.isMissing = !accounts;
      this.coming = null;
      coming.next(!!accounts);
    };
    this.source!.load().then(came, () => came(null));
  }

  /** The accounts that are still to come, if a typed text waits for them. */
  private get awaited(): Promise<boolean> | null {
    return this.coming && this.isSeeking ? firstValueFrom(this.coming) : null;
  }

  focus(): void {
    this.box.focus();
  }

  canBeSelected(account: Account | null): boolean {
    return this.allowSelectAllAccounts || !account || (account.entryType !== EntryType.None && account.parentId !== 0);
  }

  protected get chosen(): Account | null {
    return this.gridCellInfo ? this.gridCellInfo.value : this.value;
  }

  /** The node that is marked in the tree: the nearest to the typed text, or else the chosen one. */
  protected get markedNode(): AccountNode | null {
    return (!this.mobile && this.nearest) || (this.nodes.find(({ id }) => id === this.chosen?.id) ?? null);
  }

  protected take(account: Account | null): void {
    this.value = account;
    this.searchValue = '';
    this.gridCellInfo?.setValue(account);
    this.valueChange.emit(account);
  }

  protected openedChange(opened: boolean): void {
    this.opened = opened;
    if (opened && this.isMissing) this.load();
    if (opened && this.applyInitialFilter) this.searchValue = this.box.text;
    if (opened || this.mobile) return;
    this.stayClosed();
    if (this.isInList(document.activeElement)) this.leaveTree();
  }

  protected focusIn({ target }: FocusEvent): void {
    this.reached = null;
    const isGiven = this.isGiven || this.layers.givesBack;
    if (!this.mobile && !isGiven && target === this.input()) this.box.open();
  }

  protected focusOut({ relatedTarget }: FocusEvent): void {
    if (this.isInList(relatedTarget) || this.host.contains(relatedTarget as Node)) return;
    // Who types a name and presses elsewhere means it as much as with Tab.
    const leave = () => {
      const { found } = this;
      if (found) this.box.pick(found.account);
      this.reached = null;
      this.settle();
    };
    if (this.awaited) void this.awaited.then(leave);
    else leave();
  }

  protected typed(text: string): void {
    this.reached = null;
    this.box.open();
    this.searchValue = text;
  }

  protected keyDown(event: KeyboardEvent): void {
    if (event.key === 'Escape') this.box.revert();
    if (event.key === 'ArrowDown' && this.opened && !event.defaultPrevented) {
      event.preventDefault();
      this.nodesShown?.enter(({ account }) => this.canBeSelected(account));
    }
    if (!/^(Enter|Tab|F\d+)$/.test(event.key)) return;
    if (this.awaited) return pressAfter(this.awaited, event);
    const { found, opened } = this;
    if (found && opened) {
      this.box.pick(found.account);
      if (event.key === 'Enter') event.preventDefault(); // The form around is not sent by it.
    }
    // The list stays open after a text without an account, so that a slip can be mended where it stands. From a group's
    // name Enter leads on to the accounts below it.
    else if (event.key === 'Enter' && opened && this.isSeeking) {
      event.preventDefault();
      return this.nodesShown?.enter();
    }
    if (event.key === 'Enter' && opened) tellEntered(this.host);
    this.settle();
  }

  /** Passes keys on from the tree. It has kept those by which it is walked; typing goes on in the box. */
  protected treeKeyDown(event: KeyboardEvent): void {
    const { defaultPrevented, key, shiftKey } = event;
    if (defaultPrevented || key === 'Shift') return;
    this.leaveTree();
    // Who stands on a group doesn't mean the account that the typed text would find elsewhere.
    if (/^(Tab|F\d+)$/.test(key) && !this.reached) this.box.revert();
    // A grid leads on by the keys of its cells, where the box stands and the tree doesn't.
    if (key === 'Tab') {
      const again = new KeyboardEvent('keydown', { key, shiftKey, bubbles: true, cancelable: true });
      if (!this.input().dispatchEvent(again)) event.preventDefault();
    } else if (!/^F\d+$/.test(key)) this.reached = null;
    else if (this.reached) this.box.pick(this.reached.account);
  }

  private leaveTree(): void {
    const node = this.nodesShown?.focused;
    this.input().focus();
    this.reached = node && node.id !== this.chosen?.id && this.canBeSelected(node.account) ? node : null;
  }

  protected nodeClick({ account }: AccountNode, event: Event): void {
    const folds = (event.target as Element).closest('.arrow:not(.leaf)');
    if (folds || !this.canBeSelected(account)) return;
    this.box.pick(account);
    if ((event as KeyboardEvent).key === 'Enter') tellEntered(this.host);
  }

  /** Lets the page give the focus once it has been drawn, without opening the list. */
  private stayClosed(): void {
    this.isGiven = true;
    setTimeout(() => (this.isGiven = false));
  }

  /** Ends the typing. A name means the first account that bears it and can be picked; any other text, none. */
  private settle(): void {
    if (this.mobile) return;
    const name = this.box.text.trim();
    if (name === translator().convertDigits(this.chosen?.name.trim() ?? '', true)) return this.box.close();
    const named = this.nodes.find(({ account }) => account.name === name && this.canBeSelected(account));
    if (name && !named) notifyWarning(madeText(translator().translate('Text-Awaits-Choice', name)));
    this.box.pick(named?.account ?? null);
  }

  /** Whether the box holds something else than the name of what is chosen. */
  private get isSeeking(): boolean {
    const text = this.box?.text.trim();
    return !!text && text !== translator().convertDigits(this.chosen?.name.trim() ?? '', true);
  }

  /**
   * The account that Enter and Tab take: the one that was reached in the tree, or else the nearest, unless the text is the
   * name of a group, which means none below it.
   */
  private get found(): AccountNode | null {
    if (this.reached) return this.reached;
    const { nearest, word } = this;
    return nearest?.name === word || !this.nodes.some(({ name }) => name === word) ? nearest : null;
  }

  /** The account of that very name, one in the group of that name, or else the nearest of those whose name has the words. */
  private get nearest(): AccountNode | null {
    if (!this.isSeeking) return null;
    const { word } = this;
    const { text } = this.box;
    const fits = holding(text);
    const found = this.nodes.filter(({ account }) => fits(account.name) && this.canBeSelected(account));
    const named = new Set(this.nodes.filter(({ name }) => name === word).map(({ id }) => id));
    const distance = (node: AccountNode) => {
      if (named.has(node.id)) return -2;
      return named.has(node.parentId) ? -1 : nearness(node, { text, codes: [], name: 'account.name' });
    };
    return found.sort((a, b) => distance(a) - distance(b)).at(0) ?? null;
  }

  private get word(): string {
    return plainName(this.box.text);
  }

  private isInList(place: EventTarget | null): boolean {
    return !!this.tree?.nativeElement.closest('.lg-layer')?.contains(place as Node);
  }
}

const plainName = (name: string) => fold(name).replace(/\s/g, '');

/** The nodes in the order of the tree. An account whose parent a filter has taken away stands at the top. */
function toNodes(accounts: Account[]): AccountNode[] {
  const ids = new Set(accounts.map(({ id }) => id));
  const nodes = accounts.map((account) => {
    const parentId = ids.has(account.parentId) ? account.parentId : 0;
    return { id: account.id, parentId, expanded: parentId === 0, account, name: plainName(account.name) };
  });
  const below = groupBy(nodes, ({ parentId }) => parentId);
  const branch = (id: number): AccountNode[] => (below.get(id) ?? []).flatMap((node) => [node, ...branch(node.id)]);
  return branch(0);
}
