import type { Filter } from '@common/filter';
import type { Permission } from '@common/permission';
import type { Tab } from '@kit/layers/tabs.component';
import type { ListCommand } from '@kit/list/list.component';
import type { Column, DataSource } from '@kit/types';
import type { Observable } from 'rxjs';
import type { RowsCommand } from './list-commands';

/** An order in which the user may sort a phone's list. */
export interface SortColumn {
  dataField: string;
  caption: Message;
  asc?: boolean;
}

/** One of the tabs above a list. */
export interface ListTab extends Tab {
  filter?: Filter;
}

/** An action of the user on a list. A page that sets `handled` takes over what the list would do by itself. */
export class ListActionEvent<T = any> {
  handled = false;

  constructor(
    /** The record concerned; null for a new one. */
    readonly params: T | null = null,
    /** Whether Ctrl was held: then the page opens in a new window. */
    readonly ctrlKey = false,
  ) {}
}

/** The description of a list page. */
export interface ObjectListConfig<T = any> {
  title: Message;
  /** What stands beside the title where that alone would be another list's. */
  subtitle?: Message;
  dataSource: DataSource<T> | T[];
  /** The columns of the desktop's grid; not needed where the list stands there too. */
  gridColumns?: Column<T>[];
  /** The fields in which the search box of a phone's list looks. */
  listSearchColumns?: string[];
  sortColumns?: SortColumn[];
  /** The name under which the device keeps the layout that the user gives the grid, or the sort of a list. */
  stateKey?: string;
  /** Deletes on the server the record with the id, or without an id all of `records`. */
  removeFunction?: (id: number | null, records: T | T[]) => Observable<unknown>;
  /** The name of a row's record, by which the user is asked before it is deleted. */
  nameOf?: (row: T) => string;
  /** What is asked before one record is deleted, where more goes with it than people expect. */
  deleteQuestion?: MessageKey;
  /** Why a row's record can't be deleted, as far as the page knows. */
  keptBecause?: (row: T) => MessageKey | null;
  /** The most rows that are deleted at once. */
  mostDeleted?: number;
  commands?: RowsCommand<T>[];
  /** What an empty list says, where it tells more than that there is nothing. */
  emptyText?: MessageKey;
  tabs?: ListTab[];
  /** The tab that is open; the list keeps it. */
  tab?: ListTab;
  /** Whether a call of the page is running. The list sets it for its commands, and a popup of the page may. */
  loading?: boolean;
  /** The right to add records; without one everybody may. */
  addPermission?: Permission | Permission[];
  viewPermission?: Permission | Permission[];
  deletePermission?: Permission | Permission[];
  /** The page on which a record is edited. */
  detailUrl?: string;
  /** The page that a tap on a phone's row opens, or Enter on the desktop, where that isn't the editor. */
  rowUrl?: string;
  /** The next four commands are shown unless they are switched off. */
  showAdd?: boolean;
  showEdit?: boolean;
  showDelete?: boolean;
  showMore?: boolean;
  showHeader?: boolean;
  allowMultiSelect?: boolean;
  listViewShowCommands?: boolean;
  extraListCommands?: ListCommand<T>[];
  /** Whether the server pages, sorts and filters. If not, the whole list comes at once, and the grid does it. */
  serverSide?: boolean;
  /** Whether a list stands in place of the grid on the desktop too. */
  alwaysShowList?: boolean;
  disableSort?: boolean;
  disableFilter?: boolean;
  /** The name field, in which each word of a search is looked for. */
  mainSearchField?: string;
}
