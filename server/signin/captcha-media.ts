import { createCanvas, GlobalFonts } from '@napi-rs/canvas';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import type { Language } from '../http/calls';

// The machine may have no fonts at all.
const fonts = ['Bold', 'Medium'].map((weight) => {
  const file = new URL(import.meta.resolve(`vazirmatn/fonts/ttf/Vazirmatn-${weight}.ttf`));
  GlobalFonts.registerFromPath(fileURLToPath(file), `Captcha ${weight}`);
  return `Captcha ${weight}`;
});

const [width, height] = [200, 70];
const random = (from: number, to: number) => from + Math.random() * (to - from);
/** Shades of the brand's blue, the same for digits and curves: no filter of colours parts them. */
const colour = () => `hsl(213 36% ${random(26, 42)}%)`;

/** The digits as a picture for people: each turned and skewed, under curves that join them. */
export function drawCaptcha(digits: string): string {
  const canvas = createCanvas(width, height);
  const context = canvas.getContext('2d');
  context.fillStyle = '#f5f7fa';
  context.fillRect(0, 0, width, height);
  context.textAlign = 'center';
  context.textBaseline = 'middle';
  const step = width / (digits.length + 0.6);
  [...digits].forEach((digit, index) => {
    context.setTransform(1, random(-0.3, 0.3), random(-0.4, 0.4), 1, step * (index + 0.8), height / 2 + random(-6, 6));
    context.rotate(random(-0.25, 0.25));
    context.font = `${random(38, 50)}px '${fonts[Number(Math.random() < 0.5)]}'`;
    context.fillStyle = colour();
    context.fillText(digit, 0, 0);
  });
  context.resetTransform();
  for (let line = 0; line < 4; line++) {
    context.beginPath();
    context.moveTo(0, random(0, height));
    context.bezierCurveTo(width / 3, random(0, height), (width * 2) / 3, random(0, height), width, random(0, height));
    context.strokeStyle = colour();
    context.lineWidth = random(1, 2.5);
    context.stroke();
  }
  return canvas.toDataURL('image/webp', 60);
}

const headerLength = 44;
const recordings = new Map<string, Buffer>();

function recording(language: Language, digit: string): Buffer {
  const name = `${language}-${digit}.wav`;
  let file = recordings.get(name);
  if (!file) recordings.set(name, (file = readFileSync(join('server/signin/sounds', name))));
  return file;
}

/**
 * The digits as speech: the recordings of single digits behind one header. Each time they are spoken faster or slower,
 * louder or lower, and over noise, or a script would know them by their bytes.
 */
export function speakCaptcha(digits: string, language: Language): Buffer {
  const files = [...digits].map((digit) => recording(language, digit));
  const samples = files.flatMap((file) => [...varied(file), ...new Array<number>(pause()).fill(0)]);
  const sound = Buffer.alloc(samples.length * 2);
  samples.forEach((sample, index) => sound.writeInt16LE(Math.round(sample + random(-noise, noise)), index * 2));
  const header = Buffer.from(files[0].subarray(0, headerLength));
  header.writeUInt32LE(sound.length + headerLength - 8, 4);
  header.writeUInt32LE(sound.length, headerLength - 4);
  return Buffer.concat([header, sound]);
}

/** The greatest sample of the noise; those of speech reach 32,767. */
const noise = 600;
/** Around half a second between two digits, at 22,050 samples a second. */
const pause = () => Math.round(random(8_000, 14_000));

/** The samples of a recording, at another speed and loudness. */
function varied(file: Buffer): number[] {
  const [speed, loudness] = [random(0.88, 1.12), random(0.6, 0.95)];
  const length = Math.floor((file.length - headerLength) / 2 / speed);
  return Array.from({ length }, (_, index) => {
    const sample = Math.floor(index * speed);
    return file.readInt16LE(headerLength + sample * 2) * loudness;
  });
}
