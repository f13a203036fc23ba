import { TestBed } from '@angular/core/testing';
import { SettingService } from '@core/api/setting.service';
import { Declined, HttpRequest } from '@core/http-request';
import { Business } from '@core/models/business';
import { firstValueFrom, type Observable, of, Subject, throwError } from 'rxjs';
import { FolderStore } from './folder-store';

it('goes on with a tree that is still on its way, and with the stored one once that is declined', async () => {
  const answer = new Subject<object>();
  const request = (from: Observable<unknown>) => new HttpRequest(from, (fault) => throwError(() => fault));
  const calls = {
    getSettings: () => request(of([{ value: '{"name":"stored"}', stateMark: '1' }])),
    setSettings: () => request(answer),
  };
  TestBed.configureTestingModule({ providers: [{ provide: SettingService, useValue: calls }] });
  const store = TestBed.inject(FolderStore);
  const business = new Business({ key: 'a' });
  const name = async () => (await firstValueFrom(store.read(business, 'quickAccess'))).name;
  const names = [await name()];
  store.save(business, 'quickAccess', { name: 'own', folders: [], items: [] });
  names.push(await name());
  const shown = firstValueFrom(store.declined).then(name);
  answer.error(new Declined());
  expect([...names, await shown]).toEqual(['stored', 'own', 'stored']);
});
