import { useIsListening, useVoiceCommandService } from '../../../../ui/voice/useVoice.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { RunButton } from './RunPage.tsx';

/** Switches voice control, and opens its help. */
export function VoiceButtons({ onHelp }: { onHelp(): void }) {
  const t = useTexts();
  const voiceCommandService = useVoiceCommandService();
  const isOn = useIsListening();
  return (
    <>
      <RunButton
        isMinor
        icon={isOn ? 'mic' : 'mic_off'}
        text={t('instructions.run.actions.speech-recognition')}
        className={isOn ? '' : 'is-off'}
        aria-pressed={isOn}
        onClick={isOn ? voiceCommandService.abort : voiceCommandService.resume}
      />
      <RunButton
        isMinor
        icon="help_outline"
        text={t('instructions.run.actions.speech-help')}
        disabled={!isOn}
        onClick={onHelp}
      />
    </>
  );
}
