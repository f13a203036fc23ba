/** The pages by their address. Each file shows one control in all its states. */
export const pages = {
  buttons: () => import('./buttons.page'),
  icons: () => import('./icons.page'),
};
