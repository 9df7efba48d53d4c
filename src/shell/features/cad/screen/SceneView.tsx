import { useCallback, useEffect, useRef } from 'react';
import { flushSync } from 'react-dom';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { KeyCross } from '../../../../ui/KeyCross.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { runScene } from '../scene/runScene.ts';
import type { SceneStatus } from '../scene/sceneStatus.ts';
import type { OpenViewer } from '../state/viewer.ts';
import { LabelInput } from './LabelInput.tsx';
import { PeerFrame } from './PeerFrame.tsx';
import { showPointers } from './pointers.ts';
import { useSceneKeys } from './useSceneKeys.ts';

/** The model's canvas and what lies directly over it. */
export function SceneView({ viewer, sceneStatus }: { viewer: OpenViewer; sceneStatus: SceneStatus }) {
  const shell = useShell();
  const t = useTexts();
  const { peerViewActive, showGamePad } = useValue(viewer.settings);
  const isReady = useValue(sceneStatus.isReady);
  const error = useValue(sceneStatus.error);
  const labelInput = useValue(sceneStatus.labelInput);
  const container = useRef<HTMLDivElement>(null);
  const overlay = useRef<HTMLCanvasElement>(null);
  const joystickZone = useRef<HTMLDivElement>(null);
  const { cross, keys } = useSceneKeys(sceneStatus);
  /** The label was begun by keys, at their cross. */
  const isByKeys = useRef(false);
  const noteKeys = () => {
    if (sceneStatus.labelInput.get())
      isByKeys.current = container.current?.matches(':focus-visible') ?? false;
  };
  useEffect(() => sceneStatus.labelInput.watch(noteKeys));
  const closeLabelInput = useCallback(() => {
    // The input goes first, or Escape would lead back to it.
    flushSync(() => sceneStatus.labelInput.set(undefined));
    container.current?.focus({ focusVisible: isByKeys.current });
  }, [sceneStatus]);

  useEffect(() => {
    if (!container.current || !overlay.current) return undefined;
    const life = new AbortController();
    runScene(shell, {
      viewer,
      sceneStatus,
      container: container.current,
      overlay: overlay.current,
      joystickZone: joystickZone.current,
      signal: AbortSignal.any([viewer.signal, life.signal]),
    });
    return () => life.abort();
  }, [shell, viewer, sceneStatus]);

  useEffect(() => {
    const life = new AbortController();
    if (isReady && container.current) showPointers(shell.broadcasts, container.current, life.signal);
    return () => life.abort();
  }, [shell, isReady]);

  return (
    <>
      <div id="dddW-white" aria-busy={!isReady && !error}>
        <div
          ref={container}
          id="dddW-webglContainer"
          role="application"
          aria-label={t('dialog.cadViewer.ariaLabel.keys')}
          // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it takes the keys itself
          tabIndex={0}
          {...keys}
        >
          <KeyCross {...cross} />
        </div>
      </div>
      {peerViewActive && <PeerFrame viewer={viewer} />}
      <div id="dddW-selection-container" className="cad-layer">
        <canvas ref={overlay} id="dddW-selection" width={0} height={0} />
      </div>
      {viewer.isMobile && (
        <div id="dddW-gamepad" hidden={!showGamePad}>
          <div ref={joystickZone} id="dddW-gamepad-one" />
        </div>
      )}
      {labelInput && <LabelInput wanted={labelInput} close={closeLabelInput} />}
    </>
  );
}
