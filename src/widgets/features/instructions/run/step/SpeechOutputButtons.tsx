import { useEffect, useEffectEvent, useState } from 'react';

import { onCovered } from '../../../../../ui/dialogs/leaveDialog.ts';
import { IconButton } from '../../../../../ui/icons/IconButton.tsx';
import { useKit } from '../../../../../ui/kit.ts';
import { createSpeechOutputService } from '../../../../../ui/voice/speechOutputService.ts';
import { usePhrases } from '../../../../../ui/voice/useVoice.ts';
import { VoiceHint } from '../../../../../ui/voice/VoiceCommandChips.tsx';
import { useService, useTexts } from '../../../../app/useWidgets.ts';

interface SpeechOutputButtonsProps {
  text: string;
  /** The language that it is written in. */
  locale: string;
  voiceControlActive: boolean;
}

/** Reads a text aloud, for as long as it is shown. */
export function SpeechOutputButtons({ text, locale, voiceControlActive }: SpeechOutputButtonsProps) {
  const t = useTexts();
  const { updateKeyFocus } = useKit();
  const speech = useService(createSpeechOutputService);
  const [state, setState] = useState<'idle' | 'running' | 'paused'>('idle');
  const isRunning = state === 'running';
  useEffect(updateKeyFocus, [updateKeyFocus, state]);

  useEffect(() => {
    speech.registerOnEnd(() => setState('idle'));
    return () => {
      speech.clearOnEnd();
      speech.cancel();
    };
  }, [speech]);

  function play() {
    if (!text) return;
    if (state === 'paused') speech.resume();
    else {
      speech.init(text, locale);
      speech.speak();
    }
    setState('running');
  }
  function pause() {
    if (!isRunning) return;
    speech.pause();
    setState('paused');
  }
  function stop() {
    speech.cancel();
    setState('idle');
  }
  // A call that rings is heard alone.
  const hush = useEffectEvent(pause);
  useEffect(() => (isRunning ? onCovered(window.frameElement, () => hush()) : undefined), [isRunning]);

  const phrase = (command: 'play' | 'pause' | 'stop') => t(`instructions.run.step.annyang.speech.${command}`);
  usePhrases(
    { [phrase('play')]: play, [phrase('pause')]: pause, [phrase('stop')]: stop },
    speech.isSupported,
  );

  if (!speech.isSupported) return null;
  const first = phrase(isRunning ? 'pause' : 'play');
  return (
    <div className="run-speech">
      <IconButton
        icon={isRunning ? 'voice_over_off' : 'record_voice_over'}
        label={first}
        disabled={!text}
        onClick={isRunning ? pause : play}
      />
      {voiceControlActive && text && <VoiceHint phrase={first} />}
      <IconButton icon="stop" label={phrase('stop')} disabled={state === 'idle'} onClick={stop} />
      {voiceControlActive && isRunning && <VoiceHint phrase={phrase('stop')} />}
    </div>
  );
}
