import { useEffect, useRef, useState } from 'react';

import type { ProviderDocument, SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { pause } from '../../../shared/pause.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { changeText, firstChanges, NEW_ID, shownText, withChanges } from './rules.ts';
import { createSsoService } from './ssoService.ts';

/** The server lists a change only a moment after it has confirmed it. */
const SETTLING_TIME = 500;

/** What a provider's document says, in its fields. */
function takeOver(changes: SsoChanges, { entity, publicCert, entryPoint }: ProviderDocument): SsoChanges {
  const named = entity ? changeText(changes, 'metadata', 'entityID', entity) : changes;
  const signed = publicCert ? changeText(named, 'metadata', 'publicIDPCert', publicCert) : named;
  return entryPoint ? changeText(signed, 'options', 'entryPoint', entryPoint) : signed;
}

/** The changes to a provider, or to a new one, until the server has confirmed them. */
export function useSsoForm(sso: SsoRecord, { onCancel, onSaved }: { onCancel(): void; onSaved(): void }) {
  const { logger, toast } = useShell();
  const ssoService = useService(createSsoService);
  const addMode = sso._id === NEW_ID;
  const [changedSSO, setChangedSSO] = useState(() => firstChanges(sso));
  /** Until the address of the document is edited again. */
  const [fetchedMetadata, setFetchedMetadata] = useState(false);
  const fetching = useRef<AbortController>(null);
  useEffect(() => () => fetching.current?.abort(), []);
  const [isBusy, setBusy] = useState(false);
  const metadataAddress = shownText(sso, changedSSO, 'metadata', 'idpMetadata');

  const fail = (error: unknown, text: string) => {
    logger.error(error);
    toast.show({ text, type: 'error' });
  };

  return {
    addMode,
    changedSSO,
    shown: withChanges(sso, changedSSO),
    isBusy,
    canFetch: Boolean(metadataAddress) && !fetchedMetadata,
    change(how: (changes: SsoChanges) => SsoChanges) {
      const next = how(changedSSO);
      if (shownText(sso, next, 'metadata', 'idpMetadata') !== metadataAddress) {
        fetching.current?.abort();
        setFetchedMetadata(false);
      }
      setChangedSSO(next);
    },
    async save() {
      if (isBusy) return;
      if (!addMode && Object.keys(changedSSO).length === 0) return onCancel();
      setBusy(true);
      try {
        if (addMode) await ssoService.saveCreatedSSO(withChanges(sso, changedSSO));
        else await ssoService.saveChangedSSO(sso._id, changedSSO);
        toast.show({ text: `admin.sso.confirm.${addMode ? 'created' : 'updated'}SSO`, type: 'success' });
        if (!addMode) await pause(SETTLING_TIME);
        onSaved();
      } catch (error) {
        fail(error, 'admin.sso.error.saveSSO');
        setBusy(false);
      }
    },
    async readMetadata() {
      const { signal } = (fetching.current = new AbortController());
      setFetchedMetadata(true);
      try {
        const { error, ...found } = await ssoService.readMetadataFromURL(metadataAddress, signal);
        if (error) throw new Error(error);
        setChangedSSO((before) => takeOver(before, found));
        toast.show({ text: 'admin.sso.confirm.metadataSuccessful', type: 'success' });
      } catch (error) {
        if (signal.aborted) return;
        // The server's own words stand as they came.
        const isTold = error instanceof Error && error.constructor === Error;
        fail(error, isTold ? error.message : 'general.label.error');
        setFetchedMetadata(false);
      }
    },
  };
}
