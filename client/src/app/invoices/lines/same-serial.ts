/** Whether two serial numbers name the same piece: small and capital letters count alike. */
export const isSameSerial = (one: string, other: string) => one.toLowerCase() === other.toLowerCase();
