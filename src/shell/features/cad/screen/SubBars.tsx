import { useEffect, useRef } from 'react';

import type { CadViewerCommand } from '../../../../protocol/cadViewer.ts';
import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { OpenViewer } from '../state/viewer.ts';
import type { Controls, Panels } from './controls.ts';
import { ControlButtons } from './ToolButton.tsx';

type SliderCommand = CadViewerCommand<'onSliderOpacity' | 'onSliderExplosion'>;

interface SliderProps {
  command: SliderCommand['command'];
  value: number;
  viewer: Pick<OpenViewer, 'slide' | 'issue'>;
  name: 'opacity' | 'expview';
  label: string;
  max: number;
  step: number;
  ticks: readonly number[];
}

/** The model follows it at once; the others learn of its value when it is let go. */
function Slider({ viewer, command, name, label, ticks, ...range }: SliderProps) {
  const input = useRef<HTMLInputElement>(null);
  const unsent = useRef<number>(undefined);

  useEffect(() => {
    const life = new AbortController();
    const send = () => {
      if (unsent.current !== undefined) viewer.issue({ command, value: unsent.current });
      unsent.current = undefined;
    };
    document.addEventListener('pointerup', send, life);
    document.addEventListener('pointercancel', send, life);
    // This event is for keys and screen readers, which release no pointer.
    input.current?.addEventListener('change', send, life);
    return () => life.abort();
  }, [viewer, command]);

  function slide(value: number) {
    unsent.current = value;
    viewer.slide({ command, value });
  }

  return (
    <>
      <input
        {...range}
        ref={input}
        id={`dddW-${name}`}
        type="range"
        className="cad-slider"
        min={0}
        list={`dddW-data-${name}`}
        aria-label={label}
        vuzix-focus="true"
        onChange={({ target }) => slide(Number(target.value))}
      />
      <datalist id={`dddW-data-${name}`}>
        {ticks.map((tick) => (
          <option key={tick} value={tick} aria-label={String(tick)} />
        ))}
      </datalist>
    </>
  );
}

export function SubBars({
  viewer,
  controls,
  panels,
}: {
  viewer: OpenViewer;
  controls: Controls;
  panels: Panels;
}) {
  const t = useTexts();
  const { opacity, explosion } = useValue(viewer.state);
  return (
    <div className="cad-sub-bars">
      {panels.navigationOpen && (
        <fieldset className="cad-surface" aria-label={t('dialog.cadViewer.tooltip.cameraControls')}>
          <ControlButtons controls={controls.camera} />
          <Slider
            viewer={viewer}
            command="onSliderOpacity"
            name="opacity"
            label={t('dialog.cadViewer.ariaLabel.opacity')}
            value={opacity}
            max={1}
            step={0.1}
            ticks={[0, 1]}
          />
        </fieldset>
      )}
      {panels.selectionOpen && (
        <fieldset className="cad-surface" aria-label={t('dialog.cadViewer.tooltip.modelManipulation')}>
          <ControlButtons controls={controls.model} />
          <Slider
            viewer={viewer}
            command="onSliderExplosion"
            name="expview"
            label={t('dialog.cadViewer.ariaLabel.explosion')}
            value={explosion.value}
            max={explosion.max}
            step={1}
            ticks={explosion.ticks}
          />
        </fieldset>
      )}
    </div>
  );
}
