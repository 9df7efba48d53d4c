import Chip from '@mui/material/Chip';
import { useMemo, useState } from 'react';

import type { ContactListRow } from '../../../../protocol/contacts.ts';
import { useVisibleRows, scaledToFont } from '../../../../ui/hooks/useVisibleRows.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { Checkbox } from '../../../../ui/inputs/Checkbox.tsx';
import { isComposing } from '../../../../ui/inputs/isComposing.ts';
import { moveFocus } from '../../../../ui/inputs/moveFocus.ts';
import { SearchBar } from '../../../../ui/inputs/SearchBar.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { ListNotice } from '../../../../ui/notices/ListNotice.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { iconOf, inOrder } from '../people.ts';
import { createEditor } from './editor.ts';
import { searchContacts } from './editorRules.ts';
import { contactsOf, editorSlice } from './editorSlice.ts';

import '../../../../ui/inputs/tagInput.css';

const ROW_HEIGHT = scaledToFont(72);

const MODES = [
  { contactsMode: 'AZ', icon: 'sort_by_alpha' },
  { contactsMode: 'Team', icon: 'group' },
] as const;

/** Chooses the people to invite, out of the user's contacts or by address. */
export function ParticipantChooser() {
  const { dispatch } = useWidgets().widgetsStore;
  const editor = useService(createEditor);
  const t = useTexts();
  const form = useWidgetsState(editorSlice.of);
  const hasModes = useWidgetsState(({ user }) => user.me.teams.length > 1);
  const { searchText, externParticipant, externParticipantError } = form;
  const contacts = contactsOf(form);
  const rows = useMemo(() => searchContacts(contacts, searchText), [contacts, searchText]);
  const height = hasModes ? 447 : 495;

  return (
    <div className="call-editor-chooser">
      {hasModes && (
        <div className="call-editor-modes">
          {MODES.map(({ contactsMode, icon }) => (
            <button
              key={contactsMode}
              type="button"
              className={contactsMode === form.contactsMode ? 'button is-primary' : 'button'}
              aria-pressed={contactsMode === form.contactsMode}
              onClick={() => void editor.requestContacts({ contactsMode })}
            >
              <Icon name={icon} />
              {t(`scheduling.editor.actions.filter${contactsMode}`)}
            </button>
          ))}
        </div>
      )}
      <SearchBar
        value={searchText}
        onChange={(text) => dispatch(editorSlice.action('SCHEDULING/SEARCH_TEXT_CHANGED', text))}
      />
      <div className="call-editor-contacts" style={{ height }}>
        {form.showLoader ? (
          <Loader size="small" />
        ) : form.contactsError ? (
          <ListNotice
            icon="error_outline"
            text={t('scheduling.editor.errors.contactsFailed')}
            onRetry={() => void editor.requestContacts(form)}
          />
        ) : rows.length === 0 ? (
          <ListNotice icon="person_search" text={t('scheduling.editor.text.noContacts')} />
        ) : (
          // Each new list begins at its top.
          <ContactRows key={`${form.contactsMode} ${searchText}`} rows={rows} height={height} />
        )}
      </div>
      <StyledTextField
        fullWidth
        type="email"
        label={t('scheduling.editor.label.mailInput')}
        value={externParticipant}
        onChange={({ target }) =>
          dispatch(editorSlice.action('SCHEDULING/EXTERN_PARTICIPANT_CHANGED', target.value))
        }
        onKeyDown={({ key, nativeEvent }) =>
          key === 'Enter' && !isComposing(nativeEvent) && editor.addTypedAddress()
        }
        error={externParticipantError}
        helperText={externParticipantError && t('scheduling.editor.errors.mailNotValid')}
        slotProps={{
          input: {
            endAdornment: (
              <IconButton
                icon="add"
                label={t('scheduling.editor.actions.addAddress')}
                disabled={externParticipant === ''}
                onClick={editor.addTypedAddress}
              />
            ),
          },
        }}
      />
    </div>
  );
}

function ContactRows({ rows, height }: { rows: ContactListRow[]; height: number }) {
  const { participantsChanged } = useService(createEditor);
  const participants = useWidgetsState((state) => editorSlice.of(state).participants);
  const { first, end, above, below, onScroll } = useVisibleRows(rows.length, ROW_HEIGHT, height);
  const [last, setLast] = useState(-1);
  const isPerson = (row?: ContactListRow) => row !== undefined && !('rowHeader' in row);
  const isDrawn = last >= first && last < end && isPerson(rows[last]);
  const stop = isDrawn ? last : rows.findIndex((row, place) => place >= first && isPerson(row));

  return (
    <div className="call-editor-rows" onScroll={onScroll}>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it hears the keys of its boxes */}
      <ul style={{ paddingTop: above, paddingBottom: below }} onKeyDown={moveFocus}>
        {rows.slice(first, end).map((row, place) => (
          <li key={first + place} style={{ height: ROW_HEIGHT }}>
            {'rowHeader' in row ? (
              <b>{row.rowHeader}</b>
            ) : (
              <label>
                <span>
                  {row.name}
                  <small>{row.email}</small>
                </span>
                <Checkbox
                  label={row.name}
                  checked={participants.some(({ email }) => email === row.email)}
                  tabIndex={first + place === stop ? 0 : -1}
                  onFocus={() => setLast(first + place)}
                  onChange={() => participantsChanged({ data: row })}
                />
              </label>
            )}
          </li>
        ))}
      </ul>
    </div>
  );
}

/** Everybody who is invited so far. */
export function ParticipantPool() {
  const { participantsChanged } = useService(createEditor);
  const t = useTexts();
  const participants = useWidgetsState((state) => editorSlice.of(state).participants);
  const ownAddress = useWidgetsState(({ user }) => user.me.user?.email);

  return (
    <section className="call-editor-pool tag-input-component">
      <h2>{t('scheduling.editor.text.participantsList')}</h2>
      {inOrder(participants.filter(({ email }) => email !== ownAddress)).map((data) => (
        <Chip
          key={data.email}
          icon={<Icon name={iconOf(data)} size={18} />}
          label={data.name ? `${data.name} · ${data.email}` : data.email}
          onDelete={() => participantsChanged({ data })}
        />
      ))}
    </section>
  );
}
