/*
 * Checks when the warning shows, with a contact service whose answers the test gives by hand. The
 * test moves the field from value to value, lets an answer come after the field has moved on, and
 * watches which values are sought at all.
 */
import { TestBed } from '@angular/core/testing';
import { ContactService } from '@core/api/contact.service';
import { HttpFailure, HttpRequest } from '@core/http-request';
import { BusinessUser } from '@core/models/business-user';
import { Contact } from '@core/models/contact';
import { FinancialYear } from '@core/models/financial-year';
import { Subject, throwError } from 'rxjs';
import { DuplicateValueWarningComponent } from './duplicate-value-warning.component';

it('warns of a value that another contact has, whatever answer comes late', () => {
  // Holds the pending answer for each sought value; its keys also tell what was asked.
  const asked: Record<string, Subject<Contact>> = {};
  const find = (_business: unknown, _year: unknown, { value }: { value: string }) =>
    new HttpRequest((asked[value] = new Subject()), (failure) => throwError(() => failure));
  TestBed.configureTestingModule({ providers: [{ provide: ContactService, useValue: { find } }] });
  const fixture = TestBed.createComponent(DuplicateValueWarningComponent);
  const set = (name: string, value: unknown) => fixture.componentRef.setInput(name, value);
  const warnsOf = (value: string) => {
    set('value', value);
    fixture.detectChanges();
    return fixture.nativeElement.textContent.trim() !== '';
  };
  set('entity', new Contact({ id: 1, code: '000001' }));
  set('businessUser', new BusinessUser({ business: { key: 'B1' } }));
  set('financialYear', new FinancialYear({ key: 'B1y1' }));
  set('clientField', 'code');

  expect(warnsOf('000001')).toBe(false);
  // Trimming and digit conversion make this 7, the key under which the search is found below.
  warnsOf(' ۷ ');
  warnsOf('8');
  asked['7'].next(new Contact({ id: 2, code: '7' }));
  fixture.detectChanges();
  expect(warnsOf('8')).toBe(false);
  // A 404 means that nobody has the value, which is remembered like a found owner.
  asked['8'].error(new HttpFailure(404, 'Contact-Not-Found'));

  const answered = { ...asked };
  // All three are known by now: 7 belongs to record 2, 8 to nobody, 000001 to the record itself.
  expect([warnsOf('7'), warnsOf('8'), warnsOf('000001')]).toEqual([true, false, false]);
  expect(asked).toEqual(answered);
  expect(Object.keys(asked)).toEqual(['7', '8']);

  // Of several values in the field each is sought by itself.
  set('valuesIn', (text: string) => text.split(';'));
  expect([warnsOf('000001;8;9'), Object.keys(asked)]).toEqual([false, ['7', '8', '9']]);
  asked['9'].next(new Contact({ id: 3 }));
  expect([warnsOf('9;000001'), warnsOf('8;000001')]).toEqual([true, false]);
});
