/** Styles read as text. */
declare module '*.css' {
  const styles: string;
  export default styles;
}
