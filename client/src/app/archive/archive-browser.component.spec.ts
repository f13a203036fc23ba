/*
 * Drives the archive browser's deletion and download through a fake `ArchiveService` whose answers
 * the tests give by hand. `open()` builds the component with a folder of files and returns it with
 * the lists of calls made so far. Each call adds a `Subject` to its list, so a test can look at
 * the state between two answers, which is where batching, failure and stopping show.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { ArchiveService } from '@core/api/archive.service';
import { ArchiveData } from '@core/models/archive-file';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { SessionService } from '@core/session.service';
import { provideKit } from '@kit/provide-kit';
import { of, Subject } from 'rxjs';
import { ArchiveBrowserComponent } from './archive-browser.component';

/** Opens a folder with 25 files of 10 bytes, all of them selected; calls wait to be answered. */
function open() {
  const files = Array.from({ length: 25 }, (_, n) => ({ id: n + 1, fileName: `${n + 1}.txt`, title: 'A', size: 10 }));
  // The figures agree with the files: 25 files of 10 bytes use 250 of 1000 and leave 750 free.
  const data = new ArchiveData({ files, info: { size: 1000, used: 250, count: 25, free: 750 } });
  const deletions: { ids: number[]; answer: Subject<unknown> }[] = [];
  const fetches: Subject<Blob>[] = [];
  const archiveService = {
    info: () => of(data.info),
    listAll: () => of(data),
    delete: (...call: unknown[]) => {
      // The ids are taken from the last argument, so the ones before it do not matter here.
      deletions.push({ ids: (call.at(-1) as { idList: number[] }).idList, answer: new Subject() });
      return deletions.at(-1)!.answer;
    },
    // `push` returns the new length, so one less is the index of the subject just added.
    download: () => fetches[fetches.push(new Subject()) - 1],
  };
  TestBed.configureTestingModule({
    providers: [provideKit(), provideRouter([]), { provide: ArchiveService, useValue: archiveService }],
  });
  const user = new BusinessUser({ owner: true, business: { key: 'B1' } });
  TestBed.inject(SessionService).setCurrentBusinessUser(user, new FinancialYear({ key: 'B1y1' }));
  const fixture = TestBed.createComponent(ArchiveBrowserComponent);
  fixture.detectChanges();
  // The cast to `any` lets the tests reach members that the class does not make public.
  const page = fixture.componentInstance as any;
  page.folderSelected(page.folders.find(({ type }: { type: string }) => type === 'Bank'));
  page.selection = [...page.files];
  return { page, deletions, fetches };
}

it('deletes ten files at a time, and keeps what a failure left', () => {
  const { page, deletions } = open();
  page.deleteInternal(page.selection.map(({ id }: { id: number }) => id));
  // Only the first ten are asked for; the next call waits until this one completes.
  expect(deletions.map(({ ids }) => ids.length)).toEqual([10]);
  deletions[0].answer.next(null);
  deletions[0].answer.complete();
  expect(deletions).toHaveLength(2);
  deletions[1].answer.error(new Error('refused'));
  // The refusal ends the run, so the last five of the 25 are never asked for.
  expect(deletions).toHaveLength(2);
  expect([page.files.length, page.files[0].id, page.selection.length, page.loading]).toEqual([15, 11, 15, false]);
  // Only the first batch counts: 25 - 10 = 15 files, 250 - 100 = 150 bytes used, 750 + 100 = 850
  // free.
  expect(page.archiveInfo).toMatchObject({ count: 15, used: 150, free: 850 });
});

it('packs what has come when the user stops', async () => {
  const { page, fetches } = open();
  const saved: [string, number][] = [];
  window.ledgoraShell = { openFile: async (file: Blob, name: string) => saved.push([name, file.size]) } as any;
  const come = (fetch: Subject<Blob>) => (fetch.next(new Blob(['content'])), fetch.complete());
  page.download();
  come(fetches[0]);
  // Set while the second file is still on its way: that one may finish, but no third fetch starts.
  page.downloading.stopped = true;
  come(fetches[1]);
  expect(fetches).toHaveLength(2);
  // Packing goes on asynchronously after the last answer, so the test waits for `downloading` to
  // be cleared.
  await vi.waitFor(() => expect(page.downloading).toBeNull());
  expect(saved).toEqual([['A.zip', expect.any(Number)]]);
  // The shell hangs on the global window and would otherwise remain for tests that run later in
  // it.
  delete window.ledgoraShell;
});
