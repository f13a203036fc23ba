/*
 * Frames the SMS page: it provides one SmsStore for its tabs, starts the loading, and shows an
 * error, a loading sign or the tabs according to the store's state. The tabs are created only
 * after a successful load, so they can read the account and settings at once. The header's buttons
 * act on the tab in view through the view children. The sending and automatic forms are merely
 * hidden when left, whereas the message list is created anew on each visit.
 */
import { Component, inject, type OnDestroy, ViewChild } from '@angular/core';
import { PageUrl } from '@core/page-url';
import { SelectDataSourceBuilder } from '@core/select-data-source-builder';
import { UiHelperService } from '@core/ui-helper.service';
import { ButtonComponent } from '@kit/buttons/button.component';
import { StateComponent } from '@kit/layers/state.component';
import { type Tab, TabsComponent } from '@kit/layers/tabs.component';
import { AppHeaderComponent } from '@shared/app-header/app-header.component';
import { LoadingComponent } from '@shared/loading.component';
import { AutoSendTabComponent } from './automatic/auto-send-tab.component';
import { MessageListComponent } from './message-list.component';
import { SendTabComponent } from './send/send-tab.component';
import { SmsStore } from './sms-store';

/** Sends text messages, lists those that were sent, and sets up those that go out by themselves. Phones only send. */
@Component({
  selector: 'app-sms-panel',
  imports: [
    AppHeaderComponent,
    AutoSendTabComponent,
    ButtonComponent,
    LoadingComponent,
    MessageListComponent,
    SendTabComponent,
    StateComponent,
    TabsComponent,
  ],
  providers: [SmsStore],
  template: `
    @let shown = tabs[tab].text;
    <app-app-header
      title="SMS-Panel"
      [flat]="!mobile"
      [backUrl]="pageUrl.Dashboard"
      [loading]="store.loading"
      [changed]="store.hasChanged()"
      [showExcel]="shown === 'List'"
      [showDelete]="shown === 'List'"
      [showSave]="shown === 'Auto-Send'"
      (excelClick)="list?.export()"
      (deleteClick)="list?.deleteSms()"
      (saveClick)="autoSend?.save()"
    >
      <ng-template #buttonsTemplate>
        @if (shown === 'Send-Sms') {
          <lg-button
            icon="send"
            hint="Send-Sms"
            tone="success"
            look="tint"
            [text]="mobile ? '' : 'Send-Sms'"
            [disabled]="!sendTab?.template || store.loading"
            (click)="sendTab?.send()"
          />
        } @else if (shown === 'List') {
          <lg-button icon="refresh" text="Update-Status" [disabled]="store.loading" (click)="list?.updateStatus()" />
        }
      </ng-template>
    </app-app-header>
    @if (store.failed) {
      <lg-state error text="Load-Failed"
        ><lg-button look="outlined" icon="refresh" text="Try-Again" (click)="store.load()"
      /></lg-state>
    } @else if (store.initializing) {
      <app-loading />
    } @else {
      @if (!mobile) {
        <lg-tabs [items]="tabs" [(selectedIndex)]="tab" />
      }
      <!-- The two forms keep what was typed and chosen while other tabs are visited. -->
      <app-sms-send-tab [hidden]="shown !== 'Send-Sms'" />
      @if (shown === 'List') {
        <app-sms-message-list />
      }
      @if (!mobile && store.mayConfigure) {
        <app-sms-auto-send-tab [hidden]="shown !== 'Auto-Send'" />
      }
    }
  `,
  styles: `
    :host {
      display: flex;
      flex-direction: column;
    }
    lg-tabs {
      flex: none;
    }
    [hidden] {
      display: none;
    }
  `,
})
export class SmsPanelComponent implements OnDestroy {
  /**
   * Undefined until the store has loaded, because the template creates the tab only then; hence
   * the optional calls in the header.
   */
  @ViewChild(SendTabComponent) protected readonly sendTab?: SendTabComponent;
  /**
   * Exists only while the list's tab is in view.
   */
  @ViewChild(MessageListComponent) protected readonly list?: MessageListComponent;
  /**
   * Missing on phones and for members who may not configure, as the template leaves that tab out.
   */
  @ViewChild(AutoSendTabComponent) protected readonly autoSend?: AutoSendTabComponent;
  private readonly selects = inject(SelectDataSourceBuilder);
  protected readonly store = inject(SmsStore);
  protected readonly mobile = inject(UiHelperService).isMobileVersion();
  protected readonly pageUrl = PageUrl;
  /**
   * The template finds the shown tab by its index here and compares its text with fixed strings,
   * so a text changed here must be changed there too. The hidden entry stays in the array, and its
   * visibility is read from the store, which has to be injected above.
   */
  protected readonly tabs: Tab[] = [
    { text: 'Send-Sms' },
    { text: 'List' },
    { text: 'Auto-Send', visible: this.store.mayConfigure },
  ];
  /**
   * Index into tabs, so 0 is 'Send-Sms'. Phones get no tab bar and therefore stay on it.
   */
  protected tab = 0;

  constructor() {
    // The selects' lists are forgotten, for selects share them, and this page's has only the contacts with a mobile
    // number.
    this.selects.resetCache();
    // The button in the error state calls the same method to try again.
    this.store.load();
  }

  ngOnDestroy(): void {
    // Clears the shared lists on leaving too, so that selects on the next page don't get the ones
    // narrowed for this page.
    this.selects.resetCache();
  }
}
