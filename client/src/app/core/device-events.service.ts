import { Injectable } from '@angular/core';
import { Subject } from 'rxjs';
import { deviceReady } from './device-ready';

/** The life of the phone's app as streams; silent in a browser. */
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
        // Not at once: the shell waits for its event, and some of its functions must not be called meanwhile.
        document.addEventListener(name, (event) => setTimeout(() => stream.next(event)));
      }
    });
  }
}
