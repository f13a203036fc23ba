import { translator } from '@common/localization/translator';

const units: [size: number, name: string][] = [
  [1024 ** 3, 'GB'],
  [1024 ** 2, 'MB'],
  [1024, 'KB'],
];

/** A number of bytes as people read it: "1.5 MB", with the units of the language. */
export function fileSize(bytes: number): string {
  const unit = units.find(([size]) => bytes >= size);
  const [size, name] = unit ?? [1, 'Bytes'];
  return `${Math.round((bytes / size) * 10) / 10} ${translator().translate(name)}`;
}
