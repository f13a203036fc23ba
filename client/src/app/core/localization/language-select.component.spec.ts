/*
 * Clicks Persian while English is stored, once for the whole screen and once for something else.
 * Both rows expect the choice to be emitted; only the first expects the manager's language, the
 * body class and the direction to follow.
 */
import { TestBed } from '@angular/core/testing';
import { LanguageSelectComponent } from './language-select.component';
import { LocalizationManager } from './localization-manager';

it.each([
  [true, 'fa', 'lang-fa', 'rtl'],
  [false, 'en', 'lang-en', 'ltr'],
])('chooses a language; for the whole screen: %s', (changeUiLanguage, language, bodyClass, direction) => {
  // With both language classes there at first, the end shows that the wrong one is removed and
  // `app-mobile` is kept.
  document.body.className = 'app-mobile lang-fa lang-en';
  localStorage.setItem('language', 'en');
  const fixture = TestBed.createComponent(LanguageSelectComponent);
  fixture.componentRef.setInput('changeUiLanguage', changeUiLanguage);
  fixture.detectChanges();
  const chosen: string[] = [];
  fixture.componentInstance.languageChanged.subscribe(({ locale }) => chosen.push(locale));
  const [persian, english] = fixture.nativeElement.querySelectorAll('input') as HTMLInputElement[];
  expect(english.checked).toBe(true);

  persian.click();
  expect(chosen).toEqual(['fa']);
  expect(LocalizationManager.instance.language).toBe(language);
  expect(document.body.className).toBe(`app-mobile ${bodyClass}`);
  expect(document.documentElement.dir).toBe(direction);
});
