import { useEffect, useEffectEvent, useState } from 'react';

import type { ContactRecord } from '../../../protocol/contacts.ts';
import { useShell } from '../../core/useShell.ts';

/** The user's contacts; none until they have come. */
export function useContacts(onFailure = () => {}) {
  const { http, logger } = useShell();
  const [contacts, setContacts] = useState<readonly ContactRecord[]>([]);
  const fail = useEffectEvent(onFailure);

  useEffect(() => {
    const life = new AbortController();
    const { signal } = life;
    http
      .call('GET /api/users/me/contacts/', { signal })
      .then((known) => setContacts(known.filter((contact) => contact?._id)))
      .catch((error: unknown) => {
        if (signal.aborted) return;
        logger.error('Chat:', error);
        fail();
      });
    return () => life.abort();
  }, [http, logger]);

  return contacts;
}
