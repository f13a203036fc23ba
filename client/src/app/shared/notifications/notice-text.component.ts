import { Component, EventEmitter, HostListener, inject, Input, Output } from '@angular/core';
import { Router } from '@angular/router';

/** Shows a notice's markup, without scripts and forms. Its links to our own pages open within the app. */
@Component({
  selector: 'app-notice-text',
  template: `<div [innerHTML]="text"></div>`,
  styles: `
    :host ::ng-deep a {
      text-decoration: underline;
    }
  `,
})
export class NoticeTextComponent {
  @Input({ required: true }) text = '';
  /** Tells that one of our own pages has been opened. */
  @Output() followed = new EventEmitter<void>();
  private readonly router = inject(Router);

  @HostListener('click', ['$event'])
  protected follow(event: MouseEvent): void {
    const address = (event.target as Element).closest('a')?.getAttribute('href') ?? '';
    // An address with two slashes leads to another host.
    if (!/^\/(?!\/)/.test(address)) return;
    event.preventDefault();
    void this.router.navigateByUrl(address);
    this.followed.emit();
  }
}
