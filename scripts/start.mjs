// npm start: installs what is missing, builds what has changed and starts the local server.
import { build, install } from './steps.mjs';

install();
build();
await import('./server.mjs');
