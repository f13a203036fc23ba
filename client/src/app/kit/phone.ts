/** Whether the mobile layout was chosen at the start. */
export const isPhone = () => document.body.classList.contains('app-mobile');
