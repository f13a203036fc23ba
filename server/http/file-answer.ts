import type { Readable } from 'node:stream';
import { packedType } from '../../common/packed-type';

/** An answer that is a file and not JSON. With a name the browser keeps it as a download. */
export class FileAnswer {
  constructor(
    readonly content: Buffer | Readable,
    readonly type: string,
    readonly name?: string,
  ) {}
}

/**
 * An answer of ten thousands of rows. It goes out packed to those who accept that, and as `unpack` makes it to all
 * others.
 */
export class PackedAnswer {
  constructor(
    /** As a buffer the rows are JSON already: the database writes them faster than it hands them over. */
    private readonly packed: object,
    private readonly unpack: (packed: any) => unknown,
  ) {}

  for(accepted = ''): unknown {
    if (accepted.includes(packedType)) return this.packed;
    return this.unpack(Buffer.isBuffer(this.packed) ? JSON.parse(String(this.packed)) : this.packed);
  }
}
