import { useEffect, useEffectEvent, useState } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { PanelAction, PanelActions } from '../controls/PanelActions.tsx';
import { NotesForm, type Notes } from './NotesForm.tsx';

import './notes.css';

/** Title, description and tags of the call: the same for everybody, edited by those who may. */
export default function ConferenceNotes() {
  const { widgetsStore } = useWidgets();
  const { sendConferenceAction } = useService(createConference);
  const { isMobile } = useKit();
  const t = useTexts();
  const information = useWidgetsState((state) => conferenceSlice.of(state).call.information);
  const skills = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant.skills);
  const fields = useWidgetsState(({ settings }) => settings.remoteService?.ref_data) ?? {};
  const [edit, setEdit] = useState<{ notes: Notes; changed: boolean }>();
  const [hasEdited, setEdited] = useState(false);
  const { editor } = information;
  const saved: Notes = {
    title: information.title ?? '',
    description: information.description ?? '',
    tags: information.tags ?? [],
  };

  function begin() {
    sendConferenceAction({ name: 'conference_notes_edit', params: {}, destination: 'me' });
    setEdit({ notes: saved, changed: false });
    setEdited(true);
  }

  function cancel() {
    sendConferenceAction({ name: 'conference_notes_cancel', params: {}, destination: 'me' });
    setEdit(undefined);
  }

  function save(notes: Notes) {
    sendConferenceAction({ name: 'conference_notes_save', params: notes, destination: 'me' });
    setEdit(undefined);
  }

  // Or the others would go on reading that this member edits. After a hang-up the server has seen to it.
  const close = useEffectEvent(() => {
    if (edit && conferenceSlice.of(widgetsStore.getState()).currentParticipant.id) cancel();
  });
  useEffect(() => () => close(), []);

  if (edit) {
    return (
      <div className="notes-overview conference-panel">
        <NotesForm
          fields={fields}
          notes={edit.notes}
          onChange={(notes) => setEdit({ notes, changed: true })}
        />
        <PanelActions isStacked={isMobile}>
          <PanelAction icon="close" label={t('conference.notes.button.cancel')} onClick={cancel} />
          <PanelAction
            icon="check"
            label={t('conference.notes.button.confirm')}
            isPrimary
            disabled={!edit.changed}
            onClick={() => save(edit.notes)}
          />
        </PanelActions>
      </div>
    );
  }

  return (
    <div className="notes-overview conference-panel">
      <section
        className="conference-notes conference-panel-content"
        aria-label={t('conference.notes')}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll a long description
        tabIndex={0}
      >
        {fields.title && (
          <div className="conference-notes-title">
            <h2>{t('conference.notes.text.title')}: </h2>
            <p dir="auto">{saved.title}</p>
          </div>
        )}
        {fields.description && (
          <div className="conference-notes-description">
            <h2>{t('conference.notes.text.description')}: </h2>
            <p dir="auto">{saved.description}</p>
          </div>
        )}
        {fields.tags && (
          <div className="conference-notes-tags">
            <h2>{t('conference.notes.text.tags')}: </h2>
            <ul>
              {saved.tags.map((tag, place) => (
                <li key={place} className="conference-notes-chips">
                  {tag}
                </li>
              ))}
            </ul>
          </div>
        )}
        <output>{editor && `${t('conference.notes.text.inProcess')} ${editor}. `}</output>
      </section>
      {skills.conference_notes_edit && skills.conference_notes_save && (
        <PanelActions key="reading">
          <PanelAction
            icon="edit"
            label={t('conference.notes.button.edit')}
            autoFocus={hasEdited}
            onClick={begin}
          />
        </PanelActions>
      )}
    </div>
  );
}
