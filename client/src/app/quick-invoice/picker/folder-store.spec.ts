/*
 * Checks what FolderStore reads and sends while saves are pending, against a settings service
 * whose answers the test gives by hand.
 */
import { TestBed } from '@angular/core/testing';
import { SettingService } from '@core/api/setting.service';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { Business } from '@core/models/business';
import { firstValueFrom, type Observable, of, Subject, throwError } from 'rxjs';
import { FolderStore } from './folder-store';

it('goes on with a tree that is on its way, and says from which stored one each save has started', async () => {
  const answers = [new Subject<void>(), new Subject<void>(), new Subject<void>()];
  const sent: object[] = [];
  const request = (from: Observable<unknown>) => new HttpRequest(from, (fault) => throwError(() => fault));
  const calls = {
    getSettings: () => request(of([{ value: '{"name":"stored"}' }])),
    // push returns the new length, so the first body sent waits for answers[0], the second for
    // answers[1].
    setSettings: (_: Business, body: object) => request(answers[sent.push(body) - 1]),
  };
  TestBed.configureTestingModule({ providers: [{ provide: SettingService, useValue: calls }] });
  const store = TestBed.inject(FolderStore);
  const business = new Business({ key: 'a' });
  const shown = async () => (await firstValueFrom(store.read(business, 'quickAccess'))).name;
  const save = (name: string) => store.save(business, 'quickAccess', { name, folders: [], items: [] });

  const names = [await shown()];
  // All three saves are asked for before the first is answered.
  ['refused', 'saved', 'last'].forEach(save);
  answers[0].error(new HttpFailure(400, 'Invalid-Data'));
  answers[1].next();
  answers[1].complete();
  // The third save is still open here, and its tree is what a read gives.
  names.push(await shown());
  answers[2].complete();
  // With no save left open the read shows the fake's stored tree again, which never changes.
  names.push(await shown());
  expect(names).toEqual(['stored', 'last', 'stored']);
  const text = (name: string) => JSON.stringify({ name, folders: [], items: [] });
  const [stored, saved] = ['{"name":"stored"}', text('saved')];
  // A refused tree doesn't count as stored: the second save still starts from 'stored', and the
  // third from 'saved', which went through.
  expect(sent).toMatchObject([
    { values: [text('refused')], treesBefore: [stored] },
    { values: [saved], treesBefore: [stored] },
    { values: [text('last')], treesBefore: [saved] },
  ]);
});
