import { useEffect, useId, useRef, useState, type ReactNode } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Tabs } from '../../../../ui/Tabs.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { Dropzone } from '../../files/upload/Dropzone.tsx';
import { placeholderTitleOf, teamsOf, type CallEntry, type Team } from '../callEntry.ts';
import type { HistoryScreen } from '../historyScreen.ts';
import { ChatTab, ParticipantsTab } from './ConversationTabs.tsx';
import { EditForm } from './EditForm.tsx';
import type { Editing } from './editing.ts';
import { isOwnCall } from './editRules.ts';
import { InformationTab } from './InformationTab.tsx';
import { MediaTab } from './MediaTab.tsx';

import './callDetail.css';

const TABS = ['information', 'media', 'chat', 'participants'] as const;
const UPLOADS = ['images', 'videos'];

type Tab = (typeof TABS)[number];

interface CallDetailProps {
  screen: HistoryScreen;
  editing: Editing;
  /** Stands in its place while no call is selected. */
  children: ReactNode;
}

export function CallDetail({ screen, editing, children }: CallDetailProps) {
  const t = useTexts();
  const panelId = useId();
  const { editedEntry, selectedCall: call, selectedID, teams } = useValue(screen);
  const [chosenTab, setTab] = useState<Tab>('information');
  const [nowDate] = useState(() => new Date());
  const editMode = editedEntry !== undefined;
  const tab = editMode ? 'information' : chosenTab;
  const article = useRef<HTMLElement>(null);

  // The form takes the focus with it when it goes.
  useEffect(() => {
    const openTab = article.current?.querySelector<HTMLElement>('[aria-selected="true"]');
    return editMode ? () => openTab?.focus() : undefined;
  }, [editMode]);

  if (!call || call.callID !== selectedID) {
    return (
      <div className="call-detail">
        {selectedID ? <ListNotice text={t('general.label.loading')} /> : children}
      </div>
    );
  }
  return (
    <article ref={article} key={call.callID} className="call-detail">
      <div className="call-detail-content">
        <header className="call-detail-head">
          <div>
            <h3>{call.title || placeholderTitleOf(call, t)}</h3>
            <p>{call.short_description || t('dialog.callhistory.text.noDescription')}</p>
          </div>
          {!editedEntry && <SolvedButton call={call} editing={editing} />}
        </header>
        <Sharing call={call} teams={teams} editMode={editMode} />
        <Tabs<Tab>
          tabs={TABS.map((name) => [name, t(`dialog.callhistory.tab.text.${name}`)])}
          value={tab}
          onChange={setTab}
          panelId={panelId}
          disabled={editedEntry ? TABS.slice(1) : []}
        />
        <div id={panelId} role="tabpanel" aria-label={t(`dialog.callhistory.tab.text.${tab}`)}>
          {editedEntry && <EditForm {...{ editedEntry, editing, teams, nowDate }} stored={call} />}
          {!editedEntry && tab === 'information' && <InformationTab {...{ call, screen, editing }} />}
          {tab === 'media' && <MediaTab call={call} screen={screen} />}
          {tab === 'chat' && <ChatTab call={call} />}
          {tab === 'participants' && <ParticipantsTab call={call} />}
        </div>
      </div>
      {!editedEntry && <Upload callID={call.callID} onStored={screen.refreshCallExtras} />}
    </article>
  );
}

function SolvedButton({ call, editing }: { call: CallEntry; editing: Editing }) {
  const { auth } = useShell();
  const t = useTexts();
  const isSolved = call.completed === true;
  return (
    <button
      type="button"
      className="bar-button"
      aria-pressed={isSolved}
      disabled={auth.getRole() !== 'expert'}
      // Switched off in this way, it keeps the focus.
      aria-disabled={useValue(editing.toggleCompleteDisabled)}
      onClick={editing.toggleCompleted}
      vuzix-focus="true"
    >
      <Icon name={isSolved ? 'check_box' : 'check_box_outline_blank'} />
      {t('dialog.callhistory.text.solved')}
    </button>
  );
}

function Sharing({ call, teams, editMode }: { call: CallEntry; teams: Team[]; editMode: boolean }) {
  const { auth } = useShell();
  const t = useTexts();
  const names = teamsOf(call, teams)
    .map(({ name }) => name)
    .join(', ');
  const line = (label: string, value?: string) =>
    value && (
      <p className="call-sharing">
        <b>{label}:</b> {value}
      </p>
    );
  if (isOwnCall(call, auth.getCurrentUser())) {
    return !editMode && line(t('dialog.callhistory.text.sharedCallWith'), names);
  }
  return (
    <>
      {line(
        t(
          editMode
            ? 'dialog.callhistory.text.sharedCallWithEditMode'
            : 'dialog.callhistory.text.sharedForTeam',
        ),
        names || '–',
      )}
      {line(t('dialog.callhistory.text.owner'), call.ownerEmail)}
    </>
  );
}

function Upload({ callID, onStored }: { callID: string; onStored(): void }) {
  const t = useTexts();
  const [isDropzoneVisible, setVisible] = useState(false);
  return (
    <>
      <IconButton
        className="call-detail-add"
        icon="add"
        label={t('dialog.callhistory.button.addFiles')}
        onClick={() => setVisible(true)}
      />
      <Dropzone
        isVisible={isDropzoneVisible}
        acceptedFiles={UPLOADS}
        maxFiles={10}
        url="/api/files"
        params={{ callID }}
        on={{ 'DROPZONE:UPLOAD:SUCCESS': onStored, 'DROPZONE:CLOSED': () => setVisible(false) }}
      />
    </>
  );
}
