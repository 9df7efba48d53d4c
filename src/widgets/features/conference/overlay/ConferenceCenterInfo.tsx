import { soundAwaitsPress } from '../../../../media/playMedia.ts';
import { useSettling } from '../../../../ui/hooks/useSettling.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import type { TextKey } from '../../../app/translations.ts';
import { isOpenToUser } from '../../../app/user/userSlice.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { arParticipant } from '../ar/rules.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { ConferenceIcon } from '../controls/ConferenceIcon.tsx';
import { memberName } from '../memberName.ts';
import { videoSender } from '../members.ts';
import { createDeviceSwitches } from '../toolbar/deviceSwitches.ts';
import { copyConferenceLink } from './conferenceLink.ts';
import { hintFor, noteFor, type Hint } from './hints.ts';

import './centerInfo.css';

/** The text over the picture: whose it is, who wants to speak, or why there is none. */
export function ConferenceCenterInfo() {
  const isSignedIn = useWidgetsState(({ user }) => Boolean(user.me.user?._id));
  const conference = useWidgetsState(conferenceSlice.of);
  const hint = hintFor(conference, isSignedIn);
  const note = hint ? undefined : noteFor(conference);
  return (
    <>
      <div className="conference-labels">
        <SenderLabel />
        <output>{note && <StageNote {...note} />}</output>
        <SoundButton />
        <RaisedHands />
      </div>
      {hint && <StageHint hint={hint} />}
    </>
  );
}

function StageNote({ text, icon }: NonNullable<ReturnType<typeof noteFor>>) {
  const t = useTexts();
  return (
    <span className="conference-note">
      <Icon name={icon} size={20} />
      {t(text)}
    </span>
  );
}

/** Any press lets the sound begin, so the button itself has nothing to do. */
function SoundButton() {
  const t = useTexts();
  if (!useValue(soundAwaitsPress)) return null;
  return (
    <button type="button" className="button is-primary" vuzix-focus="true">
      <Icon name="volume_up" size={20} />
      {t('conference.play-audio-button')}
    </button>
  );
}

function SenderLabel() {
  const t = useTexts();
  const sender = useWidgetsState((state) => videoSender(conferenceSlice.of(state).call));
  const inAr = useWidgetsState(arParticipant);
  if (!sender) return null;
  const unknown = t('conference.unregistered-name');
  return (
    <p className="sender-label">
      <ConferenceIcon value="videocam" className="sender-icon" />
      {inAr ? (
        <span className="ar-sender-wrapper">
          <span>{memberName(t, sender.name)}</span>
          <span>{inAr.device || unknown}</span>
        </span>
      ) : (
        <span>{memberName(t, sender.name)}</span>
      )}
    </p>
  );
}

function RaisedHands() {
  const t = useTexts();
  const names = useWidgetsState((state) => conferenceSlice.of(state).call.activeArea.participants)
    .filter(({ live }) => live.metadata.hand)
    .map(({ name }) => memberName(t, name));
  if (!names.length) return null;
  return (
    <section className="hand-reaction" aria-label={t('conference.reactions.hand')}>
      <ConferenceIcon value="hand-raised" color="yellow" className="waving-hand" />
      <span className="risen-hands-text">{names.join(', ')}</span>
    </section>
  );
}

function StageHint({ hint }: { hint: Hint }) {
  const widgets = useWidgets();
  const t = useTexts();
  const { mediaStreams, sendConferenceAction } = useService(createConference);
  const { showCamera } = useService(createDeviceSwitches);
  const isCameraAwaited = useValue(mediaStreams.devices.video) === 'opening';
  const mayInvite = useWidgetsState((state) => isOpenToUser(state, 'INVITE'));
  // The picture may go, or the last one leave, while somebody presses a button: what comes in its place isn't meant.
  const { isSettling, onKeyDownCapture } = useSettling(hint.text);

  const invite = () =>
    sendConferenceAction({ name: 'feature', params: { feature: 'contacts', open: true }, destination: 'me' });
  const button = (icon: string, text: TextKey, press: () => unknown, look = 'is-primary', isBusy = false) => (
    <button
      type="button"
      className={`button ${look}`}
      aria-busy={isBusy}
      onClick={() => isBusy || press()}
      vuzix-focus="true"
    >
      <ConferenceIcon value={icon} />
      <span>{t(text)}</span>
    </button>
  );

  const looks = [
    !hint.icon && 'is-waiting',
    hint.icon === 'person' && 'is-alone',
    isSettling && 'is-settling',
  ];
  return (
    <div
      key={hint.text}
      className={['conference-center-info-wrapper', ...looks.filter(Boolean)].join(' ')}
      onKeyDownCapture={onKeyDownCapture}
    >
      <span className="conference-hint-sign">
        {hint.icon ? <Icon name={hint.icon} size={40} /> : <span className="spinner small" />}
      </span>
      <output>{t(hint.text)}</output>
      {hint.offer === 'claim' && (
        <div className="conference-hint-actions">
          {button('claim', 'conference.no-sender.button.text', showCamera, 'is-primary', isCameraAwaited)}
        </div>
      )}
      {hint.offer === 'invite' && (
        <div className="conference-hint-actions">
          {mayInvite && button('group_add', 'conference.no-participants.action.invite', invite)}
          {button(
            'link',
            'conference.no-participants.action.copy-conference-link',
            () => copyConferenceLink(widgets),
            mayInvite ? '' : 'is-primary',
          )}
        </div>
      )}
    </div>
  );
}
