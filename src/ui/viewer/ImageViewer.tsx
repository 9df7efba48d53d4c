import { useEffect, useRef, useState } from 'react';
import {
  TransformComponent,
  TransformWrapper,
  useControls,
  useTransformComponent,
} from 'react-zoom-pan-pinch';

import { useKit } from '../kit.ts';
import { Loader } from '../notices/Loader.tsx';
import { VoiceCommandChips } from '../voice/VoiceCommandChips.tsx';
import type { ViewerCommand } from './commands.ts';
import { ScrollPad } from './GlassesControls.tsx';
import { OrNotice } from './OrNotice.tsx';
import { SCROLLING, type ScrollCommands } from './pdfCommands.ts';
import { usePreventContextMenu } from './usePreventContextMenu.ts';
import { ViewerButton } from './ViewerButton.tsx';

import './imageViewer.css';

interface ZoomToolsProps {
  voiceControlActive?: boolean;
  /** Takes the zoom's operations, for the phrases of the owner. */
  assignImageCommands?(zoomIn: () => void, zoomOut: () => void, reset: () => void): void;
}

function ZoomTools({ voiceControlActive = false, assignImageCommands }: ZoomToolsProps) {
  const { t, isHmt1 } = useKit();
  const { zoomIn, zoomOut, resetTransform } = useControls();
  useEffect(() => assignImageCommands?.(zoomIn, zoomOut, resetTransform));

  const showsPhrases = voiceControlActive || isHmt1;
  const button = (icon: string, command: ViewerCommand, onPress: () => void) => {
    const phrase = t(`instructions.run.step.annyang.files.${command}`);
    return (
      <div data-phrase={phrase}>
        <ViewerButton
          icon={icon}
          phrase={phrase}
          showsPhrase={showsPhrases}
          placement="bottom-start"
          onPress={onPress}
        />
      </div>
    );
  };
  return (
    <div className={`image-viewer-tools${showsPhrases ? ' has-phrases' : ''}`}>
      {button('zoom_in', 'zoomIn', () => zoomIn())}
      {button('zoom_out', 'zoomOut', () => zoomOut())}
      {button('zoom_out_map', 'reset', () => resetTransform())}
    </div>
  );
}

/** In px, about a quarter of the screen of glasses. */
const STEP = 100;

/** Glasses have neither a finger nor a wheel to move a picture that is larger than their screen. */
function MoveTools() {
  const { t, isVuzix, isHmt1 } = useKit();
  const { panBy } = useControls();
  const isLarger = useTransformComponent(({ state }) => state.scale > 1);
  if (!isLarger || !(isVuzix || isHmt1)) return null;

  const commands: ScrollCommands = {
    scrollUp: () => panBy(0, STEP),
    scrollDown: () => panBy(0, -STEP),
    scrollLeft: () => panBy(STEP, 0),
    scrollRight: () => panBy(-STEP, 0),
  };
  if (!isHmt1) return <ScrollPad commands={commands} />;
  return (
    <VoiceCommandChips
      tooltips={SCROLLING.map((command) => [
        t(`instructions.run.step.annyang.files.pdfviewer.${command}`),
        commands[command],
      ])}
    />
  );
}

interface ImageViewerProps extends ZoomToolsProps {
  src: string;
  name?: string;
}

/** One picture, with wheel, fingers and buttons to look closer. */
export function ImageViewer(props: ImageViewerProps) {
  // Another file begins with a new state.
  return <OrNotice key={props.src}>{(fail) => <Picture {...props} onFailure={fail} />}</OrNotice>;
}

function Picture({ src, name = '', onFailure, ...tools }: ImageViewerProps & { onFailure(): void }) {
  const [isLoaded, setLoaded] = useState(false);
  const area = useRef<HTMLDivElement>(null);
  usePreventContextMenu(area);

  return (
    <div ref={area} className="image-viewer">
      {!isLoaded && <Loader size="big" />}
      <TransformWrapper smooth={false} wheel={{ step: 0.2 }} panning={{ velocityDisabled: true }}>
        <ZoomTools {...tools} />
        <MoveTools />
        <TransformComponent wrapperClass="image-viewer-area" contentClass="image-viewer-content">
          <img src={src} alt={name} draggable={false} onLoad={() => setLoaded(true)} onError={onFailure} />
        </TransformComponent>
      </TransformWrapper>
    </div>
  );
}
