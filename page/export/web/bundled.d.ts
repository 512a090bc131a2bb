/** See `scripts/bundle-as-text.mjs`. */
declare module '*?bundled' {
  const text: string;
  export default text;
}
