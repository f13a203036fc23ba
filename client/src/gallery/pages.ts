/** The pages by their address. Each file shows one control in all its states. */
export const pages = {
  editors: () => import('./editors.page'),
  buttons: () => import('./buttons.page'),
  icons: () => import('./icons.page'),
};
