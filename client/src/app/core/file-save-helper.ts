import { type FileFailure, shell } from './shell-bridge';

const types: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.xlsx': 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
};
/** The most letters of a file's name: file systems count bytes, 255 at most, and a Persian letter takes two. */
const longestName = 100;

export class FileSaveHelper {
  /** Saves a file: as a download in browsers; in the phone's shell it is kept in the app's folder and opened. */
  static save(file: Blob | null, fileName: string): void {
    if (!file) return;
    // Names are made of what people typed: a date in a description must not become a folder.
    const ending = /\.\w{1,5}$/.exec(fileName)?.[0] ?? '';
    // Browsers would write "_" for a half-space and its like.
    const stem = fileName
      .slice(0, fileName.length - ending.length)
      .replace(/[/\\:*?"<>|\p{Cc}]/gu, '-')
      .replace(/\p{Cf}/gu, ' ');
    const name = ([...stem].slice(0, longestName).join('').trim() || 'file') + ending;
    shell()
      .openFile(new Blob([file], { type: types[ending.toLowerCase()] ?? '' }), name)
      .catch((failure: FileFailure) => alertsFor(failure, name).forEach((text) => alert(text)));
  }
}

function alertsFor(failure: FileFailure, name: string): string[] {
  switch (failure.step) {
    case 'folder':
      return [`Error resolving data folder ${failure.folder} :`, JSON.stringify(failure.error)];
    case 'write':
      return [`Error writing file ${name} :`, JSON.stringify(failure.error)];
    default:
      return [`Error status: ${failure.status} - Error message: ${failure.message}`];
  }
}
