import Autocomplete from '@mui/material/Autocomplete';
import Chip from '@mui/material/Chip';
import CircularProgress from '@mui/material/CircularProgress';
import { useEffect, useState } from 'react';

import type { ServiceInvitation } from '../../../../protocol/calls.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useLostAnswer } from '../../../../ui/notices/useLostAnswer.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { remoteServiceLocalSlice } from './lastUsed.ts';
import {
  addressOf,
  CHANNELS,
  channelsOf,
  enteredInvitation,
  isAlreadyInvited,
  nameOf,
  searchOf,
  withInvitation,
} from './provideRules.ts';
import { remoteServiceSlice } from './remoteServiceSlice.ts';
import { createServiceSessions } from './serviceSessions.ts';
import { useComplaint } from './useComplaint.ts';
import type { Extension } from './useExtension.ts';

import '../../../../ui/inputs/tagInput.css';

const TYPING_PAUSE = 1000;
const MOST_FOUND = 5;

/** Looks for contacts once the typing rests; answers whether that is still to come. */
function useContactSearch(typed: string): boolean {
  const { dispatch } = useWidgets().widgetsStore;
  const { requestContacts } = useService(createServiceSessions);
  const [searched, setSearched] = useState('');
  const loseAnswer = useLostAnswer();

  useEffect(() => {
    const life = new AbortController();
    const search = async () => {
      const isAnswered = await dispatch(
        requestContacts({ search: searchOf(typed), limit: MOST_FOUND }, life.signal),
      );
      if (life.signal.aborted) return;
      setSearched(typed);
      if (!isAnswered) loseAnswer();
    };
    const pause = setTimeout(search, typed ? TYPING_PAUSE : 0);
    return () => {
      clearTimeout(pause);
      life.abort();
    };
  }, [dispatch, loseAnswer, requestContacts, typed]);

  return typed !== '' && typed !== searched;
}

/** Chooses the people to ask into the session: by number, by address, or out of the user's contacts. */
export default function InvitationInput({ extension }: { extension: Extension }) {
  const { dispatch } = useWidgets().widgetsStore;
  const t = useTexts();
  const complain = useComplaint();
  const { invitations, contacts, search } = useWidgetsState(remoteServiceSlice.of);
  const { lastUsedContacts } = useWidgetsState(remoteServiceLocalSlice.of);
  const { config, pendingInvitation, setPendingInvitation } = extension;
  const isSearching = useContactSearch(pendingInvitation);

  const text = (key: string, values?: Record<string, string>) =>
    t(`provide.provideService.invitations.tags.${key}`, values);
  const ofChannels = (kind: string) =>
    channelsOf(config)
      .map((channel) => text(`${kind}.${channel}`))
      .join(' / ');

  function change(entries: (string | ServiceInvitation)[]) {
    const setInvitations = (list: ServiceInvitation[]) =>
      dispatch(remoteServiceSlice.action('REMOTE_SERVICE/SET_INVITATIONS', list));
    const added = entries[invitations.length];
    if (added === undefined) return setInvitations(invitations.filter((one) => entries.includes(one)));
    const invitation =
      typeof added === 'string' ? enteredInvitation(added, { contacts, search }, config) : added;
    // A slip in a long address is mended, not typed anew; and a name may still find its contact.
    if (!invitation) return complain('incorrectInput');
    setPendingInvitation('');
    setInvitations(withInvitation(invitations, invitation));
  }

  return (
    <Themed>
      <Autocomplete
        multiple
        freeSolo
        openOnFocus
        disableClearable
        className="tag-input-component provide-invitations"
        value={invitations}
        onChange={(_, entries) => change(entries)}
        onKeyDown={(event) => {
          const isChoosing = event.currentTarget
            .querySelector('input')
            ?.getAttribute('aria-activedescendant');
          // Whoever presses Enter right after a name gets the list of those who are found, not a complaint.
          event.defaultMuiPrevented =
            event.key === 'Enter' &&
            !isChoosing &&
            isSearching &&
            searchOf(pendingInvitation) !== '' &&
            !enteredInvitation(pendingInvitation, { contacts, search }, config);
        }}
        inputValue={pendingInvitation}
        onInputChange={(_, typed, reason) => reason === 'input' && setPendingInvitation(typed)}
        options={(contacts.length > 0 ? contacts : lastUsedContacts).filter(
          (option) => !isAlreadyInvited(option, invitations),
        )}
        filterOptions={(options) => options}
        getOptionLabel={(option) => (typeof option === 'string' ? option : addressOf(option))}
        slotProps={{ listbox: { sx: { maxHeight: 150 } }, paper: { elevation: 8, sx: { my: 1 } } }}
        renderOption={({ key, ...row }, option) => (
          <li key={key} {...row}>
            <Icon name={CHANNELS[option.type].icon} className="provide-invitation-kind" />
            {text(`chip.${CHANNELS[option.type].name}`, { '{{user}}': nameOf(option) })}
          </li>
        )}
        renderValue={(_, getItemProps) =>
          invitations.map((invitation, index) => {
            const { key, ...item } = getItemProps({ index });
            const icon = <Icon name={CHANNELS[invitation.type].icon} size={18} />;
            return <Chip key={key} {...item} icon={icon} label={nameOf(invitation)} />;
          })
        }
        renderInput={({ slotProps, ...field }) => (
          <StyledTextField
            {...field}
            autoFocus
            label={ofChannels('label')}
            placeholder={ofChannels('placeholder')}
            slotProps={{
              inputLabel: { ...slotProps.inputLabel, shrink: true },
              input: {
                ...slotProps.input,
                endAdornment: isSearching && <CircularProgress size={20} aria-label={text('searching')} />,
              },
              htmlInput: {
                ...slotProps.htmlInput,
                className: `${slotProps.htmlInput.className} remote-service-provide-input-label`,
                enterKeyHint: 'go',
              },
            }}
          />
        )}
      />
    </Themed>
  );
}
