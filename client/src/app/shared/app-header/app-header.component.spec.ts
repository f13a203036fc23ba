/*
 * Tests the header inside a small page that writes down each command it hears. Keys and the
 * closing of windows are played through the session's messages, clicks through the real buttons.
 * The tests cover who answers while a popup lies above the page, how a click on Save waits for
 * work begun earlier, and where the focus goes after a command of the menu.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { FinancialYear } from '@core/models/financial-year';
import { afterSaves } from '@core/saving';
import { SessionService } from '@core/session.service';
import { PopupComponent } from '@kit/layers/popup.component';
import { provideKit } from '@kit/provide-kit';
import { Subject } from 'rxjs';
import { AppHeaderComponent } from './app-header.component';

@Component({
  imports: [AppHeaderComponent, PopupComponent],
  template: `
    <app-app-header
      title="Banks"
      backUrl="dashboard"
      showSave
      showNew
      showMore
      [loading]="loading"
      [disableSave]="empty"
      (saveClick)="heard.push('page saves')"
      (newClick)="heard.push('page begins anew')"
    >
      <ng-template #moreTemplate><button (click)="loading = true">Merge</button></ng-template>
    </app-app-header>
    @if (popup) {
      <lg-popup>
        <app-app-header
          title="Cash"
          showOK
          [applyTitle]="false"
          (okClick)="heard.push('popup confirms')"
          (backClick)="popup = false"
        />
      </lg-popup>
    }
  `,
})
class PageComponent {
  /**
   * The order counts as well: the tests compare the whole list, so a command heard twice or by the
   * wrong header fails.
   */
  heard: string[] = [];
  popup = false;
  loading = false;
  empty = false;
}

it('obeys keys and the way back where the user is, never below a popup', async () => {
  // Elements have no boxes in tests; the one on the screen is told by its not being inert.
  vi.spyOn(Element.prototype, 'getClientRects').mockReturnValue([{}] as unknown as DOMRectList);
  TestBed.configureTestingModule({
    providers: [provideKit(), provideRouter([{ path: 'app/ab1y1/:page', component: PageComponent }])],
  });
  const session = TestBed.inject(SessionService);
  // Back needs a current year to build the address; without one the header would only emit
  // backClick.
  session.setCurrentFinancialYear(new FinancialYear({ key: 'ab1y1' }));
  const harness = await RouterTestingHarness.create();
  // The page named in the query goes before the header's backUrl, so the way back leads to setup
  // and not to dashboard.
  const page = await harness.navigateByUrl('/app/ab1y1/banks?back=setup', PageComponent);
  const press = (message: string) => session.getMessageBroadCast().next(message);
  const show = (settings: Partial<PageComponent>) => {
    Object.assign(page, settings);
    harness.fixture.changeDetectorRef.markForCheck();
    harness.detectChanges();
  };
  expect(document.title).toBe('Banks');

  press('Save');
  press('New');
  show({ popup: true });
  // The covered page has to stay silent now. The popup answers Save with its OK, as both have the
  // key F8, and has no command for New.
  press('Save');
  press('New');
  // The address still names a page to go back to, but a header within a layer passes that over and
  // emits backClick, which closes the popup.
  session.sendCloseMessage();
  // With the popup gone the page could be reached again; it is loading alone that silences the
  // next Save.
  show({ loading: true });
  press('Save');
  expect(page.heard).toEqual(['page saves', 'page begins anew', 'popup confirms']);
  expect(page.popup).toBe(false);

  // Loading holds up the keys, but not the way back.
  session.sendCloseMessage();
  await harness.fixture.whenStable();
  expect(TestBed.inject(Router).url).toBe('/app/ab1y1/setup');
});

it.each([
  ['saves what that has brought', false, ['page saves']],
  ['saves nothing when it has found nothing', true, []],
])('lets a click on Save wait for a scan, and %s', async (_, empty, heard) => {
  TestBed.configureTestingModule({ providers: [provideKit(), provideRouter([])] });
  const fixture = TestBed.createComponent(PageComponent);
  const page = fixture.componentInstance;
  const show = () => (fixture.changeDetectorRef.markForCheck(), fixture.detectChanges());
  page.empty = true;
  show();
  const save = fixture.nativeElement.querySelector('[data-command=Save] button') as HTMLButtonElement;
  expect(save.disabled).toBe(true);
  const scan = new Subject<void>();
  // The open scan holds the queue. While it runs, Save can be clicked although it has nothing to
  // save yet.
  afterSaves(() => scan);
  show();
  save.click();
  page.empty = empty;
  show();
  expect(page.heard).toEqual([]);
  // Only now does the click have its turn, and it asks again whether Save is disabled: with empty
  // false it saves, with true it does nothing.
  scan.complete();
  // Whatever the machine does, this step comes behind the click.
  await new Promise<void>((done) => afterSaves(() => done()));
  expect(page.heard).toEqual(heard);
});

it('gives the keyboard back to the menu whose command has worked', async () => {
  TestBed.configureTestingModule({
    providers: [provideKit(), provideRouter([{ path: '', component: PageComponent }])],
  });
  const harness = await RouterTestingHarness.create();
  const page = await harness.navigateByUrl('/', PageComponent);
  const more = document.querySelector<HTMLButtonElement>('#app-header-more button')!;
  more.focus();
  more.click();
  harness.detectChanges();
  const command = document.querySelector<HTMLButtonElement>('.lg-layer button')!;
  // A click from a script moves no focus, and the header gives the focus back only if it is inside
  // the menu.
  command.focus();
  command.click();
  harness.detectChanges();
  // The command has set loading, and a disabled button can't take the focus.
  expect(more.disabled).toBe(true);

  page.loading = false;
  harness.fixture.changeDetectorRef.markForCheck();
  harness.detectChanges();
  // The focus may come back some time after the button is enabled, so the test asks repeatedly.
  await expect.poll(() => document.activeElement).toBe(more);
});
