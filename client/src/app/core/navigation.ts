/** Opens another address in the page's own way, until the app with its router is there. */
let navigate = (address: string): unknown => location.assign(address);

/**
 * Opens an address of the app, from places that the first page carries and that must do without the router. It fails when
 * the screen can't be fetched, of which the user has been told.
 */
export async function openAddress(address: string): Promise<void> {
  await navigate(address);
}

export function navigateBy(way: (address: string) => unknown): void {
  navigate = way;
}
