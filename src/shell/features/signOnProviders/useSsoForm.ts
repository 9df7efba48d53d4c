import { useEffect, useRef, useState } from 'react';

import type { ProviderDocument, SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { pause } from '../../../shared/pause.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { holds } from '../../../shared/rules/versions.ts';
import { failureText } from '../../components/records/faults.ts';
import { useSaveOnce } from '../../components/records/useSaveOnce.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { changeText, firstChanges, NEW_ID, shownText, trimmed, withChanges } from './rules.ts';
import { createSsoService } from './ssoService.ts';

/** The server lists a change only a moment after it has confirmed it. */
const SETTLING_TIME = 500;

/** The name under which it is kept. */
export const BEGUN_PROVIDER = 'sign-on-provider';

export interface BegunProvider {
  /** The id of the provider that is edited. */
  id: string;
  /** The changes without the secret, which belongs on no device. */
  changes: SsoChanges;
}

/** What a provider's document says, in its fields. */
function takeOver(changes: SsoChanges, { entity, publicCert, entryPoint }: ProviderDocument): SsoChanges {
  const named = entity ? changeText(changes, 'metadata', 'entityID', entity) : changes;
  const signed = publicCert ? changeText(named, 'metadata', 'publicIDPCert', publicCert) : named;
  return entryPoint ? changeText(signed, 'options', 'entryPoint', entryPoint) : signed;
}

interface SsoFormOptions {
  /** Of the draft: waits for the line, and brings nothing once the form has closed. */
  latest(): Promise<SsoRecord | undefined>;
  /** Whether nothing is wrong with the changes, and nothing is missing. */
  isWhole(changes: SsoChanges): boolean;
  onCancel(): void;
  onSaved(): void;
}

/** The changes to a provider, or to a new one, until the server has confirmed them. */
export function useSsoForm(sso: SsoRecord, { latest, isWhole, onCancel, onSaved }: SsoFormOptions) {
  const { keptWork, line, logger, toast } = useShell();
  const ssoService = useService(createSsoService);
  const addMode = sso._id === NEW_ID;
  const [first] = useState(() => {
    const { id, changes } = keptWork.find<BegunProvider>(BEGUN_PROVIDER) ?? {};
    return (id === sso._id && changes) || firstChanges(sso);
  });
  const [changedSSO, setChangedSSO] = useState(first);
  /** As it is drawn now: somebody may go on writing while a save waits for the line. */
  const newest = useRef(first);
  useEffect(() => {
    newest.current = changedSSO;
    if (changedSSO === first) return;
    const changes = changeText(changedSSO, 'metadata', 'oidcSecretId', undefined);
    keptWork.keep(BEGUN_PROVIDER, { id: sso._id, changes } satisfies BegunProvider);
  }, [changedSSO, first, keptWork, sso._id]);
  const saveOnce = useSaveOnce(addMode ? ssoService.getSSOs : undefined, ({ metadata }) => metadata?.name);
  /** True until the address of the document is edited again. */
  const [fetchedMetadata, setFetchedMetadata] = useState(false);
  const fetching = useRef<AbortController>(null);
  /** Without a line, a save can be cancelled. Its end must not close or empty the form that is open by then. */
  const isOpen = useRef(false);
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
      fetching.current?.abort();
    };
  }, []);
  const [isBusy, setBusy] = useState(false);
  const metadataAddress = shownText(sso, changedSSO, 'metadata', 'idpMetadata');

  const fail = (error: unknown, text: string) => {
    logger.error(error);
    toast.show({ text: failureText(error, text), type: 'error' });
  };

  const stopFetching = () => {
    fetching.current?.abort();
    fetching.current = null;
    setFetchedMetadata(false);
  };

  const saveChanges = (sent: SsoChanges) =>
    surely(() => ssoService.saveChangedSSO(sso._id, sent), {
      async find(signal) {
        // No server tells the secret. What came with it shows whether it arrived.
        const changes = changeText(sent, 'metadata', 'oidcSecretId', undefined);
        const stored = (await ssoService.getSSOs(signal)).find(({ _id }) => _id === sso._id);
        return stored && Object.keys(changes).length > 0 ? holds(stored, changes) : null;
      },
    });

  return {
    addMode,
    changedSSO,
    shown: withChanges(sso, changedSSO),
    isBusy,
    canFetch: Boolean(metadataAddress) && !fetchedMetadata && !isBusy,
    change(how: (changes: SsoChanges) => SsoChanges) {
      // The form closes when it is saved, and what came later would be gone without a word.
      if (isBusy && line.isUp.get()) return;
      const next = how(changedSSO);
      if (shownText(sso, next, 'metadata', 'idpMetadata') !== metadataAddress) stopFetching();
      setChangedSSO(next);
    },
    async save() {
      if (isBusy) return;
      if (!addMode && Object.keys(changedSSO).length === 0) return onCancel();
      setBusy(true);
      // A document still on its way comes too late to be saved.
      if (fetching.current) stopFetching();
      try {
        let changes: SsoChanges | undefined;
        while (changes !== newest.current) {
          if (!(await latest())) return setBusy(false);
          changes = newest.current;
          if (!isWhole(changes)) {
            toast.show({ text: 'general.label.errorFillRequiredFields', type: 'error' });
            return setBusy(false);
          }
          if (addMode) {
            const { _id, ...made } = withChanges(sso, trimmed(changes));
            await saveOnce(made.metadata.name, (id) =>
              id ? ssoService.saveChangedSSO(id, made) : ssoService.saveCreatedSSO(made),
            );
          } else await saveChanges(trimmed(changes));
        }
        if (!isOpen.current) return;
        keptWork.drop(BEGUN_PROVIDER);
        toast.show({ text: `admin.sso.confirm.${addMode ? 'created' : 'updated'}SSO`, type: 'success' });
        if (!addMode) await pause(SETTLING_TIME);
        if (isOpen.current) onSaved();
      } catch (error) {
        if (!isOpen.current) return;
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
      fetching.current = null;
    },
  };
}
