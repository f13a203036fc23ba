/*
 * Runs tables of rules against the two functions that judge a value and word its failure. The
 * first table goes through `firstBroken` under a Persian translator, the second through
 * `ruleMessage` under an English one with the Gregorian calendar. Each test sets its own
 * translator, since the rules read digits, dates and numbers through the current one.
 */
import '@common/localization/locale';
import { registerTexts } from '@common/localization/texts';
import { Translator, useTranslator } from '@common/localization/translator';
import { general } from '@common/texts/general';
import { start } from '@common/texts/start';
import type { ValidationRule } from '@kit/types';
import { firstBroken, ruleMessage } from './rules';

const noon = new Date(2026, 2, 21, 12);
const today = new Date(2026, 2, 21);

/**
 * Each row holds a rule, the values it lets pass and those it refuses. An empty value passes most
 * rules because `firstBroken` skips them; the last row turns that off, so null reaches the
 * callback. Date bounds count by whole days: with noon on the 21st as the minimum, midnight of
 * that day passes and 23:00 on the 20th does not.
 */
const cases: [ValidationRule, unknown[], unknown[]][] = [
  [{ type: 'required' }, [0, false, 'a'], ['', '  ', null, undefined, []]],
  [{ type: 'numeric' }, ['12', '۱۲', -1.5, ''], ['12a', 'یک']],
  [{ type: 'stringLength', min: 10, max: 10 }, ['0123456789', ''], ['012345678', '01234567890']],
  [{ type: 'pattern', pattern: /^[A-Z]+$/ }, ['AB', ''], ['ab']],
  [{ type: 'compare', comparisonTarget: () => 'secret' }, ['secret', ''], ['Secret']],
  [{ type: 'email' }, ['a.b@mail.example.com', 'a@b.com '], ['a', 'a@b', 'a b@c.com', '@c.com', 'a@.com']],
  [{ type: 'range', max: 100 }, [100, '100', -5, null, 'no number'], [101, '101']],
  [{ type: 'range', min: noon }, [today, noon, new Date(2026, 2, 22)], [new Date(2026, 2, 20, 23)]],
  [{ type: 'password' }, ['abcdefg1', ''], ['abcdefgh', '12345678', 'abcde1']],
  [{ type: 'date' }, ['1404/01/01', noon, ''], ['1404/13/01', 'soon']],
  [{ type: 'custom', validationCallback: ({ value }) => value === 1 }, [1, null], [2]],
  [{ type: 'custom', validationCallback: () => false, ignoreEmptyValue: false }, [], [null]],
];

// Filtering down to the misjudged values makes a failure show which ones they were.
it.each(cases)('%o accepts %j and refuses %j', (rule, good, bad) => {
  useTranslator(new Translator('fa'));
  expect(good.filter((value) => firstBroken([rule], value))).toEqual([]);
  expect(bad.filter((value) => !firstBroken([rule], value))).toEqual([]);
});

// Equal bounds give the "exactly" wording. They are compared as strings, so two separate Date
// objects for one day count as equal.
it.each<[ValidationRule, string]>([
  [{ type: 'required' }, 'Name is required.'],
  [{ type: 'stringLength', min: 10, max: 10 }, 'Name must have exactly 10 characters.'],
  [{ type: 'stringLength', max: 10 }, 'Name must have at most 10 characters.'],
  [{ type: 'range', min: 1, max: 5 }, 'Name must be between 1 and 5.'],
  [{ type: 'range', min: today, max: new Date(today) }, 'Name must be 2026-03-21.'],
  [{ type: 'range', max: 1000 }, 'Name must be at most 1,000.'],
  [{ type: 'range', min: 0.01 }, 'Name must be more than zero.'],
  [{ type: 'range', min: today }, 'Name must be at least 2026-03-21.'],
  [
    { type: 'date' },
    `Name cannot be read. Write it as year, month and day, such as ${new Translator('en', 'Gregorian').formatDate(new Date())}.`,
  ],
  [{ type: 'custom', message: 'Validation-Required-Select' }, 'Name is not selected.'],
])('%o says "%s"', (rule, message) => {
  registerTexts(start);
  registerTexts(general);
  useTranslator(new Translator('en', 'Gregorian'));
  expect(ruleMessage(rule, 'Name')).toBe(message);
});
