import type { SavedFolder } from '@common/product-folders';
import type { Product } from '@core/models/product';
import type { Observable } from 'rxjs';
import { type FolderData, QuickAccessFolder, type Tile } from './quick-access-folder';

/**
 * The products by their ids; true stands for one that is being asked for. One that never came stays so, and is not
 * asked for again.
 */
export type ProductCache = Map<number, Product | true>;

export interface TreeHost {
  productCache: ProductCache;
  fetch(ids: number[]): Observable<Product[]>;
  /** Is called with products that came; the cache holds them when it returns. */
  loaded(products: Product[]): void;
  save(tree: SavedFolder): void;
}

/** A tree of product folders while somebody browses or arranges it. Every change is handed to the host whole. */
export class FolderTree {
  root = new QuickAccessFolder();
  /** The folder that is shown. */
  folder = this.root;
  /** The present command. In the last three modes, tiles are chosen for it. */
  mode: 'browse' | 'rename' | 'delete' | 'copy' | 'cut' = 'browse';
  readonly selection = new Set<Tile>();
  clipboard: { cut: boolean; from: QuickAccessFolder; tiles: Tile[] } | null = null;

  /** The remote folders whose products are here, or on their way. */
  private readonly read = new Set<QuickAccessFolder>();

  constructor(private readonly host: TreeHost) {}

  get selecting(): boolean {
    return this.mode !== 'browse' && this.mode !== 'rename';
  }

  get isEmpty(): boolean {
    return !this.root.folders.length && !this.root.items.length;
  }

  isCut(tile: Tile): boolean {
    return !!this.clipboard?.cut && this.clipboard.tiles.includes(tile);
  }

  open(data: FolderData): void {
    this.root = QuickAccessFolder.parseObject(data);
    this.showFolder(this.root);
  }

  /** Shows a folder, though not while tiles are chosen: a selection lies within one folder. */
  showFolder(folder: QuickAccessFolder): void {
    if (this.selecting) return;
    this.folder = folder;
    if (folder.remoteItems) this.loadRemote(folder, folder.remoteItems);
    else this.loadProducts();
  }

  /** Asks again for the products shown, for their prices may have changed. The cache has been emptied. */
  renew(): void {
    this.read.clear();
    this.showFolder(this.folder);
  }

  // ------------------------------------------------------------------------------------ Arranging

  addFolder(name: string): void {
    this.folder.addFolder(name);
    this.save();
  }

  rename(folder: QuickAccessFolder, name: string): void {
    folder.name = name;
    this.save();
  }

  addProducts(products: Product[]): void {
    this.folder.addProducts(products);
    this.save();
  }

  toggle(tile: Tile): void {
    if (!this.selection.delete(tile)) this.selection.add(tile);
  }

  /** Goes back to browsing; the clipboard stays. */
  cancel(): void {
    this.mode = 'browse';
    this.selection.clear();
  }

  deleteSelected(): void {
    for (const tile of this.selection) this.folder.remove(tile);
    this.cancel();
    this.save();
  }

  /** Puts what was chosen for copying or cutting on the clipboard, in the folder's order. */
  selectComplete(): void {
    const from = this.folder;
    const tiles = [...from.folders, ...from.items].filter((tile) => this.selection.has(tile));
    this.clipboard = tiles.length ? { cut: this.mode === 'cut', from, tiles } : null;
    this.cancel();
  }

  /** Pastes the clipboard into the folder shown. Tiles that can't come there stay where they are. */
  paste(): void {
    const { clipboard, folder } = this;
    for (const tile of clipboard?.tiles ?? []) {
      if (folder.copy(tile) && clipboard!.cut) clipboard!.from.remove(tile);
    }
    this.clipboard = null;
    this.showFolder(folder);
    this.save();
  }

  private save(): void {
    this.host.save(this.root.toSaveObject());
  }

  // ------------------------------------------------------------------------------------ Products

  private loadRemote(folder: QuickAccessFolder, remoteItems: Observable<Product[]>): void {
    if (this.read.has(folder)) return;
    this.read.add(folder);
    remoteItems.subscribe({
      next: (products) => {
        this.host.loaded(products);
        folder.items = [];
        folder.addProducts(products);
      },
      error: () => this.read.delete(folder),
    });
  }

  private loadProducts(): void {
    const { productCache } = this.host;
    this.takeFromCache();
    const ids = this.folder.items.filter(({ id }) => !productCache.has(id)).map(({ id }) => id);
    if (!ids.length) return;
    for (const id of ids) productCache.set(id, true);
    this.host.fetch(ids).subscribe({
      next: (products) => {
        this.host.loaded(products);
        this.takeFromCache();
      },
      // The products are asked for again later: a connection that was lost for a moment must not blank these tiles for
      // the rest of the day.
      error: () => ids.forEach((id) => productCache.get(id) === true && productCache.delete(id)),
    });
  }

  private takeFromCache(): void {
    for (const item of this.folder.items) {
      const known = this.host.productCache.get(item.id);
      if (known && known !== true) item.product = known;
    }
  }
}
