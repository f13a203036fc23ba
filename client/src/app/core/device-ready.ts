/** The phone's shell says it once, perhaps while only the login page stands. In a browser it never comes. */
export const deviceReady = new Promise<Event>((ready) => document.addEventListener('deviceready', ready));
