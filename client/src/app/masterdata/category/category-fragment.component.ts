import {
  afterNextRender,
  booleanAttribute,
  Component,
  EventEmitter,
  inject,
  Injector,
  Input,
  type OnChanges,
  type OnInit,
  Output,
  type SimpleChanges,
  ViewChild,
} from '@angular/core';
import { CategoryType } from '@common/enums';
import { translator } from '@common/localization/translator';
import { Permission } from '@common/permission';
import { CategoryService } from '@core/api/category.service';
import type { HttpRequest } from '@core/http-request';
import { LocalDigitsPipe, TranslatePipe } from '@core/localization/pipes';
import { Category } from '@core/models/category';
import { marked } from '@core/random-id';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { TextBoxComponent } from '@kit/editors/text-box.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { PopupComponent } from '@kit/layers/popup.component';
import { TreeComponent } from '@kit/tree/tree.component';
import { ValidationGroupDirective } from '@kit/validation/validation-group';
import { WholeNumbersDirective } from '@kit/whole-numbers.directive';
import { TypedPopupDirective } from '@shared/unsaved-changes/typed-popup.directive';
import { type Observable, Subject, tap } from 'rxjs';

/** The number of categories from which a tree opens with its first one alone unfolded. */
const longTree = 50;

/** One tree of categories, in which a node is picked and, outside select mode, added to, renamed and deleted. */
@Component({
  selector: 'app-category-fragment',
  imports: [
    ButtonComponent,
    LocalDigitsPipe,
    PopupComponent,
    TextBoxComponent,
    TranslatePipe,
    TreeComponent,
    TypedPopupDirective,
    ValidationGroupDirective,
    WholeNumbersDirective,
  ],
  templateUrl: './category-fragment.component.html',
  styles: `
    :host,
    form {
      display: flex;
      flex-direction: column;
      gap: var(--lg-gap);
      min-height: 0;
    }
    .node,
    .commands {
      display: flex;
      align-items: center;
      justify-content: space-between;
    }
    .top {
      font-weight: 600;
    }
    .answers {
      display: grid;
      grid-template-columns: 1fr 1fr;
      gap: var(--lg-gap);
    }
  `,
})
export class CategoryFragmentComponent implements OnChanges, OnInit {
  @Input() type = CategoryType.Product;
  @Input({ transform: booleanAttribute }) selectMode = false;
  /** The categories. Additions and deletions change the list in place. */
  @Input() categories: Category[] = [];
  /** Whether the host gives the categories. */
  @Input({ transform: booleanAttribute }) loaded = false;
  @Input() height: number | string = 250;
  @Input() width = 'auto';
  @Input({ transform: booleanAttribute }) searchEnabled = false;
  @Input() focusedCategory: Category | null = null;
  /** Tells the chosen category, which is none after a deletion. */
  @Output() readonly categorySelected = new EventEmitter<Category | null>();
  @Output() readonly categoryAdded = new EventEmitter<Category>();
  /** Tells that the host should take the focused category as its choice. */
  @Output() readonly enterPressed = new EventEmitter<void>();

