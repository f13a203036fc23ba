/** The content of a data address, such as the camera's picture. */
export function blobOf(address: string): Blob {
  const [head, data] = address.split(',');
  const bytes = Uint8Array.from(atob(data), (letter) => letter.charCodeAt(0));
  return new Blob([bytes], { type: /:(.*?);/.exec(head)?.[1] });
}
