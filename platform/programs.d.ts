declare module 'program:*' {
  /** Of the built script, for a process of its own. */
  const path: string;
  export default path;
}
