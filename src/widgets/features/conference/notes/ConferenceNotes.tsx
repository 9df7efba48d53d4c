import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { PanelAction, PanelActions } from '../controls/PanelActions.tsx';
import { createCallNotes, savedNotes } from './callNotes.ts';
import { NotesForm } from './NotesForm.tsx';

import './notes.css';

/**
 * Shows title, description and tags of the call. They are the same for everybody, and edited by members who have the
 * skill.
 */
export default function ConferenceNotes() {
  const notes = useService(createCallNotes);
  const { isMobile } = useKit();
  const t = useTexts();
  const call = useWidgetsState((state) => conferenceSlice.of(state).call);
  const skills = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant.skills);
  const fields = useWidgetsState(({ settings }) => settings.remoteService?.ref_data) ?? {};
  const written = useValue(notes.draft);
  const [hasEdited, setEdited] = useState(false);
  const { editor } = call.information;
  const saved = savedNotes(call);

  useEffect(() => {
    notes.open();
    return notes.leave;
  }, [notes]);

  function begin() {
    notes.begin();
    setEdited(true);
  }

  if (written) {
    return (
      <div className="notes-overview conference-panel">
        <NotesForm
          fields={fields}
          notes={written.notes}
          onChange={(next) => notes.write({ notes: next })}
          tag={written.tag}
          onTag={(tag) => notes.write({ tag })}
          isRefused={written.isRefused}
          newer={notes.newerThan(written, saved)}
        />
        <PanelActions isStacked={isMobile}>
          <PanelAction icon="close" label={t('conference.notes.button.cancel')} onClick={notes.giveUp} />
          <PanelAction
            icon="check"
            label={t('conference.notes.button.confirm')}
            isPrimary
            aria-busy={written.isSaving}
            disabled={!notes.isChanged(written)}
            onClick={notes.save}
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
