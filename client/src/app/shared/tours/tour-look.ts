import base from 'driver.js/dist/driver.css';
import look from './tour.css';

// The styles come with the first tour, for few people ever see one.
document.head.append(Object.assign(document.createElement('style'), { textContent: base + look }));
