/** The place from which the keyboard has come to where it is. */
let left: Node = document;
document.addEventListener('focusin', ({ relatedTarget }) => (left = (relatedTarget as Node | null) ?? left));

/**
 * Leads a key that is typed on a button between two fields to the next field, as after Tab: whoever goes on typing
 * there means it. Who has come back to the button corrects the field before it.
 */
export function typeOn({ key, target, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
  const button = target as HTMLElement;
  if (key.length !== 1 || key === ' ' || ctrlKey || altKey || metaKey) return;
  const fields = [...(button.closest('[lgValidationGroup]')?.querySelectorAll<HTMLElement>('input, textarea') ?? [])];
  // A place that has gone, as with a popup, doesn't follow.
  const follows = (place: Node) => button.compareDocumentPosition(place) === Node.DOCUMENT_POSITION_FOLLOWING;
  const field = follows(left) ? fields.findLast((one) => !follows(one)) : fields.find(follows);
  if (field) enterField(field);
}

/** The fields in which somebody can type. */
export const typedFields = 'input:enabled:read-write, textarea:enabled:read-write';

/** Whether nothing is typed or chosen in a field yet, or no more than a figure of 0. */
export const isUnfilled = (field: HTMLInputElement | HTMLButtonElement) =>
  !field.closest('.ng-has-value') && !/[\p{L}1-9۱-۹]/u.test(field.value);

/** Selects all that stands in a box. The beginning of a long name stays in sight. */
export function selectText(box: HTMLInputElement | HTMLTextAreaElement): void {
  box.select();
  box.scrollLeft = 0;
}

/**
 * Leads to a place as Tab does: the text of a field is selected, so that typing replaces it. In a box of several lines one
 * goes on behind what stands there.
 */
export function enterField(place: HTMLElement, options?: FocusOptions): void {
  place.focus(options);
  if (place instanceof HTMLInputElement) selectText(place);
  if (place instanceof HTMLTextAreaElement) place.setSelectionRange(place.value.length, place.value.length);
}
