import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { instructionRunActions } from './runSlice.ts';

/** Others may change an instruction while it is followed: it is read again at each `place`, and once the line is back. */
export function useNewestText(id: string, place?: string): void {
  const { restClient, widgetsStore } = useWidgets();
  const isLineUp = useValue(useKit().isLineUp);
  const [asked, setAsked] = useState(place);
  const [answered, setAnswered] = useState<string>();
  // On a slow line a step may be left before the answer: it counts for the next one, too.
  if (place !== asked && (asked === undefined || answered === asked)) setAsked(place);
  useEffect(() => {
    if (asked === undefined || !isLineUp) return;
    const life = new AbortController();
    restClient
      .call('GET /api/instructions/:id', { id, signal: life.signal })
      .then(
        (newest) => life.signal.aborted || widgetsStore.dispatch(instructionRunActions.renew(newest)),
        // Without an answer it goes on as it is.
        () => {},
      )
      .finally(() => life.signal.aborted || setAnswered(asked));
    return () => life.abort();
  }, [restClient, widgetsStore, id, asked, isLineUp]);
}
