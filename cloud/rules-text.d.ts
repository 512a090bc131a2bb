/** Rules files are bundled as text. */
declare module '*.rules' {
  const text: string;
  export default text;
}
