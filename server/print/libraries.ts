import { createRequire } from 'node:module';
import type { Font } from './marks';

/* The libraries are loaded with the first print that needs them: each would delay the server's start. */
const load = createRequire(import.meta.url);

const naskh = '@expo-google-fonts/noto-naskh-arabic';
const fontFiles: Record<Font, string> = {
  regular: 'vazirmatn/fonts/ttf/Vazirmatn-Regular.ttf',
  bold: 'vazirmatn/fonts/ttf/Vazirmatn-Bold.ttf',
  black: 'vazirmatn/fonts/ttf/Vazirmatn-Black.ttf',
  serif: `${naskh}/400Regular/NotoNaskhArabic_400Regular.ttf`,
  serifBold: `${naskh}/700Bold/NotoNaskhArabic_700Bold.ttf`,
  display: '@expo-google-fonts/lalezar/Lalezar_400Regular.ttf',
};
const fontFile = (font: Font) => load.resolve(fontFiles[font]);

let loaded: typeof import('@napi-rs/canvas') | undefined;

export function canvasLibrary() {
  if (loaded) return loaded;
  loaded = load('@napi-rs/canvas') as typeof import('@napi-rs/canvas');
  // Each file gets a name of its own: two weights under one name both print bold.
  for (const font of Object.keys(fontFiles) as Font[])
    loaded.GlobalFonts.registerFromPath(fontFile(font), `Print ${font}`);
  return loaded;
}

/** The font in the form of CSS. A pixel of the PDF's canvas is a point. */
export const cssFont = (font: Font, size: number, italic = false) =>
  `${italic ? 'italic ' : ''}${size}px "Print ${font}", "Print regular"`;

/**
 * Alternate letters have no text in a PDF: it could be neither searched nor copied. So they are drawn only where the
 * business wants complex script; words are always measured without them, which is hardly wider.
 */
export const fontFeatures = '"calt" 0, "liga" 0';

export const barcodeLibrary = () => load('bwip-js') as typeof import('bwip-js/node');
