/** The pages by their address. Each file shows one control in all its states. */
export const pages = {
  // Each value is a function, so a page's module is loaded when its entry is called and not when
  // this map is read.
  dates: () => import('./dates.page'),
  'further-editors': () => import('./further-editors.page'),
  editors: () => import('./editors.page'),
  buttons: () => import('./buttons.page'),
  lists: () => import('./lists.page'),
  popover: () => import('./popover.page'),
  tabs: () => import('./tabs.page'),
  menus: () => import('./menus.page'),
  messages: () => import('./messages.page'),
  popup: () => import('./popup.page'),
  'editable-grid': () => import('./editable-grid.page'),
  // The promise gives the module, with the page class under `default`.
  grid: () => import('./grid.page'),
  selects: () => import('./selects.page'),
  icons: () => import('./icons.page'),
  list: () => import('./list.page'),
  tree: () => import('./tree.page'),
};
