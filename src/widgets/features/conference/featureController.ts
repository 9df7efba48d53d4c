import type { ConferenceFeature, SentAction } from '../../../protocol/conference.ts';
import type { Widgets } from '../../app/widgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice, type ConferenceSlice } from './conferenceSlice.ts';
import { joinAction } from './members.ts';

type Needs = Pick<Widgets, 'service' | 'widgetsStore'>;

/** Keeps this member in every feature that is open in the call, and opens the whiteboard on an awaited snapshot. */
export function createFeatureController({ service, widgetsStore }: Needs) {
  const { sendConferenceAction, sent } = service(createConference);
  /** The features that this client has asked to join. A join that the server doesn't carry out isn't repeated. */
  const waitingToJoinFeatures = new Set<string>();
  /**
   * The modes in which this member has joined features that the state doesn't list yet. The join that follows must keep
   * that mode.
   */
  const earlyModes = new Map<string, ConferenceFeature['mode']>();
  let openSnapshotInWhiteboardIndex: number | false = false;

  const current = () => conferenceSlice.of(widgetsStore.getState());

  function handleWhiteBoard({ currentParticipant }: ConferenceSlice): void {
    const { files } = currentParticipant.live;
    const image = files.at(-1)?.name;
    if (!image || files.length !== openSnapshotInWhiteboardIndex) return;
    openSnapshotInWhiteboardIndex = false;
    sendConferenceAction({
      name: 'feature',
      params: { open: true, feature: 'whiteboard', data: { image } },
      destination: 'me',
    });
  }

  function handleJoin({ call, currentParticipant: me }: ConferenceSlice): void {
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

  function noteEarlyJoin({ feature, mode }: SentAction<'join_feature'>['params']): void {
    if (!current().call.activeArea.features.some(({ name }) => name === feature))
      earlyModes.set(feature, mode);
  }

  function check(): void {
    const conference = current();
    handleWhiteBoard(conference);
    handleJoin(conference);
  }

  return {
    /**
     * Opens the whiteboard on the newest of this member's files, once there are `index` of them. `false` ends the wait.
     */
    onSnapshotInWhiteboard(index: number | false): void {
      openSnapshotInWhiteboardIndex = index;
      check();
    },

    follow(signal: AbortSignal): void {
      check();
      sent.on('join_feature', ({ params }) => noteEarlyJoin(params), { signal });
      signal.addEventListener('abort', widgetsStore.subscribe(check));
    },
  };
}

export const followFeatures = ({ service }: Needs, signal: AbortSignal) =>
  service(createFeatureController).follow(signal);
