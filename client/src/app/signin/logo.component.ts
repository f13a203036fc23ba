import { Component } from '@angular/core';

@Component({
  selector: 'app-logo',
  template: `<img src="/logo.svg" width="40" height="40" alt="" /><span dir="ltr">Ledgora</span>`,
  styles: `
    :host {
      display: flex;
      align-items: center;
      gap: 10px;
      color: var(--lg-brand);
      font-size: 18px;
      font-weight: 600;
    }
  `,
})
export class LogoComponent {}
