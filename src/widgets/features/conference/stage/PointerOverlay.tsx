import { useRef, useState, type MouseEvent, type PointerEvent, type RefObject } from 'react';
import { useTransformComponent } from 'react-zoom-pan-pinch';

import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useService, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { spotAt } from './pictureGeometry.ts';
import { createPointing } from './pointer.ts';
import { usePicture } from './usePicture.ts';

/** In px. A press that travels further moves the zoomed picture, and points at nothing. */
const STEADY_HAND = 12;

/** Lies exactly on the picture, zooms with it, takes the clicks and shows the ripples. */
export function PointerOverlay({ outputVideo }: { outputVideo: RefObject<HTMLVideoElement | null> }) {
  const { platformService } = useWidgets();
  const { pointAt } = useService(createPointing);
  const picture = usePicture(outputVideo);
  const me = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant);
  const pressedAt = useRef<{ clientX: number; clientY: number }>(undefined);

  function press({ clientX, clientY }: PointerEvent) {
    pressedAt.current = { clientX, clientY };
  }

  function onVideoClick(click: MouseEvent) {
    const { clientX, clientY } = pressedAt.current ?? click;
    if (Math.hypot(click.clientX - clientX, click.clientY - clientY) > STEADY_HAND) return;
    const spot = spotAt(click.currentTarget.getBoundingClientRect(), click);
    if (spot) pointAt(spot);
  }

  return (
    picture && (
      <div
        id={platformService.isIOSApp() && me.live.video.send ? 'ios-pointer-div' : undefined}
        className={`pointer-area ${hasPermission('pointer', me, me) ? 'may-point' : ''}`}
        role="presentation"
        style={picture}
        onPointerDown={press}
        onClick={onVideoClick}
      >
        <Ripples />
      </div>
    )
  );
}

function Ripples() {
  const { points, forget } = useService(createPointing);
  const zoom = useTransformComponent(({ state }) => state.scale);
  // What was pointed at before there was a picture is not shown on it.
  const [since] = useState(Date.now);
  const shown = useValue(points).filter(({ time }) => time >= since);
  return shown.map((point) => (
    <span
      key={point.uuid}
      className="pointer"
      style={{
        left: `${point.x * 100}%`,
        top: `${point.y * 100}%`,
        borderColor: point.color,
        scale: `${1 / zoom}`,
      }}
      onAnimationEnd={() => forget(point)}
    />
  ));
}
