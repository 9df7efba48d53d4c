import {
  useLayoutEffect,
  useRef,
  useState,
  type KeyboardEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
} from 'react';
import { useControls, useTransformComponent } from 'react-zoom-pan-pinch';

import { moveByArrow, type Spot } from '../../../../shared/moveByArrow.ts';
import { hasPermission } from '../../../../shared/rules/permissions.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useWayBack } from '../../../../ui/hooks/useWayBack.ts';
import { KeyCross } from '../../../../ui/KeyCross.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { conferenceSlice } from '../conferenceSlice.ts';
import { spotAt } from './pictureGeometry.ts';
import { createPointing } from './pointer.ts';
import { usePicture } from './usePicture.ts';

/** In px. A press that travels further moves the zoomed picture instead of pointing. */
const STEADY_HAND = 12;

/** The change of the scale with each press of a key. */
const ZOOM_STEP = 0.5;

/** Lies exactly on the picture, zooms with it, takes the clicks and the keys, and shows the ripples. */
export function PointerOverlay({ outputVideo }: { outputVideo: RefObject<HTMLVideoElement | null> }) {
  const { platformService } = useWidgets();
  const { pointAt } = useService(createPointing);
  const picture = usePicture(outputVideo);
  const me = useWidgetsState((state) => conferenceSlice.of(state).currentParticipant);
  const t = useTexts();
  const { zoomIn, zoomOut } = useControls();
  const [cross, setCross] = useState({ x: 0.5, y: 0.5 });
  const { onFocus, goBack } = useWayBack();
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
    const moved = moveByArrow(cross, key, shiftKey);
    if (moved) setCross(moved);
    else if (key === 'Enter' || key === ' ') {
      if (!repeat) pointAt(cross);
    } else if (key === '+') void zoomIn(ZOOM_STEP, 0);
    else if (key === '-') void zoomOut(ZOOM_STEP, 0);
    else if (key === 'Escape') goBack();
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
        onFocus={onFocus}
        onKeyDown={pressKey}
        onPointerDown={press}
        onClick={onVideoClick}
      >
        {mayPoint && <Cross {...cross} />}
        <Ripples />
      </div>
    )
  );
}

/** In px, between the cross and the window's edge. */
const MARGIN = 24;

/** The cross that the keys move. A zoomed picture moves with it, so that it never leaves the window. */
function Cross({ x, y }: Spot) {
  const cross = useRef<HTMLSpanElement>(null);
  const { panBy } = useControls();
  const zoom = useTransformComponent(({ state }) => state.scale);

  useLayoutEffect(() => {
    const picture = cross.current?.parentElement;
    const window = picture?.closest('.conference-zoom-area')?.getBoundingClientRect();
    if (!picture?.matches(':focus-visible') || !window || zoom === 1) return;
    const { left, top, width, height } = picture.getBoundingClientRect();
    const beyond = (place: number, least: number, most: number) =>
      Math.max(least + MARGIN - place, 0) + Math.min(most - MARGIN - place, 0);
    const right = beyond(left + x * width, window.left, window.right);
    const down = beyond(top + y * height, window.top, window.bottom);
    if (right || down) void panBy(right, down, 0);
  }, [x, y, zoom, panBy]);

  return <KeyCross ref={cross} x={x} y={y} zoom={zoom} />;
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
