import { useEffect, useRef, useState } from 'react';

import type { ProviderDocument, SsoChanges, SsoRecord } from '../../../protocol/singleSignOn.ts';
import { pause } from '../../../shared/pause.ts';
import { surely } from '../../../shared/requests/surely.ts';
import { holds } from '../../../shared/rules/versions.ts';
import { failureText } from '../../components/records/faults.ts';
import { findIn, useDraft } from '../../components/records/useDraft.ts';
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

export interface SsoFormProps {
  /** The provider as the list has it, or a new one. */
  listed: SsoRecord;
  getSSOs(signal?: AbortSignal): Promise<SsoRecord[]>;
  onCancel(): void;
  /** Closes the form, which takes nothing until then. */
  onSaved(): Promise<void>;
}

/** The changes to a provider, or to a new one, until the server has confirmed them. */
export function useSsoForm({ listed, getSSOs, onCancel, onSaved }: SsoFormProps) {
  const { keptWork, logger, toast } = useShell();
  const ssoService = useService(createSsoService);
  const addMode = listed._id === NEW_ID;
  const [first] = useState(() => {
    const { id, changes } = keptWork.find<BegunProvider>(BEGUN_PROVIDER) ?? {};
    return { sso: listed, changedSSO: (id === listed._id && changes) || firstChanges(listed) };
  });
  const { draft, setDraft, storeAll, hold, isSaving, isLocked } = useDraft(first, {
    find: findIn(getSSOs, addMode ? null : listed, (sso) => ({ ...first, sso })),
    join: (_, { changedSSO }, { sso }) => ({ sso, changedSSO }),
    sentOf: ({ changedSSO }) => changedSSO,
    isSure: true,
  });
  const { sso, changedSSO } = draft;
  const [opened] = useState(changedSSO);
  useEffect(() => {
    if (changedSSO === opened) return;
    const changes = changeText(changedSSO, 'metadata', 'oidcSecretId', undefined);
    keptWork.keep(BEGUN_PROVIDER, { id: sso._id, changes } satisfies BegunProvider);
  }, [changedSSO, opened, keptWork, sso._id]);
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
    ...draft,
    shown: withChanges(sso, changedSSO),
    isSaving,
    isLocked,
    canFetch: Boolean(metadataAddress) && !fetchedMetadata && !isSaving,
    change(how: (changes: SsoChanges) => SsoChanges) {
      const next = how(changedSSO);
      if (shownText(sso, next, 'metadata', 'idpMetadata') !== metadataAddress) stopFetching();
      setDraft({ sso, changedSSO: next });
    },
    /** `isWhole`: nothing is wrong with the changes, and nothing is missing. */
    async save(isWhole: (changes: SsoChanges) => boolean) {
      const send = async ({ changedSSO }: typeof draft) => {
        const changes = trimmed(changedSSO);
        if (!addMode) return saveChanges(changes);
        const { _id, ...made } = withChanges(sso, changes);
        return saveOnce(made.metadata.name, (id) =>
          id ? ssoService.saveChangedSSO(id, made) : ssoService.saveCreatedSSO(made),
        );
      };
      await hold(async () => {
        if (!addMode && Object.keys(changedSSO).length === 0) return onCancel();
        // A document still on its way comes too late to be saved.
        if (fetching.current) stopFetching();
        try {
          const isStored = await storeAll(send, ({ changedSSO }) => {
            if (isWhole(changedSSO)) return true;
            toast.show({ text: 'general.label.errorFillRequiredFields', type: 'error' });
            return false;
          });
          if (!isStored || !isOpen.current) return;
          keptWork.drop(BEGUN_PROVIDER);
          toast.show({ text: `admin.sso.confirm.${addMode ? 'created' : 'updated'}SSO`, type: 'success' });
          if (!addMode) await pause(SETTLING_TIME);
          if (isOpen.current) await onSaved();
        } catch (error) {
          fail(error, 'admin.sso.error.saveSSO');
        }
      });
    },
    async readMetadata() {
      const { signal } = (fetching.current = new AbortController());
      setFetchedMetadata(true);
      try {
        const { error, ...found } = await ssoService.readMetadataFromURL(metadataAddress, signal);
        if (error) throw new Error(error);
        setDraft((before) => ({ ...before, changedSSO: takeOver(before.changedSSO, found) }));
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
