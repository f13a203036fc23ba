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

/** Ten thousands of rows: packed for those who accept that, as `unpack` gives them for everybody else. */
export class PackedAnswer {
  constructor(
    /** As a buffer it is JSON already: the database writes rows faster than it hands them over. */
    private readonly packed: object,
    private readonly unpack: (packed: any) => unknown,
  ) {}

  for(accepted = ''): unknown {
    if (accepted.includes(packedType)) return this.packed;
    return this.unpack(Buffer.isBuffer(this.packed) ? JSON.parse(String(this.packed)) : this.packed);
  }
}
