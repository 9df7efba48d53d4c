import { Suspense, useEffect, useEffectEvent } from 'react';

import { useKit } from '../../../../ui/kit.ts';
import { lazyPart } from '../../../../ui/lazyPart.tsx';
import { StatusPage, WayOut } from '../../../../ui/notices/StatusPage.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { CallInformationCard } from './CallInformationCard.tsx';
import { createJoining } from './joining.ts';
import { JoinLobby } from './JoinLobby.tsx';
import { needsConsent, type JoinView } from './joinRules.ts';
import { joinSlice } from './joinSlice.ts';

import './join.css';

const RecordingOptIn = lazyPart(() => import('./RecordingOptIn.tsx'));

/** Milliseconds in which somebody with glasses reads that they may not enter. */
const DENIAL_TIME = 3000;

interface Props {
  view: Exclude<JoinView, 'loading'>;
  inviteID: string;
  now: number;
}

/** What somebody sees who doesn't enter at once. */
export default function JoinPages({ view, inviteID, now }: Props) {
  const join = useWidgetsState(joinSlice.of);
  const { call, error } = join;
  const { shellBridge } = useWidgets();
  useEffect(() => shellBridge.send('conference:lobby-opened', undefined), [shellBridge]);
  useReturnAfterDenial(view === 'denied');
  if (view === 'asking') return <AskingPage />;
  if (view !== 'lobby' || !call) return <JoinNoAccessView reason={view} message={error?.message} />;
  return (
    <main className="join-page">
      <CallInformationCard call={call} inviteID={inviteID} />
      <JoinLobby call={call} inviteID={inviteID} now={now} />
      <Suspense>{needsConsent(join) && <RecordingOptIn />}</Suspense>
    </main>
  );
}

/** Glasses go back by themselves: their wearer has no hand free. */
function useReturnAfterDenial(isDenied: boolean) {
  const { platformService } = useWidgets();
  const { joinLeave } = useService(createJoining);
  const t = useTexts();
  const { notify } = useKit();
  const tell = useEffectEvent(() =>
    notify(t('join.noaccess.text.accessdenied'), 'error', { time: DENIAL_TIME }),
  );

  useEffect(() => {
    if (!isDenied || !platformService.isSmartGlasses()) return;
    tell();
    const reading = setTimeout(joinLeave, DENIAL_TIME);
    return () => clearTimeout(reading);
  }, [isDenied, platformService, joinLeave]);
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
const ENDS: Record<string, { icon?: string; subject?: string; heading: string; text?: string }> = {
  denied: { icon: 'block', subject: 'joinrequest', heading: 'accessdenied', text: 'contactowner' },
  over: { icon: 'event_busy', heading: 'isOverTitle', text: 'isOver' },
  cancelled: { icon: 'event_busy', heading: 'isOverTitle' },
  notValid: { icon: 'link_off', heading: 'error', text: 'notValid' },
  notFound: { icon: 'link_off', heading: 'error', text: 'notfound' },
  notAuthorized: { icon: 'lock', heading: 'error', text: 'notauthorized' },
  failed: { icon: 'error', heading: 'error' },
  retrying: { heading: 'error', text: 'retrying' },
  unanswered: { icon: 'cloud_off', heading: 'error', text: 'unanswered' },
};

function JoinNoAccessView({ reason, message }: { reason: JoinView; message?: string }) {
  const joining = useService(createJoining);
  const t = useTexts();
  const { icon, subject, heading, text } = ENDS[reason] ?? ENDS.unanswered!;
  return (
    <StatusPage
      as="main"
      icon={icon}
      subject={subject && t(`join.noaccess.text.${subject}`)}
      title={t(`join.noaccess.text.${heading}`)}
      text={text ? t(`join.noaccess.text.${text}`) : reason === 'failed' ? message : undefined}
      waysOut={
        <WayOut autoFocus onClick={joining.joinLeave}>
          {t('join.noaccess.text.gotodashboard')}
        </WayOut>
      }
    />
  );
}
