import { useState, type ReactNode } from 'react';

import type { Participant } from '../../../../protocol/conference.ts';
import { useWindowSize } from '../../../../ui/hooks/useWindowSize.ts';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { Themed } from '../../../app/screen/Themed.tsx';
import { isOpenToUser } from '../../../app/user/userSlice.ts';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { ConferenceIcon } from '../controls/ConferenceIcon.tsx';
import { PanelAction, PanelActions } from '../controls/PanelActions.tsx';
import { ActiveAreaTile, LeftAreaTile, WaitingAreaTile } from './areaTiles.tsx';
import { countText, offeredActions, sectionsFor, sortPresentersFirstModeratorsSecond } from './rules.ts';

import './participants.css';

/** Up to this width, in px, waiting members are also answered by a swipe. */
const SWIPE_WIDTH = 600;

/** Lists the guests who wait, the members who are here, and those who have left. */
export default function ParticipantsOverview() {
  const { sendConferenceAction } = useService(createConference);
  const t = useTexts();
  const { call, currentParticipant: me } = useWidgetsState(conferenceSlice.of);
  const mayInvite = useWidgetsState((state) => isOpenToUser(state, 'INVITE'));
  const isSwipeable = useWindowSize().width <= SWIPE_WIDTH;
  const { waitingArea, activeArea, absentArea, type: callType } = call;
  const sections = sectionsFor(me, call);
  const actions = offeredActions({ me, connected: activeArea.participants, mayInvite });

  const autoAllow = (isAllowedToAutoJoin: boolean) =>
    sendConferenceAction({ name: 'join_auto_allow', params: { isAllowedToAutoJoin }, destination: 'me' });

  return (
    <Themed>
      <div className="participants-overview conference-panel">
        <div className="participants-overview-content-wrapper conference-panel-content">
          {sections.waiting && (
            <>
              <div className="participants-auto-join">
                <ConferenceIcon value="how_to_reg" />
                <Toggle
                  label={t('conference.participants.waiting-area.auto-join-box')}
                  value={Boolean(waitingArea.isAutoAllowing)}
                  onChange={autoAllow}
                />
              </div>
              <Section
                icon="group_add"
                title={t('conference.participants.waiting-area')}
                members={waitingArea.participants.toSorted(sortPresentersFirstModeratorsSecond)}
                className={isSwipeable ? 'swipeable-list' : undefined}
              >
                {(user) => <WaitingAreaTile {...{ user, me, callType, isSwipeable }} />}
              </Section>
            </>
          )}
          <Section
            icon="people"
            title={t('conference.participants.active-participants')}
            members={activeArea.participants.toSorted(sortPresentersFirstModeratorsSecond)}
          >
            {(user) => <ActiveAreaTile {...{ user, me, callType }} />}
          </Section>
          {sections.left && (
            <Section
              icon="person_off"
              title={t('conference.participants.left-participants')}
              members={absentArea.participants}
              startsClosed
            >
              {(user) => <LeftAreaTile {...{ user, me, callType }} />}
            </Section>
          )}
        </div>
        {actions.length > 0 && (
          <PanelActions>
            {actions.map(({ icon, label, action }) => (
              <PanelAction
                key={label}
                icon={icon}
                label={t(label)}
                onClick={() => sendConferenceAction(action)}
              />
            ))}
          </PanelActions>
        )}
      </div>
    </Themed>
  );
}

interface SectionProps {
  icon: string;
  title: string;
  members: Participant[];
  startsClosed?: boolean;
  /** The class of the list. */
  className?: string;
  children: (member: Participant) => ReactNode;
}

function Section({ icon, title, members, startsClosed, className, children: tileOf }: SectionProps) {
  const [isExpanded, setExpanded] = useState(!startsClosed);
  if (members.length === 0) return null;
  return (
    <section className="participants-section">
      <h2>
        <button
          type="button"
          aria-expanded={isExpanded}
          onClick={() => setExpanded(!isExpanded)}
          vuzix-focus="true"
        >
          <ConferenceIcon value={icon} />
          <span>{title + countText(members.length)}</span>
          <ConferenceIcon value={isExpanded ? 'expand_less' : 'expand_more'} />
        </button>
      </h2>
      {isExpanded && (
        <ul className={className}>
          {members.map((member) => (
            <li key={member.id}>{tileOf(member)}</li>
          ))}
        </ul>
      )}
    </section>
  );
}