  @ViewChild(TreeComponent, { static: true }) private readonly tree!: TreeComponent<Category>;
  /** The category that the popup adds or renames. It is a copy: the tree may be read anew meanwhile. */
  protected named: Category | null = null;
  protected readonly typed = { toJSON: () => this.named?.name };
  protected loading = false;
  private readonly injector = inject(Injector);
  private readonly categoryService = inject(CategoryService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly session = inject(SessionService);
  /** The member; outsiders are none: they only pick from what the host gives. */
  private readonly businessUser = this.session.getCurrentBusinessUser().value;
  private readonly arrived = new Subject<Category[]>();
  private readonly busy = (on: boolean) => (this.loading = on);
  protected readonly maySave = !!this.businessUser?.hasPermission(Permission.Category_Save);
  protected readonly mayDelete = !!this.businessUser?.hasPermission(Permission.Category_Delete);
  protected readonly nameOf = ({ name }: Category) => translator().convertDigits(name);

  private get books() {
    return [this.businessUser!.business, this.session.getCurrentFinancialYear().value!] as const;
  }

  ngOnChanges({ categories }: SimpleChanges): void {
    if (categories) this.refresh();
  }

  ngOnInit(): void {
    if (!this.loaded) this.read(() => this.arrived.next(this.categories));
  }

  /** Reads the categories into the list, which the host may have given. */
  private read(done = () => {}): void {
    runRequest(this.categoryService.list(...this.books, this.type), this.busy, (found) => {
      // A node that is there already stays the same object: it may be open, focused or chosen.
      const known = new Map(this.categories.map((category) => [category.id, category]));
      const categories = found.map((category) => Object.assign(known.get(category.id) ?? category, category));
      this.categories.splice(0, this.categories.length, ...categories);
      this.focusedCategory = this.tree.focused = categories.find(({ id }) => id === this.focusedCategory?.id) ?? null;
      this.refresh();
      done();
    });
  }

  /** Sends a change. Where it fails, the tree shows what somebody else, or a try without an answer, has changed. */
  private change<T>(request: HttpRequest<T>, done: (answer: T) => void): void {
    runRequest(request.pipe(tap({ error: () => this.read() })), this.busy, done);
  }

  /** The list, when the tree has loaded it itself. */
  getCategories(): Observable<Category[]> {
    return this.arrived;
  }

  getTree(): TreeComponent<Category> {
    return this.tree;
  }

  focusedRowChanged(): void {
    this.focusedCategory = this.tree.focused ?? this.focusedCategory;
  }

  protected itemClick(category: Category, event: Event): void {
    if ((event.target as Element).closest('.arrow:not(.leaf)')) return;
    if ((event as KeyboardEvent).key === 'Enter') return this.choose(category);
    this.categorySelected.emit((this.focusedCategory = category));
  }

  protected choose(category: Category): void {
    this.categorySelected.emit((this.focusedCategory = category));
    this.enterPressed.emit();
  }

  protected addNode(): void {
    const parent = this.focusedCategory!;
    this.named = marked(new Category({ parentId: parent.id, parent }));
  }

  protected editNode(): void {
    const { id } = this.focusedCategory!;
    runRequest(this.categoryService.get(...this.books, this.type, id), this.busy, (category) => {
      this.named = category;
    });
  }

  protected save(): void {
    const { named } = this;
    if (this.loading || !named) return;
    this.change(this.categoryService.save(...this.books, this.type, named), (saved) => {
      this.named = null;
      const shown = this.show(saved);
      if (named.id) return;
      // Who makes a category means to take it.
      this.focusedCategory = this.tree.focused = shown;
      afterNextRender(() => this.tree.enter(), { injector: this.injector });
    });
  }

  protected removeNode(): void {
    const node = this.focusedCategory;
    if (this.loading || !node) return;
    const remove = () =>
      this.change(this.categoryService.delete(...this.books, this.type, node.id), () => {
        this.categories.splice(this.categories.indexOf(node), 1);
        this.focusedCategory = this.tree.focused = null;
        this.categorySelected.emit(null);
      });
    const [title, text] = ['Category-Delete-Title', 'Category-Are-You-Sure'] as const;
    this.messageBox.show({ title, text, names: [node.name], type: 2, onYes: remove });
  }

  /** Shows a saved category, and answers its node. A new one is there already when the first answer was lost and the tree was read anew. */
  private show(saved: Category): Category {
    const { categories } = this;
    const known = categories.find(({ id }) => id === saved.id);
    if (known) known.name = saved.name;
    else categories.push(saved);
    this.categoryService.assignParents(categories);
    // The paths are forgotten, for the name stands in those below it too.
    for (const category of categories) category.path = '';
    for (const category of categories) category.path = category.fullPath;
    this.tree.expandItem(saved.parentId);
    if (!known) this.categoryAdded.emit(saved);
    return known ?? saved;
  }

  private refresh(): void {
    const { categories, tree } = this;
    this.categoryService.assignParents(categories);
    tree.items = categories;
    if (categories.length < longTree) tree.expandAll();
    else tree.expandItem(categories[0].id);
    for (let above = this.focusedCategory?.parent; above; above = above.parent) tree.expandItem(above.id);
  }
}
