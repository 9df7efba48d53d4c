import { StatusPage, WayOut } from '../../../../ui/StatusPage.tsx';
import { useService, useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { CallInformationCard } from './CallInformationCard.tsx';
import { createJoining } from './joining.ts';
import { JoinLobby } from './JoinLobby.tsx';
import type { JoinView } from './joinRules.ts';
import { joinSlice } from './joinSlice.ts';

import './join.css';

interface Props {
  view: Exclude<JoinView, 'loading'>;
  inviteID: string;
  now: number;
}

/** What somebody sees who doesn't enter at once. */
export default function JoinPages({ view, inviteID, now }: Props) {
  const { call } = useWidgetsState(joinSlice.of);
  if (view === 'asking') return <AskingPage />;
  if (view !== 'lobby' || !call) return <JoinNoAccessView reason={view} />;
  return (
    <main className="join-page">
      <CallInformationCard call={call} />
      <JoinLobby call={call} inviteID={inviteID} now={now} />
    </main>
  );
}

/** Glasses ask to enter without a lobby. */
function AskingPage() {
  const joining = useService(createJoining);
  const t = useTexts();
  return (
    <StatusPage
      as="main"
      title={t('join.lobby.text.title')}
      text={t('join.lobby.text.requestedJoin')}
      waysOut={
        <WayOut isPrimary={false} autoFocus onClick={joining.joinLeave}>
          {t('general.button.cancel')}
        </WayOut>
      }
    />
  );
}

/** Heading and text of each end, by the keys below "join.noaccess.text". */
const ENDS: Record<string, { icon?: string; heading: string; text: string }> = {
  denied: { icon: 'block', heading: 'accessdenied', text: 'contactowner' },
  over: { icon: 'event_busy', heading: 'isOverTitle', text: 'isOver' },
  notValid: { icon: 'link_off', heading: 'error', text: 'notValid' },
  notFound: { icon: 'link_off', heading: 'error', text: 'notfound' },
  notAuthorized: { icon: 'lock', heading: 'error', text: 'notauthorized' },
  retrying: { heading: 'error', text: 'retrying' },
  unanswered: { icon: 'cloud_off', heading: 'error', text: 'unanswered' },
};

function JoinNoAccessView({ reason }: { reason: JoinView }) {
  const joining = useService(createJoining);
  const t = useTexts();
  const { icon, heading, text } = ENDS[reason] ?? ENDS.unanswered!;
  return (
    <StatusPage
      as="main"
      icon={icon}
      title={t(`join.noaccess.text.${heading}`)}
      text={t(`join.noaccess.text.${text}`)}
      waysOut={
        <WayOut autoFocus onClick={joining.joinLeave}>
          {t('join.noaccess.text.gotodashboard')}
        </WayOut>
      }
    />
  );
}
