import { createContext, useContext } from 'react';

import type { Shell } from './shell.ts';

export const ShellContext = createContext<Shell | null>(null);

export function useShell(): Shell {
  const shell = useContext(ShellContext);
  if (!shell) throw new Error('A screen of the shell stands outside its ShellContext.');
  return shell;
}

/** The one service that `create` makes for this shell. */
export function useService<Service>(create: (shell: Shell) => Service): Service {
  return useShell().service(create);
}
