import type { ClosableWindow } from '@core/session.service';
import { shell } from '@core/shell-bridge';

/** On the signed-out pages the phone's back button leaves the app; in a browser it does nothing. */
export const leavesApp: ClosableWindow = {
  close: () => {
    shell().leaveApp();
    return true;
  },
};
