/*
 * Runs two stores against one pretended server, whose state is the JSON text in `stored`, to check
 * that changes build on the server's list and not on each store's own copy. It then checks that a
 * failing connection doesn't block later changes.
 */
import { TestBed } from '@angular/core/testing';
import { SettingService } from '@core/api/setting.service';
import { HttpRequest } from '@core/http-request';
import { HttpService } from '@core/http.service';
import { Business } from '@core/models/business';
import { defer, of, throwError } from 'rxjs';
import { RepetitiveDescriptionStore } from './repetitive-description-store';

it('changes the list that everybody has as it stands on the server, one change after the other', async () => {
  let stored = '["Rent"]';
  let reachable = true;
  const post = (path: string, { values }: { values?: string[] }) => {
    // Deferred, so that `reachable` and `stored` are read when a request is subscribed to, not
    // when it is made.
    const answer = defer(() => {
      if (!reachable) return throwError(() => new Error('no connection'));
      if (path === 'setting/setSettings') stored = values![0];
      return of([{ value: stored }]);
    });
    return new HttpRequest(answer, (failure) => throwError(() => failure));
  };
  TestBed.configureTestingModule({ providers: [{ provide: HttpService, useValue: { post } }] });
  const settings = TestBed.inject(SettingService);
  const [ali, sara] = [0, 1].map(() => new RepetitiveDescriptionStore(settings, new Business()));
  ali.load();
  sara.load();

  // Expected steps: Rent; Rent, Fuel; Rent, Fuel, Bread; the second Bread changes nothing; without
  // Rent, Fuel and Bread remain.
  sara.add('Fuel');
  ali.add('Bread');
  ali.add('Bread');
  ali.remove('Rent');
  await vi.waitFor(() => expect(ali.list).toEqual(['Fuel', 'Bread']));
  expect(stored).toBe('["Fuel","Bread"]');

  reachable = false;
  ali.add('Lost');
  reachable = true;
  ali.add('Kept');
  await vi.waitFor(() => expect(ali.list).toContain('Kept'));
  expect(stored).toContain('Kept');
});
