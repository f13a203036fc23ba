import { Pipe, type PipeTransform } from '@angular/core';
import { fileSize } from './file-size';

/** A number of bytes as people read it; with the flag it keeps its order inside Persian text. */
@Pipe({ name: 'fileSize' })
export class FileSizePipe implements PipeTransform {
  transform(value: unknown, leftToRight = false): unknown {
    return typeof value === 'number' ? (leftToRight ? '\u200e' : '') + fileSize(value) : value;
  }
}
