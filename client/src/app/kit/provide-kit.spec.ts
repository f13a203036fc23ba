/*
 * Opens a dialog after the kit is prepared and checks that it is drawn without a popover.
 */
import { Dialog } from '@angular/cdk/dialog';
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { prepareKit } from './provide-kit';

@Component({ template: 'Hello' })
class HelloComponent {}

it('keeps layers out of the browser’s top layer, though their services are older than the kit', () => {
  HTMLElement.prototype.showPopover ??= () => {};
  // Must come before `prepareKit`: the test is about a service that already exists by then.
  const dialog = TestBed.inject(Dialog);
  TestBed.runInInjectionContext(prepareKit);
  dialog.open(HelloComponent);
  expect(document.body.textContent).toContain('Hello');
  expect(document.querySelector('[popover]')).toBeNull();
});
