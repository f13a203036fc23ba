import { Component } from '@angular/core';

/** The sign that stands where a page loads its first data. */
@Component({
  selector: 'app-loading',
  template: `
    <div class="container" aria-hidden="true">
      <div class="lds-ellipsis"><i></i><i></i><i></i><i></i></div>
    </div>
  `,
  styles: `
    .container {
      display: grid;
      place-items: center;
      padding: var(--lg-pad);
    }
    .lds-ellipsis {
      display: flex;
      gap: 8px;
    }
    i {
      width: 9px;
      height: 9px;
      border-radius: 50%;
      background: var(--lg-brand);
      animation: loading-dot 0.6s infinite alternate;
    }
    i:nth-child(2) {
      animation-delay: 0.15s;
    }
    i:nth-child(3) {
      animation-delay: 0.3s;
    }
    i:nth-child(4) {
      animation-delay: 0.45s;
    }
    @keyframes loading-dot {
      to {
        opacity: 0.2;
      }
    }
  `,
})
export class LoadingComponent {}
