declare module 'program:*' {
  /** The path of the built script, which runs in a process of its own. */
  const path: string;
  export default path;
}
