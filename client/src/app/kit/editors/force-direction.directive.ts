import { AfterViewInit, booleanAttribute, Directive, ElementRef, inject, Input, OnInit } from '@angular/core';

/**
 * Gives an element, or only the inputs in it, one direction whatever the language: for links, codes, text in samples.
 */
@Directive({ selector: '[appForceDirection]' })
export class ForceDirectionDirective implements OnInit, AfterViewInit {
  @Input('appForceDirection') direction: 'ltr' | 'rtl' = 'ltr';
  @Input({ transform: booleanAttribute }) inputOnly = false;

  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;

  ngOnInit() {
    if (!this.inputOnly) this.element.dir = this.direction;
  }

  ngAfterViewInit() {
    if (!this.inputOnly) return;
    for (const input of this.element.querySelectorAll('input')) {
      input.dir = this.direction;
      input.style.textAlign = this.direction === 'ltr' ? 'left' : 'right';
    }
  }
}
