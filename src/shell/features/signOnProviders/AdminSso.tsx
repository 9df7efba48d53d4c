import { useState } from 'react';

import type { SsoRecord } from '../../../protocol/singleSignOn.ts';
import { usePageFocus } from '../../../ui/hooks/usePageFocus.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { RecordList } from '../../components/records/RecordList.tsx';
import { useRecords } from '../../components/records/useRecords.ts';
import { useRemoval } from '../../components/records/useRemoval.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useService, useShell } from '../../core/useShell.ts';
import { ViewFrame } from '../admin/ViewFrame.tsx';
import { NEW_ID, newSSO } from './rules.ts';
import { SsoForm } from './SsoForm.tsx';
import { SsoRow } from './SsoRow.tsx';
import { createSsoService } from './ssoService.ts';
import { BEGUN_PROVIDER, type BegunProvider } from './useSsoForm.ts';

import './signOnProviders.css';

/** The providers of single sign-on: their list or, while one is edited, its form. */
export default function AdminSso() {
  const { keptWork, storage } = useShell();
  const ssoService = useService(createSsoService);
  const t = useTexts();
  const [getSSOs] = useState(ssoService.listing);
  const list = useRecords(getSSOs);
  const { records, load } = list;
  const remove = useRemoval(load);
  // A provider that was being edited when the page was left opens again.
  const [editedId, setEditedId] = useState(() => keptWork.find<BegunProvider>(BEGUN_PROVIDER)?.id);
  const all = Array.isArray(records) ? records : [];
  const editMode =
    editedId === NEW_ID ? newSSO(storage.data.credentials.hostname) : all.find(({ _id }) => _id === editedId);
  usePageFocus(editMode?._id ?? 'list', 'main');

  const showDeleteSSODialog = ({ _id, metadata }: SsoRecord) => {
    const name = metadata?.readableName || 'emptyName';
    const question = {
      title: t('admin.sso.text.wouldYouLikeToDelete', { name }),
      text: t('admin.sso.text.thisWillDeleteThisSSO', { name }),
      ok: t('admin.sso.button.delete'),
      cancel: t('admin.sso.button.cancel'),
    };
    return remove(question, () => ssoService.deleteSSO(_id));
  };

  if (editMode) {
    const leave = () => {
      keptWork.drop(BEGUN_PROVIDER);
      setEditedId(undefined);
    };
    return (
      <SsoForm
        listed={editMode}
        getSSOs={getSSOs}
        others={all.filter(({ _id }) => _id !== editMode._id)}
        onCancel={() => {
          leave();
          void load();
        }}
        onSaved={() => load().then(leave)}
      />
    );
  }
  return (
    <ViewFrame
      actions={
        <button type="button" className="bar-button is-primary" onClick={() => setEditedId(NEW_ID)}>
          <Icon name="content:add_circle_outline" />
          {t('admin.sso.button.createSSO')}
        </button>
      }
    >
      <RecordList
        list={list}
        emptyIcon="file:cloud"
        emptyText={t('admin.sso.error.noSSOsFound')}
        rowHeight={104}
        narrowRowHeight={168}
      >
        {(sso) => (
          <SsoRow
            key={sso._id}
            sso={sso}
            onEdit={() => setEditedId(sso._id)}
            onDelete={() => void showDeleteSSODialog(sso)}
          />
        )}
      </RecordList>
    </ViewFrame>
  );
}
