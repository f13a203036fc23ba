/*
 * Renders `AppComponent` once and checks that its text contains the title.
 */
import { TestBed } from '@angular/core/testing';
import { AppComponent } from './app.component';

it('starts', () => {
  const fixture = TestBed.createComponent(AppComponent);
  fixture.detectChanges();
  expect(fixture.nativeElement.textContent).toContain('Ledgora');
});
