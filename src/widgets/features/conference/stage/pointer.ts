import type { Spot } from '../../../../shared/moveByArrow.ts';
import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { state } from '../../../../shared/state.ts';
import { uuid } from '../../../../shared/uuid.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createConference } from '../conference.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { isOnPicture } from './pictureGeometry.ts';

const SHOWN_FOR = 1000;
/** At most so many spots are shown, so that no member can fill the others' picture with rings. */
const MOST_POINTS = 40;

export interface Point extends Spot {
  color: string;
  uuid: string;
  time: number;
}

/** The spots that members point at. They are kept as shares of the picture, which are the same in every window. */
export function createPointing({
  service,
  shellBridge,
  socketService,
  widgetsStore,
}: Pick<Widgets, 'service' | 'shellBridge' | 'socketService' | 'widgetsStore'>) {
  const { sendConferenceAction, received } = service(createConference);
  const points = state<Point[]>([]);
  const me = () => conferenceSlice.of(widgetsStore.getState()).currentParticipant;

  function add({ x, y, color, uuid: id }: Omit<Point, 'time'>): void {
    const time = Date.now();
    const young = points.get().filter((point) => point.time + SHOWN_FOR > time && point.uuid !== id);
    points.set([...young, { x, y, color, uuid: id, time }].slice(-MOST_POINTS));
  }

  received.on('pointer', ({ params }) => {
    if (params.originId !== me().id && isOnPicture(params)) add(params);
  });

  shellBridge.on('conference:show-point', ({ pointer }) => {
    if (isOnPicture(pointer)) add({ ...pointer, uuid: uuid() });
  });

  return {
    points,
    pointAt(spot: Spot): void {
      // Without a line it would reach the others later, when their picture shows something else.
      if (!socketService.isConnected || !hasPermission('pointer', me(), me())) return;
      const params = { ...spot, color: me().live.metadata.color, uuid: uuid() };
      add(params);
      sendConferenceAction({ name: 'pointer', params, destination: 'me' });
    },
    forget: (faded: Point) => points.set(points.get().filter((point) => point !== faded)),
  };
}
