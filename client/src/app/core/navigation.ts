/** The page's own way to another address, until the app with its router is there. */
let navigate = (address: string): unknown => location.assign(address);

/** Opens an address of the app, from places that the first page carries and that must do without the router. */
export function openAddress(address: string): void {
  navigate(address);
}

export function navigateBy(way: (address: string) => unknown): void {
  navigate = way;
}
