import type { Filter } from '@common/filter';
import type { Permission } from '@common/permission';
import type { Tab } from '@kit/layers/tabs.component';
import type { ListCommand } from '@kit/list/list.component';
import type { Column, DataSource } from '@kit/types';
import type { Observable } from 'rxjs';
import type { RowsCommand } from './list-commands';

/** What the user may sort a phone's list by. */
export interface SortColumn {
  dataField: string;
  caption: Message;
  asc?: boolean;
}

/** One of the tabs above a list. */
export interface ListTab extends Tab {
  filter?: Filter;
}

/** Lets a page take over what the list would do by itself: it sets `handled`. */
export class ListActionEvent<T = any> {
  handled = false;

  constructor(
    /** The record concerned; none for a new one. */
    readonly params: T | null = null,
    /** Ctrl was held: the page opens in a new window. */
    readonly ctrlKey = false,
  ) {}
}

/** The description of a list page. */
export interface ObjectListConfig<T = any> {
  title: Message;
  dataSource: DataSource<T> | T[];
  /** The columns of the desktop's grid; not needed where the list stands there too. */
  gridColumns?: Column<T>[];
  /** Fields that the search box of a phone's list looks into. */
  listSearchColumns?: string[];
  sortColumns?: SortColumn[];
  /** The layout that the user gives the grid, or the sort of a list, is kept on the device under this name. */
  stateKey?: string;
  /** Deletes on the server: the id of one record, or without an id all of `records`. */
  removeFunction?: (id: number | null, records: T | T[]) => Observable<unknown>;
  /** No more rows than this are deleted at once. */
  mostDeleted?: number;
  commands?: RowsCommand<T>[];
  tabs?: ListTab[];
  /** The tab that is open; the list keeps it. */
  tab?: ListTab;
  /** A call of the page is running. The list sets it for its commands, and a popup of the page may. */
  loading?: boolean;
  /** The right to add records; without one everybody may. */
  addPermission?: Permission | Permission[];
  viewPermission?: Permission | Permission[];
  deletePermission?: Permission | Permission[];
  /** The page on which a record is edited. */
  detailUrl?: string;
  /** These four commands are shown unless they are switched off. */
  showAdd?: boolean;
  showEdit?: boolean;
  showDelete?: boolean;
  showMore?: boolean;
  showHeader?: boolean;
  allowMultiSelect?: boolean;
  listViewShowCommands?: boolean;
  extraListCommands?: ListCommand<T>[];
  /** False: the whole list comes at once, and the grid pages, sorts and filters it. */
  serverSide?: boolean;
  /** A list stands in place of the grid on the desktop too. */
  alwaysShowList?: boolean;
  disableSort?: boolean;
  disableFilter?: boolean;
  /** The name field, in which each word of a search is looked for. */
  mainSearchField?: string;
}
