import { translator } from '@common/localization/translator';
import type { ValidationRule } from '@kit/types';

/** Whether nothing is chosen or typed. 0 and false are values. */
export function isEmpty(value: unknown): boolean {
  if (typeof value === 'string') return !value.trim();
  return value === null || value === undefined || (Array.isArray(value) && !value.length);
}

/** The start of a date's day; a text is read as a short date. Null for anything else. */
function toDay(value: unknown): number | null {
  const date = typeof value === 'string' ? translator().parseDate(value, 'shortDate') : value;
  return date instanceof Date && !isNaN(date.getTime()) ? new Date(date).setHours(0, 0, 0, 0) : null;
}

function toNumber(value: unknown): number | null {
  const text = translator().convertDigits(String(value), true).trim();
  const number = text ? Number(text) : NaN;
  return isNaN(number) ? null : number;
}

/**
 * Whether a value lies within the bounds, which are allowed themselves. What can't be compared passes: other rules
 * speak of it.
 */
function inRange(value: unknown, { min, max }: ValidationRule): boolean {
  const read = min instanceof Date || max instanceof Date ? toDay : toNumber;
  const found = read(value);
  const [low, high] = [min, max].map((limit) => (limit === null || limit === undefined ? null : read(limit)));
  return found === null || ((low === null || found >= low) && (high === null || found <= high));
}

function same(value: unknown, other: unknown, comparison: ValidationRule['comparisonType']): boolean {
  const [a, b] = [value, other].map((side) => (side instanceof Date ? side.getTime() : side)) as [number, number];
  switch (comparison) {
    case '!=':
      return a !== b;
    case '<':
      return a < b;
    case '<=':
      return a <= b;
    case '>':
      return a > b;
    case '>=':
      return a >= b;
    default:
      return a === b;
  }
}

const email = /^[^\s@"(),:;<>[\\\]]+@[^\s@.]+(\.[^\s@.]+)+$/;

function holds(rule: ValidationRule, value: any, data: unknown): boolean {
  switch (rule.type) {
    case 'required':
      return !isEmpty(value);
    case 'numeric':
      return toNumber(value) !== null;
    case 'stringLength': {
      const { length } = String(value ?? '');
      return length >= Number(rule.min ?? 0) && length <= Number(rule.max ?? Infinity);
    }
    case 'pattern':
      return new RegExp(rule.pattern ?? '').test(String(value ?? ''));
    case 'compare':
      return same(value, rule.comparisonTarget?.(), rule.comparisonType);
    case 'email':
      // Phones put a space behind an address that they complete.
      return email.test(String(value ?? '').trim());
    case 'range':
      return !isEmpty(value) && inRange(value, rule);
    case 'password':
      return String(value).length >= 8 && /[0-9]/.test(value) && /[^0-9]/.test(value);
    case 'date':
      return toDay(value) !== null;
    case 'custom':
      return rule.validationCallback?.({ value, data }) ?? true;
  }
}

function messageKey({ type, min, max }: ValidationRule): string {
  const given = (bound: unknown) => bound !== null && bound !== undefined;
  const isOne = given(min) && String(min) === String(max);
  const bounds = isOne ? '-Exact' : given(min) && given(max) ? '' : given(max) ? '-Max' : '-Min';
  switch (type) {
    case 'stringLength':
      return `Validation-String-Length${bounds}`;
    case 'range':
      // "At least 0.01" makes no sense with rials.
      return bounds === '-Min' && Number(min) > 0 && Number(min) < 1
        ? 'Validation-Above-Zero'
        : `Validation-Range${bounds}`;
    case 'date':
      return 'Validation-Typed-Date';
    default:
      return `Validation-${type[0].toUpperCase()}${type.slice(1)}`;
  }
}

/** The message for a broken rule: the rule's own, else a sentence that names the field. */
export function ruleMessage(rule: ValidationRule, title: Message): string {
  const { min, max } = rule;
  const text = (limit: unknown) => {
    if (limit instanceof Date) return translator().formatDate(limit);
    // The pages for signing in have lengths to tell, but load nothing that formats numbers.
    return rule.type === 'stringLength' ? limit : translator().formatNumber(limit as number);
  };
  const name = translator().translate(title);
  return rule.message
    ? translator().translate(rule.message, name)
    : translator().translate(messageKey(rule), name, text(rule.type === 'date' ? new Date() : min), text(max));
}

/**
 * The first rule that the value breaks. An empty value breaks "required" only, unless a rule says
 * `ignoreEmptyValue: false`.
 */
export function firstBroken(rules: ValidationRule[], value: unknown, data?: unknown): ValidationRule | undefined {
  const empty = isEmpty(value);
  return rules.find((rule) => {
    if (empty && rule.type !== 'required' && rule.ignoreEmptyValue !== false) return false;
    return !holds(rule, value, data);
  });
}
