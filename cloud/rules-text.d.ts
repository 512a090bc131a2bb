/** Access rules are built in as text. */
declare module '*.rules' {
  const text: string;
  export default text;
}
