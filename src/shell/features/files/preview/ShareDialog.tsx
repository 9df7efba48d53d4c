import { useMemo, useState } from 'react';

import type { ContactRecord } from '../../../../protocol/contacts.ts';
import type { FileRecord } from '../../../../protocol/files.ts';
import { statusOf } from '../../../../shared/requests/RequestError.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';
import { DialogFrame } from '../../../../ui/dialogs/DialogFrame.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { SaveActions } from '../../../components/records/SaveActions.tsx';
import { useContacts } from '../../../components/records/useContacts.ts';
import { useDraft } from '../../../components/records/useDraft.ts';
import { useCallEnd } from '../../../components/useCallEnd.ts';
import type { DialogProps } from '../../../core/overlays/dialogs.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

import './preview.css';

const byName = (one: ContactRecord, other: ContactRecord) => (one.name ?? '').localeCompare(other.name ?? '');

const sharingOf = ({ metadata }: FileRecord) => ({ ticked: metadata?.sharedWith?.map(String) ?? [] });

export default function ShareDialog({ locals: { file }, close, cancel }: DialogProps<{ file: FileRecord }>) {
  const { http, logger, toast } = useShell();
  const t = useTexts();
  const { records: contacts, retry } = useContacts();
  /** A 404 doesn't tell of a deletion: 3D models are shared here, too, and a server may keep them elsewhere. */
  const find = async (signal?: AbortSignal) => {
    const now = await http.call('GET /api/files/info/:id', { id: file._id, signal });
    // The file would seem unshared, and the next save would make that true.
    if (!now?.metadata) throw new Error('The answer does not tell who has the file.');
    return sharingOf(now);
  };
  const { draft, setDraft, hasChanged, storeAll, hold, isSaving } = useDraft(sharingOf(file), { find });
  const { ticked } = draft;
  const [search, setSearch] = useState('');
  const known = useMemo(() => (Array.isArray(contacts) ? contacts.toSorted(byName) : undefined), [contacts]);
  const found = known?.filter(({ name, email }) => hasText([name, email], search)) ?? [];
  useCallEnd(() => hasChanged() || close());

  async function share() {
    if (!known) return;
    try {
      let shared = file;
      const isShared = await storeAll(({ ticked }) => {
        // Also the members of its call who are no contacts, and so have no box here.
        shared = { ...file, metadata: { ...file.metadata, sharedWith: ticked } };
        return http.call('PUT /api/files/:id', { id: file._id, body: shared });
      });
      if (!isShared) return;
      // A list below a preview is not loaded again, and would offer the old ticks.
      Object.assign(file, shared);
      close();
    } catch (error) {
      logger.error(error);
      const isGone = statusOf(error) === 404;
      const text = isGone ? 'general.label.deletedMeanwhile' : 'dialog.filemanager.shareFile.error.notShared';
      toast.show({ text, type: 'error' });
    }
  }

  const toggle = (id: string) =>
    setDraft({ ticked: ticked.includes(id) ? ticked.filter((other) => other !== id) : [...ticked, id] });

  const actions = (
    <SaveActions
      isSaving={isSaving}
      canSave={known !== undefined}
      saveText={t('general.button.share')}
      onSave={() => hold(share)}
      onCancel={cancel}
    />
  );
  return (
    <DialogFrame
      title={`${t('dialog.filemanager.shareFile.text.sharingOptions')}: ${file.filename}`}
      className="file-share"
      actions={actions}
      onClose={cancel}
    >
      <SearchBar
        value={search}
        onChange={setSearch}
        placeholder={t('dialog.filemanager.shareFile.label.searchForNames')}
      />
      {contacts === 'loading' && <ListNotice text={t('general.label.loading')} />}
      {contacts === 'failed' && (
        <ListNotice
          icon="cloud_off"
          text={t('dialog.filemanager.shareFile.error.noContacts')}
          onRetry={retry}
        />
      )}
      {known && found.length === 0 && (
        <ListNotice icon="person_search" text={t('dialog.filemanager.shareFile.text.nobody')} />
      )}
      <ul>
        {found.map(({ _id, name }) => (
          <li key={_id}>
            <label>
              {name}
              <Checkbox
                label={name}
                checked={ticked.includes(String(_id))}
                onChange={() => toggle(String(_id))}
              />
            </label>
          </li>
        ))}
      </ul>
    </DialogFrame>
  );
}
