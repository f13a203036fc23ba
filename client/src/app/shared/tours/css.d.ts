/** The build hands over these styles as text. */
declare module '*.css' {
  const styles: string;
  export default styles;
}
