import type { UiHelperService } from '@core/ui-helper.service';

/**
 * Whether the buttons of a figure stand before it: in the cells of an English page figures are flush right, and stay
 * where they stood when a cell becomes a box. In a phone's form they stand as in all boxes.
 */
export const buttonsAtStart = (ui: UiHelperService) => !ui.isRtl() && !ui.isMobileVersion();
