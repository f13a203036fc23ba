import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icon.component';

/** A command in a menu, a menu bar, an action sheet or behind a floating button. */
export interface MenuItem {
  /** A message key or text. */
  text: Message;
  icon?: IconName;
  tone?: ButtonTone;
  /** Words in small frames after the text. */
  badges?: { text: Message; tone: ButtonTone; hint?: Message }[];
  /** Whether the entry is ticked, for entries that switch something. */
  checked?: boolean;
  /** Whether the menu stays open, for entries of which somebody may want several. */
  staysOpen?: boolean;
  disabled?: boolean;
  visible?: boolean;
  /** Whether a line stands above the entry. */
  separator?: boolean;
  /** The name of the column that begins with the entry: a menu with such names has its columns side by side. */
  heading?: Message;
  /** Whether this is the area that is open now, in a menu bar. */
  current?: boolean;
  /** The page that the entry opens; Ctrl and the middle button open a new window as for any link. */
  link?: string;
  action?: () => void;
  items?: MenuItem[];
}

export const visibleItems = (items: readonly MenuItem[]) => items.filter((item) => item.visible !== false);
