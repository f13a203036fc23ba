import { Component } from '@angular/core';
import { environment } from '@core/environment';
import { LiveTranslatePipe } from './live-translate.pipe';

/** Tells who waits for a code how to get it from a server that sends nothing out. */
@Component({
  selector: 'app-messages-stay',
  imports: [LiveTranslatePipe],
  template: `
    @if (messagesStay) {
      {{ 'Messages-Stay' | translate }}
    }
  `,
})
export class MessagesStayComponent {
  protected readonly messagesStay = environment.messagesStay;
}
