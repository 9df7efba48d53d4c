import { useEffect, useState } from 'react';

import type { SsoProvider } from '../../../protocol/user.ts';
import { useShell } from '../../core/useShell.ts';

interface Providers {
  /** Takes the place of the form where nobody may sign in with a password. */
  main?: SsoProvider;
  others: SsoProvider[];
}

/** Where else one can sign in; null until it is known. Until the server tells, there is the password. */
export function useProviders(): Providers | null {
  const { auth, http, logger } = useShell();
  const [providers, setProviders] = useState<Providers | null>(null);

  useEffect(() => {
    const life = new AbortController();
    const makeDo = (error: unknown) => {
      logger.error(error);
      setProviders({ others: [] });
    };
    http.insist(auth.getActiveSSOs, { signal: life.signal, onRetry: makeDo }).then(
      (answer) => {
        // A server without any may leave them out.
        const all = answer?.ssos || [];
        const [main, ...others] = all;
        setProviders(answer?.onlySSO && main ? { main, others } : { others: all });
      },
      (error) => life.signal.aborted || makeDo(error),
    );
    return () => life.abort();
  }, [auth, http, logger]);

  return providers;
}
