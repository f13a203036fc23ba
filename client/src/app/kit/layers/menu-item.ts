import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icons';

/** A command in a menu, a menu bar, an action sheet or behind a floating button. */
export interface MenuItem {
  /** A message key or text. */
  text: Message;
  icon?: IconName;
  tone?: ButtonTone;
  /** Words in small frames after the text. */
  badges?: { text: Message; tone: ButtonTone; hint?: Message }[];
  /** Ticked, for entries that switch something. */
  checked?: boolean;
  disabled?: boolean;
  visible?: boolean;
  /** A line above it. */
  separator?: boolean;
  /** In a menu bar: the area that is open now. */
  current?: boolean;
  /** Page that it opens; Ctrl and the middle button open a new window as for any link. */
  link?: string;
  action?: () => void;
  items?: MenuItem[];
}

export const visibleItems = (items: readonly MenuItem[]) => items.filter((item) => item.visible !== false);
