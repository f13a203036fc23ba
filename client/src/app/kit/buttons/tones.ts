/**
 * Lists a button's tones and maps them to CSS classes; the `Record` type demands one for each
 * tone.
 */
export type ButtonTone = 'normal' | 'default' | 'success' | 'danger' | 'orange' | 'purple' | 'blue';

/** The classes that carry a tone. */
export const toneClasses: Record<ButtonTone, string> = {
  normal: 'normal',
  default: 'lg-tone-brand',
  success: 'lg-tone-green',
  danger: 'lg-tone-red',
  orange: 'lg-tone-orange',
  purple: 'lg-tone-purple',
  blue: 'lg-tone-blue',
};
