import type { ConferenceFeature } from '../../../protocol/conference.ts';
import type { Widgets } from '../../app/widgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice } from './conferenceSlice.ts';
import { joinAction } from './members.ts';

/** Keeps this member in every feature that is open in the call. */
export function followFeatures(
  { service, widgetsStore }: Pick<Widgets, 'service' | 'widgetsStore'>,
  signal: AbortSignal,
): void {
  const { sendConferenceAction, sent } = service(createConference);
  /** The features that this client has asked to join. A join that the server doesn't carry out isn't repeated. */
  const waitingToJoinFeatures = new Set<string>();
  /**
   * The modes in which this member has joined features that the state doesn't list yet. The join that follows must keep
   * that mode.
   */
  const earlyModes = new Map<string, ConferenceFeature['mode']>();
  const current = () => conferenceSlice.of(widgetsStore.getState());

  function handleJoin(): void {
    const { call, currentParticipant: me } = current();
    const { features } = call.activeArea;
    if (features.length <= me.live.features.length) return waitingToJoinFeatures.clear();
    for (const feature of features) {
      if (
        waitingToJoinFeatures.has(feature.name) ||
        me.live.features.some(({ name }) => name === feature.name)
      )
        continue;
      waitingToJoinFeatures.add(feature.name);
      const mode = earlyModes.get(feature.name) ?? feature.mode;
      earlyModes.delete(feature.name);
      sendConferenceAction(joinAction({ ...feature, mode }, me));
    }
  }

  handleJoin();
  sent.on(
    'join_feature',
    ({ params: { feature, mode } }) => {
      if (!current().call.activeArea.features.some(({ name }) => name === feature))
        earlyModes.set(feature, mode);
    },
    { signal },
  );
  signal.addEventListener('abort', widgetsStore.subscribe(handleJoin));
}
