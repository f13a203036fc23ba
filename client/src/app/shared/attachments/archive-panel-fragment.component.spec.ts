/*
 * Plays a batch of three uploads whose first answer is lost, and checks that the panel reads the
 * list just once, after the last upload has ended. Each upload has a subject of its own, so the
 * test decides when it is answered.
 */
import '@common/localization/locale';
import { TestBed } from '@angular/core/testing';
import { ArchiveService } from '@core/api/archive.service';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { ArchiveData, ArchiveFile } from '@core/models/archive-file';
import { BusinessUser } from '@core/models/business-user';
import { FinancialYear } from '@core/models/financial-year';
import { provideKit } from '@kit/provide-kit';
import { of, Subject, throwError } from 'rxjs';
import { ArchivePanelFragmentComponent } from './archive-panel-fragment.component';

it('reads the files again once all have left, if the answer to one was lost', () => {
  const answers: Subject<ArchiveFile>[] = [];
  const stored = (id: number) => new ArchiveFile({ id, fileName: `${id}.txt` });
  const list = vi.fn(() => of(new ArchiveData({ files: [1, 2, 3].map(stored) })));
  // `push` returns the new length, so less one it is the index of the subject just added: 0 for
  // the first call.
  const upload = () =>
    new HttpRequest(answers[answers.push(new Subject()) - 1], (failure) => throwError(() => failure));
  TestBed.configureTestingModule({
    providers: [provideKit(), { provide: ArchiveService, useValue: { list, upload } }],
  });
  const fixture = TestBed.createComponent(ArchivePanelFragmentComponent);
  const archiveData = new ArchiveData();
  fixture.componentRef.setInput('businessUser', new BusinessUser({ owner: true }));
  fixture.componentRef.setInput('financialYear', new FinancialYear());
  fixture.componentRef.setInput('archiveData', archiveData);
  // The handler is protected, hence the cast. It reads only `files` and `value` of the target, so
  // a plain object will do.
  const pick = (...names: string[]) => {
    const files = names.map((name) => new File(['text'], name));
    (fixture.componentInstance as any).fileSelected({ target: { files, value: '' } });
  };
  // Id 2 is answered through `answers[1]` unless another subject is named.
  const arrive = (id: number, answer = answers[id - 1]) => (answer.next(stored(id)), answer.complete());
  const ids = () => archiveData.files.map(({ id }) => id);

  pick('1.txt', '2.txt', '3.txt');
  // The second upload is subscribed to only when the first is over, and a subject does not replay:
  // answers must come in the order of the picks.
  answers[0].error(new HttpFailure(0, ''));
  arrive(2);
  expect(list).not.toHaveBeenCalled();
  arrive(3);
  expect(ids()).toEqual([1, 2, 3]);
  // Picked once more it gets the answer of its first try.
  pick('1.txt');
  arrive(1, answers[3]);
  // Id 1 came with the list that was read again, so it is not added twice. The single call also
  // shows that the lost answer is no longer remembered.
  expect([ids(), list.mock.calls.length]).toEqual([[1, 2, 3], 1]);
});
