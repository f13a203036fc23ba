import base from 'driver.js/dist/driver.css';
import look from './tour.css';

// Few people ever see a tour: its styles come with the first one.
document.head.append(Object.assign(document.createElement('style'), { textContent: base + look }));
