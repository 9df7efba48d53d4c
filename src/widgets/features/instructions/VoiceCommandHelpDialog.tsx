import type { RefObject } from 'react';

import { DialogFrame } from '../../../ui/dialogs/DialogFrame.tsx';
import { DialogWindow } from '../../../ui/dialogs/DialogWindow.tsx';
import { ScrollWords } from '../../../ui/voice/ScrollWords.tsx';
import { usePhrases } from '../../../ui/voice/useVoice.ts';
import { VoiceHint } from '../../../ui/voice/VoiceCommandChips.tsx';
import { DialogPhrases } from '../../../ui/voice/VoiceLayer.tsx';
import { useTexts } from '../../app/useWidgets.ts';

import './voiceCommandHelpDialog.css';

const SCROLL_STEP = 200;

interface VoiceCommandHelpDialogProps {
  /** What is scrolled through. It only tells how far the window can go. */
  containerRef: RefObject<HTMLElement | null>;
  open?: boolean;
  onClose?(): void;
  voiceControlActive?: boolean;
}

/** Scrolls a screen by voice, and tells the words for it. */
export function VoiceCommandHelpDialog(props: VoiceCommandHelpDialogProps) {
  const { containerRef, open = false, onClose, voiceControlActive = false } = props;
  const t = useTexts();

  /** An embedded page scrolls in an area of its own, once the window has come to it. False at that area's end. */
  function scrollInside(step: number): boolean {
    const area = containerRef.current?.querySelector('.inline-pdf-area');
    if (!area) return false;
    const { top, bottom } = area.getBoundingClientRect();
    const isReached = step > 0 ? bottom <= window.innerHeight || top <= 0 : top >= 0;
    const before = area.scrollTop;
    if (isReached) area.scrollTop += step;
    return area.scrollTop !== before;
  }

  const scrollDown = () => {
    if (scrollInside(SCROLL_STEP)) return;
    const { clientHeight = 0, scrollHeight = 0 } = containerRef.current ?? {};
    const isNearEnd = window.scrollY >= clientHeight - window.innerHeight;
    window.scrollTo(0, isNearEnd ? scrollHeight : window.scrollY + SCROLL_STEP);
  };
  const scrollUp = () => {
    if (!scrollInside(-SCROLL_STEP)) window.scrollTo(0, Math.max(0, window.scrollY - SCROLL_STEP));
  };
  const down = t('instructions.run.step.button.scrollDown');
  const up = t('instructions.run.step.button.scrollUp');
  const close = t('general.button.close');
  const commands = { [down]: scrollDown, [up]: scrollUp };
  usePhrases(commands, voiceControlActive);
  return (
    <>
      <ScrollWords up={up} down={down} onUp={scrollUp} onDown={scrollDown} />
      {open && voiceControlActive && <DialogPhrases phrases={{ ...commands, [close]: () => onClose?.() }} />}
      {open && (
        <DialogWindow onClose={() => onClose?.()}>
          <DialogFrame
            title={t('instructions.run.dialog.speech-help.title')}
            tools={voiceControlActive && <VoiceHint phrase={close} className="voice-help-close" />}
            onClose={onClose}
            className="voice-help-commands"
          >
            <VoiceHint phrase={down} />
            <VoiceHint phrase={up} />
          </DialogFrame>
        </DialogWindow>
      )}
    </>
  );
}
