import type { ClosableWindow } from '@core/session.service';
import { shell } from '@core/shell-bridge';

/** Lets the phone's back button leave the app on the signed-out pages; in a browser it does nothing. */
export const leavesApp: ClosableWindow = {
  close: () => {
    shell().leaveApp();
    return true;
  },
};
