import { environment } from '../environment';
import { fill, type Json } from './model';

const pictures = /\.(bmp|jpe?g|gif|png|tiff?|webp)$/i;
const documents = /\.(pdf|avi|csv|json|mp3|mp4|mpeg|svg|wav|weba|webm|xml|txt)$/i;

/** A file that is attached to a record. */
export class ArchiveFile {
  id = 0;
  /** The file's name in the list of one record, the record's title in the archive; null when the record was deleted. */
  title: string | null = '';
  fileName = '';
  size = 0;
  thumbUrl = '';
  /** The address of an icon for the file's type; "/16" behind it gives the small one. */
  mimeUrl = '';
  /** The file's address; empty for those who may not open it. */
  url = '';
  createDateTime?: Date;
  project?: string;
  deleting = false;
  uploading = false;
  /** The percentage of an upload that has left; null while the server is at work. */
  sent: number | null = 0;

  constructor(json?: Json) {
    fill(this, json, { dates: ['createDateTime'] });
    if (!json) return;
    for (const address of ['thumbUrl', 'mimeUrl', 'url'] as const) {
      if (this[address]) this[address] = environment.api + this[address];
    }
  }

  /** The day without its time, by which lists filter. */
  get createDate(): Date | undefined {
    return this.createDateTime && new Date(this.createDateTime.toDateString());
  }

  isImage(): boolean {
    return pictures.test(this.fileName);
  }

  /** Whether browsers show the file in a frame. */
  isFile(): boolean {
    return documents.test(this.fileName);
  }

  isPdf(): boolean {
    return /\.pdf$/i.test(this.fileName);
  }
}

const percent = (part: number, whole: number) => Math.round((10000 * part) / whole) / 100;

/** The space that a business has for its files, in bytes. */
export class ArchiveInfo {
  size = 0;
  used = 0;
  count = 0;
  /** The bytes that are free; below 0 when more is used than was granted. */
  free = 0;

  constructor(json?: Json) {
    fill(this, json);
  }

  get usedPercent(): number {
    return Math.min(percent(this.used, this.size), 100);
  }

  get freePercent(): number {
    return Math.max(percent(this.free, this.size), 0);
  }

  /** Counts a file that was deleted. */
  remove({ size }: ArchiveFile): void {
    this.count--;
    this.used -= size;
    this.free += size;
  }
}

export class ArchiveData {
  files: ArchiveFile[] = [];
  info = new ArchiveInfo();

  constructor(json?: Json) {
    fill(this, json, { lists: { files: ArchiveFile }, parts: { info: ArchiveInfo } });
  }
}
