interface FileType {
  /** The content type with which the file is sent. */
  type: string;
  /** The icon that stands for the file. */
  icon: string;
  /** Whether browsers show the file in place; everything else is kept as a download. */
  shown: boolean;
}

const shown = (icon: string, type: string): FileType => ({ type, icon, shown: true });
const kept = (icon: string): FileType => ({ type: 'application/octet-stream', icon, shown: false });

const picture = (type: string) => shown('file-picture', `image/${type}`);
const video = (type: string) => shown('file-video', `video/${type}`);
const sound = (type: string) => shown('file-sound', `audio/${type}`);
// Sent as plain text, a file is shown by browsers and nothing in it runs. A table of values would otherwise be a
// download.
const text = shown('file-text', 'text/plain; charset=utf-8');
const sheet = kept('file-sheet');
const zip = kept('file-zip');

const types: Record<string, FileType> = {
  bmp: picture('bmp'),
  gif: picture('gif'),
  jpeg: picture('jpeg'),
  jpg: picture('jpeg'),
  png: picture('png'),
  svg: picture('svg+xml'),
  tif: picture('tiff'),
  tiff: picture('tiff'),
  webp: picture('webp'),
  pdf: shown('file-pdf', 'application/pdf'),
  avi: video('x-msvideo'),
  mp4: video('mp4'),
  mpeg: video('mpeg'),
  webm: video('webm'),
  mp3: sound('mpeg'),
  wav: sound('wav'),
  weba: sound('webm'),
  csv: { ...text, icon: 'file-sheet' },
  json: text,
  txt: text,
  xml: text,
  doc: kept('file-text'),
  docx: kept('file-text'),
  ods: sheet,
  xls: sheet,
  xlsx: sheet,
  rar: zip,
  zip,
};

/** Finds the type of a file by the ending of its name. */
export function fileType(name: string): FileType {
  const end = name.slice(name.lastIndexOf('.') + 1).toLowerCase();
  return Object.hasOwn(types, end) ? types[end] : kept('file');
}
