import { byKeys } from '@core/scanned-keys';

/**
 * Whether two serial numbers name the same piece: small and capital letters count alike, and so does what a scanner has
 * written in Persian letters.
 */
export const isSameSerial = (one: string, other: string) => byKeys(one).toLowerCase() === byKeys(other).toLowerCase();
