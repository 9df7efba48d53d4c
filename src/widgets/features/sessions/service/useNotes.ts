import { useEffect } from 'react';

import type { CallInformation, ServiceInvitation } from '../../../../protocol/calls.ts';
import { useWidgets } from '../../../app/useWidgets.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';

export interface KeptNotes {
  callInformation: CallInformation;
  invitations: ServiceInvitation[];
  /** What the link had brought along when they were written. */
  refdata: string | null;
}

export const KEPT_NOTES = 'service session';
const NOBODY: ServiceInvitation[] = [];

/** Notes from another system's link, which may write JSON with apostrophes to keep its own quotes. */
function readReferral(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return JSON.parse(text.replaceAll("'", '"'));
  }
}

/** What is written about the session, and who is asked in, outlives the screen until the session begins. */
export function useNotes(refdata: string | null): void {
  const { widgetsStore, createLogger, keptWork } = useWidgets();

  useEffect(() => {
    const { dispatch, getState } = widgetsStore;
    const { action } = remoteServiceSlice;
    const life = new AbortController();
    const kept = keptWork.find<KeptNotes>(KEPT_NOTES);
    if (kept && (!refdata || refdata === kept.refdata)) {
      dispatch(action('REMOTE_SERVICE/SET_DATA_FROM_URL', kept.callInformation));
      // After a look at the other tab the form still has its invitations, also those that weren't kept.
      if (remoteServiceSlice.of(getState()).invitations.length === 0)
        dispatch(action('REMOTE_SERVICE/SET_INVITATIONS', kept.invitations ?? []));
    } else if (refdata) {
      try {
        dispatch(action('REMOTE_SERVICE/SET_DATA_FROM_URL', readReferral(refdata)));
      } catch (error) {
        createLogger('Provide-Service').error('Could not parse referral data.', error);
      }
    }

    const read = (): KeptNotes | null => {
      const { callInformation, establishingConnection, ...form } = remoteServiceSlice.of(getState());
      // The session may begin after this screen has gone. Its guests must not be kept for the next one.
      const invitations = establishingConnection ? NOBODY : form.invitations;
      const { tags, title, description } = callInformation;
      const isBegun = [tags, invitations, title.trim(), description.trim()].some(({ length }) => length > 0);
      return isBegun ? { callInformation, invitations, refdata } : null;
    };
    keptWork.follow(KEPT_NOTES, read, life);
    return () => life.abort();
  }, [widgetsStore, createLogger, keptWork, refdata]);
}
