import { inject, ViewContainerRef } from '@angular/core';
import type { Permission } from '@common/permission';
import type { RowsCommand } from '@shared/object-list/list-commands';
import { ImportPopupComponent } from './import-popup.component';

/** The command "Excel-Import" of a list page; `imported` is called when rows may have become records. */
export function importCommand(
  permission: Permission,
  kind: ImportPopupComponent['kind'],
  imported: () => void,
): RowsCommand {
  const place = inject(ViewContainerRef);
  return {
    text: 'Excel-Import',
    icon: 'exportxlsx',
    permission,
    action: () => {
      const popup = place.createComponent(ImportPopupComponent);
      popup.setInput('kind', kind);
      popup.instance.imported.subscribe(imported);
      popup.instance.close.subscribe(() => popup.destroy());
    },
  };
}
