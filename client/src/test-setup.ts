import 'zone.js';
import 'zone.js/testing';
import { languagePacks } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';

// The tests' window measures nothing.
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};
Element.prototype.scrollIntoView ??= () => {};

// Test files share one window: what one of them has registered or chosen would show in the next. Without texts the
// screen shows message keys; a test that needs the words registers them itself.
beforeEach(() => {
  for (const texts of Object.values(languagePacks)) for (const key in texts) delete texts[key];
  useTranslator(new Translator('fa'));
  localStorage.clear();
});
