import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { deviceReady } from './device-ready';

/** The events of the phone's app as streams; in a browser there are none. */
@Injectable({ providedIn: 'root' })
export class DeviceEventsService {
  readonly onDeviceReady = new Subject<Event>();
  readonly onPause = new Subject<Event>();
  readonly onResume = new Subject<Event>();
  readonly onBackButton = new Subject<Event>();

  constructor() {
    void deviceReady.then((ready) => {
      this.onDeviceReady.next(ready);
      const streams = { pause: this.onPause, resume: this.onResume, backbutton: this.onBackButton };
      for (const [name, stream] of Object.entries(streams)) {
        // The event is passed on in the next turn: the shell waits for its listeners, and some of its functions must
        // not be called meanwhile.
        document.addEventListener(name, (event) => setTimeout(() => stream.next(event)));
      }
    });
  }
}
