import { Icon } from '../../../ui/Icon.tsx';
import { Loader } from '../../../ui/Loader.tsx';
import { useService, useTexts, useWidgetsState } from '../../app/useWidgets.ts';
import { CallInformationCard } from './CallInformationCard.tsx';
import { createJoining } from './joining.ts';
import { JoinLobby } from './JoinLobby.tsx';
import type { JoinView } from './joinRules.ts';
import { joinSlice } from './joinSlice.ts';

import '../../../ui/button.css';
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
    <main className="join-page">
      <section className="join-card is-alone">
        <Loader size="medium" />
        <output>{t('join.lobby.text.requestedJoin')}</output>
        <button type="button" className="button" autoFocus vuzix-focus="true" onClick={joining.joinLeave}>
          {t('general.button.cancel')}
        </button>
      </section>
    </main>
  );
}

/** Heading and text of each end, by the keys below "join.noaccess.text". */
const ENDS: Record<string, { icon: string; heading: string; text: string }> = {
  denied: { icon: 'block', heading: 'accessdenied', text: 'contactowner' },
  over: { icon: 'event_busy', heading: 'isOverTitle', text: 'isOver' },
  notValid: { icon: 'link_off', heading: 'error', text: 'notValid' },
  notFound: { icon: 'link_off', heading: 'error', text: 'notfound' },
  notAuthorized: { icon: 'lock', heading: 'error', text: 'notauthorized' },
  unanswered: { icon: 'cloud_off', heading: 'error', text: 'unanswered' },
};

function JoinNoAccessView({ reason }: { reason: JoinView }) {
  const joining = useService(createJoining);
  const t = useTexts();
  const { icon, heading, text } = ENDS[reason] ?? ENDS.unanswered!;
  return (
    <main className="join-page">
      <section className="join-card is-alone" role="alert">
        <Icon name={icon} size={56} />
        <h1>{t(`join.noaccess.text.${heading}`)}</h1>
        <p>{t(`join.noaccess.text.${text}`)}</p>
        <button
          type="button"
          className="button is-primary"
          autoFocus
          vuzix-focus="true"
          onClick={joining.joinLeave}
        >
          {t('join.noaccess.text.gotodashboard')}
        </button>
      </section>
    </main>
  );
}
