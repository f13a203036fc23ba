import type { Permission } from '@common/permission';
import type { HttpRequest } from '@core/http-request';
import type { ButtonTone } from '@kit/buttons/tones';
import type { IconName } from '@kit/icons/icon.component';
import type { MessageBoxOptions } from '@kit/layers/message-box.service';
import { translator } from '@common/localization/translator';
import { notifyWarning } from '@kit/layers/notify';

/** A command of a list page, under "More" or in the header. It is given the rows that are chosen in the grid. */
export interface RowsCommand<T = any> {
  text: Message;
  icon: IconName;
  tone?: ButtonTone;
  /** The right that the command asks for; without one everybody may. */
  permission?: Permission | Permission[];
  /** Whether a line stands above the command in the menu. */
  separator?: boolean;
  /** Whether the command has a button of its own in the header; phones show it unless it needs rows. */
  inHeader?: boolean;
  /** Whether the command needs rows: without a chosen one the user is told to choose one. */
  needsRows?: boolean;
  /** Whether a command that takes the first chosen row can do something with it; without this it can with all. */
  suits?(row: T): boolean;
  /** The most rows that the command takes. */
  most?: number;
  /** The question that is asked first; Yes goes on. */
  question?(rows: T[]): Pick<MessageBoxOptions, 'title' | 'text' | 'textParams'>;
  /** Makes a call that changes records: the list is busy meanwhile, and is read again after it. */
  call?(rows: T[]): HttpRequest<unknown>;
  /** Takes a step that changes no record. `loading` marks the list as busy, for calls of its own. */
  action?(rows: T[], loading: (on: boolean) => void): void;
}

/** Whether more rows are chosen than a command takes; the user is then told so. */
export function tooMany(count: number, most = Infinity): boolean {
  if (count > most) notifyWarning(translator().translate('More-Than-X-Rows-Selected', most), 2000);
  return count > most;
}
