import type { Widgets } from '../../app/widgets.ts';
import { createConference } from './conference.ts';
import { conferenceSlice, type ConferenceSlice } from './conferenceSlice.ts';
import { joinAction } from './members.ts';

type Needs = Pick<Widgets, 'service' | 'widgetsStore'>;

/** Keeps this member in every feature that is open in the call, and opens the whiteboard on an awaited snapshot. */
export function createFeatureController({ service, widgetsStore }: Needs) {
  const { sendConferenceAction } = service(createConference);
  /** A join that the server doesn't carry out is not repeated. */
  const waitingToJoinFeatures = new Set<string>();
  let openSnapshotInWhiteboardIndex: number | false = false;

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
      sendConferenceAction(joinAction(feature, me));
    }
  }

  function check(): void {
    const conference = conferenceSlice.of(widgetsStore.getState());
    handleWhiteBoard(conference);
    handleJoin(conference);
  }

  return {
    /** With the number of own files at which the whiteboard is to open on the newest; false ends the wait. */
    onSnapshotInWhiteboard(index: number | false): void {
      openSnapshotInWhiteboardIndex = index;
      check();
    },

    follow(signal: AbortSignal): void {
      check();
      signal.addEventListener('abort', widgetsStore.subscribe(check));
    },
  };
}

export const followFeatures = ({ service }: Needs, signal: AbortSignal) =>
  service(createFeatureController).follow(signal);
