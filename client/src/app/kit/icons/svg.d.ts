/** The build hands over SVG files as their text. */
declare module '*.svg' {
  const markup: string;
  export default markup;
}
