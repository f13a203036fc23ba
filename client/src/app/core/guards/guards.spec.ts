/*
 * Sends a real router through the guards, with faked services behind them, and judges by the
 * address where it ends, the state of the session and the calls that were made. Before each test
 * the routes, the session and the harness are set up again, and the router starts at the root
 * page. The tests then navigate through the shared open function.
 */
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { RouterTestingHarness } from '@angular/router/testing';
import { Component } from '@angular/core';
import { type Observable, of, throwError } from 'rxjs';
import { BusinessService } from '../api/business.service';
import { CloudUserService } from '../api/cloud-user.service';
import { HttpFailure, HttpRequest } from '../http-request';
import { BusinessUser } from '../models/business-user';
import { CloudUser } from '../models/cloud-user';
import { FinancialYear } from '../models/financial-year';
import { SessionService } from '../session.service';
import { BusinessOwnerGuard } from './business-owner.guard';
import { BusinessYearGuard } from './business-year.guard';
import { LoggedInGuard } from './logged-in.guard';
import { PermissionGuard } from './permission.guard';

@Component({ template: '' })
class PageComponent {}

/**
 * Everybody holds right 3 and no other, so the route 'allowed' lets them in and 'refused', which
 * also names 4, does not.
 */
const member = (key: string, owner = false) => new BusinessUser({ business: { key }, owner, permissions: [3] });
const businesses = [member('ab1'), member('ab2', true)];

let session: SessionService;
let open: (url: string) => Promise<string>;
let loadBusinessAndYears = vi.fn();
const loginToBusiness = vi.fn(() => of(null));

beforeEach(async () => {
  // Made anew for each test, because one of them replaces its answer by failures. It has to be set
  // before the providers below, which take the function as it is then. Key 'ab1' gets the years
  // 'ab1y1' and 'ab1y2'.
  loadBusinessAndYears = vi.fn(({ key }) =>
    of({ businessUser: member(key), years: ['y1', 'y2'].map((number) => new FinancialYear({ key: key + number })) }),
  );
  const page = { component: PageComponent };
  TestBed.configureTestingModule({
    providers: [
      { provide: CloudUserService, useValue: { getCurrentUser: () => asRequest(of(new CloudUser())) } },
      {
        provide: BusinessService,
        useValue: {
          // BusinessYearGuard calls asObservable on this answer, so it must be an HttpRequest; the
          // answer of knownBusinesses is merely piped, and a plain stream will do.
          getBusinesses: () => asRequest(of(businesses)),
          knownBusinesses: () => of(businesses),
          loadBusinessAndYears,
          loginToBusiness,
        },
      },
      provideRouter([
        { path: '', pathMatch: 'full', ...page },
        { path: 'profile', canActivate: [LoggedInGuard], ...page },
        { path: 'business/:key', canActivate: [BusinessOwnerGuard], ...page },
        {
          path: 'app/:key',
          canActivate: [BusinessYearGuard],
          children: [
            { path: 'banks', ...page },
            { path: 'allowed', canActivate: [PermissionGuard], data: { permissions: [[3]] }, ...page },
            { path: 'refused', canActivate: [PermissionGuard], data: { permissions: [3, 4] }, ...page },
            { path: 'faulty', canActivate: [PermissionGuard], data: { permissions: [] }, ...page },
          ],
        },
      ]),
    ],
  });
  session = TestBed.inject(SessionService);
  const harness = await RouterTestingHarness.create('/');
  // Gives the address after the navigation, which differs from the one asked for when a guard
  // redirects or refuses.
  open = async (url) => {
    await harness.navigateByUrl(url);
    return TestBed.inject(Router).url;
  };
});

/**
 * May stand below beforeEach, as it is first called when the hook runs. Its usual handler passes
 * failures on unchanged.
 */
const asRequest = <T>(answer: Observable<T>) => new HttpRequest<T>(answer, (failure) => throwError(() => failure));

it('restores business and year from the address, also when another one is current', async () => {
  expect(await open('/app/ab1y2/banks')).toBe('/app/ab1y2/banks');
  expect(session.getCurrentFinancialYear().value?.key).toBe('ab1y2');
  expect(await open('/app/ab2y1/banks')).toBe('/app/ab2y1/banks');
  expect(session.getCurrentBusinessUser().value?.business.key).toBe('ab2');
  expect(loadBusinessAndYears).toHaveBeenCalledTimes(2);
  await open('/app/ab2y1/allowed');
  // Still two: ab2y1 is already current, so the guard neither loads it nor signs in to the
  // business again.
  expect(loadBusinessAndYears).toHaveBeenCalledTimes(2);
  expect(loginToBusiness).toHaveBeenCalledTimes(2);
});

// In turn: no year number, one part too many, an unknown business, a year that the business lacks,
// and a right that the member lacks. The last goes home because the router still stands at the
// root, outside the app's pages.
it.each(['/app/ab1/banks', '/app/ab1y1y2/banks', '/app/zz1y1/banks', '/app/ab1y9/banks', '/app/ab1y1/refused'])(
  'sends home from %s',
  async (url) => expect(await open(url)).toBe('/'),
);

it('asks for the notices to a user and about a business, also when the app is only opened again', async () => {
  const heard: unknown[] = [];
  // Listens before the first navigation, since the guards send their messages on the way.
  session.getMessageBroadCast().subscribe((message) => heard.push(message));
  await open('/profile');
  expect(heard).toContain('Show-User-Notifications');
  expect(heard).not.toContain('Show-Business-Notifications');
  await open('/app/ab1y1/banks');
  expect(heard).toContain('Show-Business-Notifications');
});

it('keeps a member on the page whose link he or she may not follow', async () => {
  // This first step gives the router a page inside the app; turnAway then answers false in place
  // of the home address.
  await open('/app/ab1y1/banks');
  expect(await open('/app/ab1y1/refused')).toBe('/app/ab1y1/banks');
});

it('sends home when the server refuses the business, but keeps to the page when the line has broken', async () => {
  loadBusinessAndYears.mockReturnValue(throwError(() => new HttpFailure(400, 'Business-Not-Found')));
  expect(await open('/app/ab1y1/banks')).toBe('/');
  // Status 0 means no answer, so unlessLost throws the failure on and the navigation itself
  // rejects.
  loadBusinessAndYears.mockReturnValue(throwError(() => new HttpFailure(0, '')));
  await expect(open('/app/ab1y1/banks')).rejects.toThrow(HttpFailure);
});

it('opens pages by rights, and none that forgot to name them', async () => {
  expect(await open('/app/ab1y1/allowed')).toBe('/app/ab1y1/allowed');
  await expect(open('/app/ab1y1/faulty')).rejects.toThrow('requiredPermissions is required');
});

it('opens a business as a whole for its owner alone', async () => {
  // The user is a member of ab1, but owns ab2 alone.
  expect(await open('/business/ab1')).toBe('/');
  expect(await open('/business/ab2')).toBe('/business/ab2');
  expect(session.getCurrentBusinessUser().value?.business.key).toBe('ab2');
});
