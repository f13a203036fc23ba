/** The signs by which a text keeps its own direction, whatever surrounds it; the last one ends them all. */
export const isolate = { leftToRight: '\u2066', rightToLeft: '\u2067', end: '\u2069' };

export const isolated = (text: string, rtl = false) =>
  (rtl ? isolate.rightToLeft : isolate.leftToRight) + text + isolate.end;

const digit = '[0-9۰-۹]';
const groups = new RegExp(`(?:[A-Z]{2}|\\+)?${digit}+(?:[ -]${digit}+)+`, 'g');
/** An IBAN or a phone number with its country, a phone number with its area, or a card number. */
const inOrder = new RegExp(`^(?:[A-Z+]|[0۰]${digit}{2,4}[ -]|${digit}{4}(?:[ -]${digit}{4}){3}$)`);

/** Keeps the groups of such numbers in their order: a Persian text around them would turn it round. */
export const keepGroups = (text: string) => text.replace(groups, (run) => (inOrder.test(run) ? isolated(run) : run));
