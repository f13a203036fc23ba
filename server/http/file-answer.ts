import type { Readable } from 'node:stream';

/** An answer that is a file and not JSON. With a name the browser keeps it as a download. */
export class FileAnswer {
  constructor(
    readonly content: Buffer | Readable,
    readonly type: string,
    readonly name?: string,
  ) {}
}

/** An answer that is JSON already: the database writes ten thousands of rows faster than they are handed over. */
export class WrittenAnswer {
  constructor(readonly json: Buffer) {}
}
