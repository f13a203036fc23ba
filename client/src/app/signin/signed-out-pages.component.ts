import { Component } from '@angular/core';
import { RouterOutlet } from '@angular/router';
import { MasterPageComponent } from './master-page.component';

/** The frame of the routed pages that need no business. */
@Component({
  selector: 'app-signed-out-pages',
  imports: [MasterPageComponent, RouterOutlet],
  template: `<app-master-page><router-outlet /></app-master-page>`,
})
export class SignedOutPagesComponent {}
