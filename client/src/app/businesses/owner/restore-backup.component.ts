/*
 * Lists the backups of the open business, removes single ones and builds the request that restores
 * one. The list is read once on construction, and the chosen backup is kept in a field that both
 * the deletion and the restore go through. The restore request is only built here; the frame
 * component that takes the password sends it. Reads and deletions share one loading flag.
 */
import { Component, inject } from '@angular/core';
import { Router } from '@angular/router';
import type { BusinessBackup } from '@common/calls/businesses';
import { BackupType } from '@common/enums';
import { fromWireDate } from '@common/wire-date';
import { BusinessService } from '@core/api/business.service';
import { LocalDatePipe, TranslatePipe } from '@core/localization/pipes';
import { PageUrl } from '@core/page-url';
import { runRequest } from '@core/run-request';
import { SessionService } from '@core/session.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { MessageBoxService } from '@kit/layers/message-box.service';
import { StateComponent } from '@kit/layers/state.component';
import { TabDirective, TabPanelComponent } from '@kit/layers/tab-panel.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { FirstLoadComponent } from '@shared/first-load.component';
import { OwnerActionComponent } from './owner-action.component';

/** Restores a backup. First it is chosen, then the password confirms it. */
@Component({
  selector: 'app-restore-backup',
  imports: [
    AppHeaderComponent,
    ButtonComponent,
    FirstLoadComponent,
    LocalDatePipe,
    OwnerActionComponent,
    StateComponent,
    TabDirective,
    TabPanelComponent,
    TranslatePipe,
  ],
  templateUrl: './restore-backup.component.html',
  styleUrl: './restore-backup.component.scss',
})
export class RestoreBackupComponent {
  protected readonly manual = BackupType.Manual;
  protected readonly tabs: { type: BackupType; title: MessageKey }[] = [
    { type: BackupType.Manual, title: 'Manual-Backups' },
    { type: BackupType.Daily, title: 'Daily-Backups' },
    { type: BackupType.BeforeRestore, title: 'Backups-Before-Restore' },
  ];
  /**
   * Stays null until the first answer, which tells "not read yet" from an empty list. backupsOf()
   * and deleteBackup() count on it being filled.
   */
  protected backupList: BusinessBackup[] | null = null;
  protected openTab = 0;
  protected selectedBackupHistory: BusinessBackup | null = null;
  protected restoreStep: 1 | 2 = 1;
  protected loading = false;
  private readonly setLoading = (on: boolean) => (this.loading = on);
  private readonly businessService = inject(BusinessService);
  private readonly messageBox = inject(MessageBoxService);
  private readonly router = inject(Router);
  /**
   * Read once, on construction. A business must be open by then, or the next line throws.
   */
  private readonly businessUser = inject(SessionService).getCurrentBusinessUser().value!;
  private readonly business = this.businessUser.business;
  protected readonly isDamaged = this.businessUser.damaged || this.businessUser.damagedInside;

  constructor() {
    this.load();
  }

  /**
   * Runs on construction and again from deleteBackup(). A later read replaces the list but leaves
   * the open tab as the user has it.
   */
  protected load(): void {
    const read = this.businessService.getBackupList(this.business);
    runRequest(read, this.setLoading, (backups) => {
      // Must be asked before the assignment below, which would make each read look like a later
      // one. On the first read the tab follows the type of the first backup: a daily one gives
      // index 1. An empty list gives -1, which becomes 0.
      const isFirst = !this.backupList;
      this.backupList = backups;
      if (!isFirst) return;
      // Whoever takes the first backup in sight loses the least by the latest.
      this.openTab = Math.max(
        0,
        this.tabs.findIndex(({ type }) => type === backups.at(0)?.type),
      );
    });
  }

  protected backupsOf(type: number): BusinessBackup[] {
    return this.backupList!.filter((backup) => backup.type === type);
  }

  protected madeAt({ dateTime }: BusinessBackup): Date | null {
    return fromWireDate(dateTime);
  }

  protected startDeleteBackupHistory(backup: BusinessBackup): void {
    this.selectedBackupHistory = backup;
    this.messageBox.show({
      title: 'Delete-Backup',
      text: 'Delete-Backup-Confirm',
      type: 2,
      // The callback holds on to the backup it was opened for, so it does not depend on what is
      // selected by the time of the answer.
      onYes: () => this.deleteBackup(backup),
    });
  }

  private deleteBackup(backup: BusinessBackup): void {
    this.selectedBackupHistory = null;
    // After a success the entry is dropped from the list at hand by identity, without another
    // read. The other callback reads the whole list anew.
    runRequest(
      this.businessService.deleteBackup(this.business, { backupKey: backup.key, type: BackupType.Manual }),
      this.setLoading,
      () => (this.backupList = this.backupList!.filter((one) => one !== backup)),
      () => this.load(),
    );
  }

  /**
   * An arrow function in a field, so that it keeps its "this" when handed on as the action of the
   * owner frame. The selection is read when it is called, so a backup must be chosen by then.
   */
  protected readonly restore = (password: string) => {
    const { key, type } = this.selectedBackupHistory!;
    return this.businessService.restore(this.business, { password, backupKey: key, type });
  };

  protected back(): void {
    void this.router.navigateByUrl(PageUrl.Home);
  }
}
