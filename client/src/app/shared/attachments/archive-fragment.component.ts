/*
 * Puts the same file panel into one of two frames: a full page with a header on mobile, a popover
 * at the button elsewhere. The inputs go on to the panel unchanged. The header's buttons stand
 * outside the panel, so they reach it through the view query and call its methods directly.
 */
import { Component, EventEmitter, inject, Input, Output, ViewChild } from '@angular/core';
import { Permission } from '@common/permission';
import type { ArchiveData } from '@core/models/archive-file';
import type { BusinessUser } from '@core/models/business-user';
import type { FinancialYear } from '@core/models/financial-year';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { FileInputComponent } from '@kit/editors/file-input.component';
import { PopoverComponent } from '@kit/layers/popover.component';
import { FullPagePanelComponent } from '../popup/full-page-panel.component';
import { PopupHeaderComponent } from '../popup/popup-header.component';
import { ArchivePanelFragmentComponent } from './archive-panel-fragment.component';

/** Shows the files of a record: below the header's button, or on phones as a page of their own. */
@Component({
  selector: 'app-archive-fragment',
  imports: [
    ArchivePanelFragmentComponent,
    ButtonComponent,
    FileInputComponent,
    FullPagePanelComponent,
    PopoverComponent,
    PopupHeaderComponent,
  ],
  template: `
    @if (mobile) {
      <app-full-page-panel (close)="close.emit()">
        <app-popup-header title="Archive" (backClick)="close.emit()">
          @if (phoneShell && allowUpload) {
            <lg-button icon="camera" hint="Camera" (click)="panel.captureImage()" />
            <lg-file-input
              icon="picture"
              look="text"
              accept="*"
              (picked)="panel.uploadFile($event[0], '').subscribe()"
            />
          }
        </app-popup-header>
        <app-archive-panel-fragment
          [objectType]="objectType"
          [objectId]="objectId"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [archiveData]="archiveData"
        />
      </app-full-page-panel>
    } @else {
      <lg-popover [target]="'#' + targetId" [width]="350" (close)="close.emit()">
        <app-archive-panel-fragment
          [objectType]="objectType"
          [objectId]="objectId"
          [businessUser]="businessUser"
          [financialYear]="financialYear"
          [archiveData]="archiveData"
        />
      </lg-popover>
    }
  `,
})
export class ArchiveFragmentComponent {
  @Input() objectType = '';
  @Input() objectId = 0;
  /** The id of the button at which the popover points. */
  @Input() targetId = '';
  /**
   * Needed twice: for the upload permission here and for the panel's requests.
   */
  @Input({ required: true }) businessUser!: BusinessUser;
  @Input({ required: true }) financialYear!: FinancialYear;
  /**
   * Handed on as the same object, not as a copy: the panel adds and removes entries in it, and the
   * opener sees them.
   */
  @Input({ required: true }) archiveData!: ArchiveData;
  /**
   * Nothing is hidden here when this fires; the opener has to take the fragment away.
   */
  @Output() readonly close = new EventEmitter<void>();

  /**
   * Whichever branch is rendered holds exactly one panel, so the query finds the right one. It is
   * set only once the view has been built: use it from event handlers, not from the constructor.
   */
  @ViewChild(ArchivePanelFragmentComponent) protected readonly panel!: ArchivePanelFragmentComponent;
  private readonly uiHelperService = inject(UiHelperService);
  /**
   * Read once at creation, so the frame can't change while it is open and the panel inside is not
   * rebuilt.
   */
  protected readonly mobile = this.uiHelperService.isMobileVersion();
  /**
   * The camera and file buttons in the page header need both this and the upload permission.
   */
  protected readonly phoneShell = this.uiHelperService.isPhoneShell();

  /**
   * A getter, because `businessUser` is an input and still unset while the fields are initialised.
   */
  protected get allowUpload(): boolean {
    return this.businessUser.hasPermission(Permission.Archive_Upload);
  }
}
