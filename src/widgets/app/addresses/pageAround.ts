/** The shell's page that holds a screen. Only an invitation needs the rest of the address, too. */
export const pageAround = (path: string): string => /^\/(join\/.*|[\w-]*)/.exec(path)?.[0] ?? '/';
