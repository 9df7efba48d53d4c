import { useEffect, useState } from 'react';

import type { SsoProvider } from '../../../protocol/user.ts';
import { useShell } from '../../core/useShell.ts';

interface Providers {
  /** Takes the place of the form where nobody may sign in with a password. */
  main?: SsoProvider;
  others: SsoProvider[];
}

/** Where else one can sign in; null until it is known. A server that doesn't tell leaves the password. */
export function useProviders(): Providers | null {
  const { auth, logger } = useShell();
  const [providers, setProviders] = useState<Providers | null>(null);

  useEffect(() => {
    auth.getActiveSSOs().then(
      ({ ssos = [], onlySSO }) => {
        const [main, ...others] = ssos;
        setProviders(onlySSO && main ? { main, others } : { others: ssos });
      },
      (error) => {
        logger.error(error);
        setProviders({ others: [] });
      },
    );
  }, [auth, logger]);

  return providers;
}
