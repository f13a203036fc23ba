/**
 * Resolves when the phone's shell is ready. The shell says so only once, perhaps while only the login page stands. In a
 * browser it never does.
 */
export const deviceReady = new Promise<Event>((ready) => document.addEventListener('deviceready', ready));
