const units: [size: number, name: string][] = [
  [1024 ** 3, 'GB'],
  [1024 ** 2, 'MB'],
  [1024, 'KB'],
];

/** A number of bytes as people read it: "1.5 MB". */
export function fileSize(bytes: number): string {
  const unit = units.find(([size]) => bytes >= size);
  return unit ? `${Math.round((bytes / unit[0]) * 10) / 10} ${unit[1]}` : `${bytes} Bytes`;
}
