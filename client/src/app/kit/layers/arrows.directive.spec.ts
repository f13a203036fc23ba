/*
 * Tests where the focus starts in a layer and how keys move it, on a small layer whose third
 * button is disabled.
 */
import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ArrowsDirective } from './arrows.directive';

@Component({
  imports: [ArrowsDirective],
  template: `<div class="lg-layer" tabindex="-1">
    <div lgArrows><button>A</button><button>B</button><button disabled>C</button><button>D</button></div>
  </div>`,
})
class LayerComponent {}

it('begins at the present one', async () => {
  const { nativeElement } = TestBed.createComponent(LayerComponent);
  // Set before the first tick, when the directive picks its start.
  nativeElement.querySelectorAll('button')[1].setAttribute('aria-current', 'true');
  TestBed.tick();
  expect(document.activeElement!.textContent).toBe('B');
});

it('leads through the commands of a layer by arrows, Home and End', async () => {
  const fixture = TestBed.createComponent(LayerComponent);
  fixture.detectChanges();
  await fixture.whenStable();
  // From A, ArrowUp wraps to D and ArrowDown back to A, then B; End gives D, Home A, and the
  // letter changes nothing.
  const places = ['ArrowUp', 'ArrowDown', 'ArrowDown', 'End', 'Home', 'a'].map((key) => {
    document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
    return document.activeElement!.textContent;
  });
  expect(places.join('')).toBe('DABDAA');
  const layer = fixture.nativeElement.querySelector('.lg-layer') as HTMLElement;
  // With the focus on the layer and not on a command, ArrowUp starts from the end.
  layer.focus();
  layer.dispatchEvent(new KeyboardEvent('keydown', { key: 'ArrowUp' }));
  expect(document.activeElement!.textContent).toBe('D');
});
