/*
 * Checks that a press handled with `paintFirst` is painted before the page is checked, and that
 * the check still comes without another event. Each press changes the page's state inside the
 * zone, as a real event would.
 */
import { Component, NgZone } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { paintFirst, providePageChecks } from './page-checks';

@Component({ template: '{{ sum }}' })
class Page {
  sum = 0;
}

const frame = () => new Promise(requestAnimationFrame);

describe('a control that is painted first', () => {
  async function show() {
    TestBed.configureTestingModule({ providers: [providePageChecks()] });
    const fixture = TestBed.createComponent(Page);
    fixture.autoDetectChanges();
    await fixture.whenStable();
    const zone = TestBed.inject(NgZone);
    const press = () =>
      zone.run(() => {
        fixture.componentInstance.sum++;
        paintFirst(zone);
      });
    return { press, shown: () => Number(fixture.nativeElement.textContent) };
  }

  it('has the next frame to itself, and the page follows unasked', async () => {
    const { press, shown } = await show();
    press();
    await frame();
    // The check that ends the press is held back, so the old sum still stands.
    expect(shown()).toBe(0);
    await expect.poll(shown).toBe(1);
  });

  it('lets the page follow while a key is held down', async () => {
    const { press, shown } = await show();
    for (let time = 0; time < 5; time++) {
      press();
      await frame();
      await new Promise((next) => setTimeout(next));
    }
    // Not necessarily 5, since the check for the latest press may still be due.
    expect(shown()).toBeGreaterThan(0);
  });
});
