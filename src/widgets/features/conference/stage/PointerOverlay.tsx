import {
  useRef,
  useState,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
} from 'react';
import { useControls, useTransformComponent } from 'react-zoom-pan-pinch';

import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { afterArrow, spotAt, type Spot } from './pictureGeometry.ts';
import { createPointing } from './pointer.ts';
import { usePicture } from './usePicture.ts';

/** In px. A press that travels further moves the zoomed picture, and points at nothing. */
const STEADY_HAND = 12;

/** Lies exactly on the picture, zooms with it, takes the clicks and the keys, and shows the ripples. */
export function PointerOverlay({ outputVideo }: { outputVideo: RefObject<HTMLVideoElement | null> }) {
  const { platformService } = useWidgets();
  const { pointAt } = useService(createPointing);
  const picture = usePicture(outputVideo);
  const me = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant);
  const t = useTexts();
  const { zoomIn, zoomOut } = useControls();
  const [cross, setCross] = useState({ x: 0.5, y: 0.5 });
  const mayPoint = hasPermission('pointer', me, me);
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

  function pressKey(event: KeyboardEvent<HTMLElement>) {
    const { key, shiftKey, repeat } = event;
    const moved = afterArrow(cross, key, shiftKey);
    if (moved) setCross(moved);
    else if (key === 'Enter' || key === ' ') {
      if (!repeat) pointAt(cross);
    } else if (key === '+') void zoomIn();
    else if (key === '-') void zoomOut();
    else if (key === 'Escape') event.currentTarget.blur();
    else return;
    event.preventDefault();
  }

  return (
    picture && (
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- it takes the keys itself
      <div
        id={platformService.isIOSApp() && me.live.video.send ? 'ios-pointer-div' : undefined}
        className={`pointer-area ${mayPoint ? 'may-point' : ''}`}
        role="application"
        aria-label={t('conference.pointer.keys')}
        // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it takes the keys itself
        tabIndex={0}
        style={picture}
        onKeyDown={pressKey}
        onPointerDown={press}
        onClick={onVideoClick}
      >
        <Cross {...cross} />
        <Ripples />
      </div>
    )
  );
}

/** Where the keys point; seen while they have the picture. */
function Cross({ x, y }: Spot) {
  const zoom = useTransformComponent(({ state }) => state.scale);
  return (
    <span
      className="pointer-cross"
      style={{ left: `${x * 100}%`, top: `${y * 100}%`, scale: `${1 / zoom}` }}
    />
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
