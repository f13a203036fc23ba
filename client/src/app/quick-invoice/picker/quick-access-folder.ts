import type { SavedFolder } from '@common/product-folders';
import { Product } from '@core/models/product';
import { newRandomId } from '@core/random-id';
import type { Observable } from 'rxjs';

/** A folder in the form in which a host hands it in. */
export interface FolderData {
  name?: string;
  folders?: FolderData[];
  items?: (number | { id: number; product?: Product | null })[];
  /** Brings the folder's products when it is first shown. */
  remoteItems?: Observable<Product[]>;
}

export class QuickAccessItem {
  readonly key = newRandomId();
  readonly id: number;
  /** The product; null until it has been fetched. */
  product: Product | null = null;

  constructor(data: NonNullable<FolderData['items']>[number]) {
    this.id = typeof data === 'number' ? data : data.id;
    if (typeof data !== 'number' && data.product) this.product = new Product(data.product);
  }

  get name(): string {
    return this.product?.name ?? '...';
  }
}

/** A folder of products. It holds each at most once; any number of folders may hold the same. */
export class QuickAccessFolder {
  readonly key = newRandomId();
  name: string;
  folders: QuickAccessFolder[];
  items: QuickAccessItem[];
  remoteItems: Observable<Product[]> | null;

  constructor(
    data: FolderData = {},
    readonly parent: QuickAccessFolder | null = null,
  ) {
    this.name = data.name ?? '';
    this.folders = (data.folders ?? []).map((folder) => new QuickAccessFolder(folder, this));
    this.items = (data.items ?? []).map((item) => new QuickAccessItem(item));
    this.remoteItems = data.remoteItems ?? null;
  }

  static parseObject({ folders, items }: FolderData): QuickAccessFolder {
    return new QuickAccessFolder({ name: 'Root', folders, items });
  }

  /** The folders from the root down to this one. */
  get path(): QuickAccessFolder[] {
    return [...(this.parent?.path ?? []), this];
  }

  addFolder(name: string): QuickAccessFolder {
    const folder = new QuickAccessFolder({ name }, this);
    this.folders.push(folder);
    return folder;
  }

  addProducts(products: Product[]): void {
    const held = new Set(this.items.map(({ id }) => id));
    for (const product of products) {
      if (!held.has(product.id)) this.items.push(Object.assign(new QuickAccessItem(product.id), { product }));
      held.add(product.id);
    }
  }

  /** Takes in a copy of a folder with all below it, or of a product. False for one that can't come here. */
  copy(source: Tile): boolean {
    if (source instanceof QuickAccessFolder) {
      if (this.path.includes(source)) return false;
      this.folders.push(new QuickAccessFolder(source.toSaveObject(), this));
    } else {
      if (this.items.some(({ id }) => id === source.id)) return false;
      this.items.push(new QuickAccessItem(source.id));
    }
    return true;
  }

  remove(tile: Tile): void {
    this.folders = this.folders.filter((folder) => folder !== tile);
    this.items = this.items.filter((item) => item !== tile);
  }

  toSaveObject(): SavedFolder {
    const folders = this.folders.map((folder) => folder.toSaveObject());
    return { name: this.name, folders, items: this.items.map(({ id }) => id) };
  }
}

export type Tile = QuickAccessFolder | QuickAccessItem;
