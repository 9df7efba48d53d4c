import type { FormEvent } from 'react';

import { Icon } from '../../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { writeCallDate } from '../callFacts.ts';
import { guestNameIn, guestNameSlice } from './guestName.ts';
import { createJoining } from './joining.ts';
import { entryFromLobby, hindrance, timeLabelOf, type Entry } from './joinRules.ts';
import { joinSlice, type InvitedCall } from './joinSlice.ts';
import { MediaPreferencesForm } from './MediaPreferencesForm.tsx';

interface Props {
  call: InvitedCall;
  inviteID: string;
  now: number;
}

/** Whoever waits needs somebody who lets them in, with an account or without. */
const WAITING: Entry = { params: { external: true, inviteID: '' }, asks: true };

/** The pressed button has gone, and its focus too. */
const takeFocus = (box: HTMLElement | null) => box?.focus();

/** Where somebody gets ready, and enters or asks to be let in. */
export function JoinLobby({ call, inviteID, now }: Props) {
  const { platformService, translationService, widgetsStore } = useWidgets();
  const { dispatch } = widgetsStore;
  const joining = useService(createJoining);
  const t = useTexts();
  const { request } = useWidgetsState(joinSlice.of);
  const user = useWidgetsState((state) => state.user.me.user);
  const serviceID = useWidgetsState((state) => state.settings.serviceID);
  const name = useWidgetsState((state) => guestNameIn(state, call.callID));

  // Their wearers have no keyboard for a name.
  const isSmartGlasses = platformService.isSmartGlasses();
  const entry = entryFromLobby(call, inviteID, { user, serviceID });
  const isAsking = request === 'asking';
  const obstacle = hindrance(call, isAsking ? WAITING : entry, now);
  const reason = obstacle ?? (request === 'tooEarly' ? request : isAsking && 'requestedJoin');
  const { text, severity, minutes } = timeLabelOf(call, user, now);
  const hint = t('join.lobby.text.hint');
  const opening =
    call.unlockDate && writeCallDate({ startDate: call.unlockDate }, translationService.getLanguage());
  const news = reason && <output>{t(`join.lobby.text.${reason}`, { '{{time}}': opening })}</output>;

  const enter = (event: FormEvent) => {
    event.preventDefault();
    if (!obstacle && !isAsking && request !== 'admitted') joining.joinFromLobby(inviteID, name);
  };

  return (
    <form className="card join-card join-lobby" onSubmit={enter}>
      <h2>{t('join.lobby.text.title')}</h2>
      <output className={`join-time is-${severity}`}>
        {t(`join.timelabel.text.${text}`, { '{{time}}': minutes })}
      </output>
      {isAsking && (
        <div ref={takeFocus} className="join-asking" tabIndex={-1}>
          <Loader size="small" />
          {news}
          <button type="button" className="button" onClick={joining.joinCancel} vuzix-focus="true">
            <Icon name="close" />
            {t('general.button.cancel')}
          </button>
        </div>
      )}
      {!user && !isAsking && (
        <Themed>
          <StyledTextField
            label={t('join.lobby.label.name')}
            name="name"
            autoComplete="name"
            autoFocus={!isSmartGlasses}
            fullWidth
            value={name}
            onChange={({ target }) =>
              dispatch(guestNameSlice.action('JOIN/GUEST_NAME', { callID: call.callID, name: target.value }))
            }
            slotProps={{ htmlInput: { maxLength: 100, enterKeyHint: 'go' } }}
          />
        </Themed>
      )}
      <MediaPreferencesForm call={call} />
      {/* Somebody may be back by now. */}
      {request === 'deserted' && severity !== 'success' && (
        <p role="alert">{t('join.lobby.text.everybodyLeft')}</p>
      )}
      {!isAsking && news}
      {!isAsking && (
        <div className="join-submit">
          <button
            type="submit"
            className="button is-primary"
            disabled={obstacle !== null}
            aria-busy={request === 'entering' || request === 'admitted'}
            autoFocus={isSmartGlasses}
            vuzix-focus="true"
          >
            {t(`join.lobby.text.${entry.asks ? 'requestjoin' : 'join'}`)}
          </button>
        </div>
      )}
      {hint && <small className="join-hint">{hint}</small>}
    </form>
  );
}
