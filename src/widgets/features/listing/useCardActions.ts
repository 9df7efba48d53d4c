import { useCallback, useEffect, useRef, useState } from 'react';

import { useTexts } from '../../app/useWidgets.ts';

export interface Message {
  title: string;
  content: string;
}

/** What the actions of a page with cards need: which cards wait for the server, and how a request has ended. */
export function useCardActions() {
  const t = useTexts();
  const [busyIds, setBusyIds] = useState<string[]>([]);
  const [message, setMessage] = useState<Message>();

  /** Ends with the page. */
  const visit = useRef<AbortSignal>(undefined);
  useEffect(() => {
    const life = new AbortController();
    visit.current = life.signal;
    return () => life.abort();
  }, []);

  return {
    busyIds,
    visit,
    waitFor: useCallback(async <Answer>(id: string, request: Promise<Answer>) => {
      setBusyIds((ids) => [...ids, id]);
      return request.finally(() => setBusyIds((ids) => ids.filter((other) => other !== id)));
    }, []),
    tell: setMessage,
    /** What an `InfoDialog` takes, while there is something to tell. */
    message: message && {
      ...message,
      open: true,
      agreeText: t('instructions.main.popup.deleteFail.button.confirm'),
      onClose: () => setMessage(undefined),
    },
  };
}
