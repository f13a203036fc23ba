/** Who goes on typing on a button between two fields means the next field: the key goes there, as after Tab. */
export function typeOn({ key, target, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
  const button = target as HTMLElement;
  if (key.length !== 1 || key === ' ' || ctrlKey || altKey || metaKey) return;
  const fields = button.closest('[lgValidationGroup]')?.querySelectorAll<HTMLInputElement>('input, textarea') ?? [];
  const next = [...fields].find((field) => button.compareDocumentPosition(field) & Node.DOCUMENT_POSITION_FOLLOWING);
  next?.focus();
  next?.select();
}
