import { useKit } from '../../../../ui/kit.ts';
import { useIsListening, useVoiceCommandService } from '../../../../ui/voice/useVoice.ts';
import { useTexts } from '../../../app/useWidgets.ts';
import { RunButton } from './RunPage.tsx';

/** Switches voice control, and opens its help. */
export function VoiceButtons({ onHelp }: { onHelp(): void }) {
  const t = useTexts();
  const { notify } = useKit();
  const voiceCommandService = useVoiceCommandService();
  const isOn = useIsListening();
  const tellWhy = (error: string) => {
    const isBlocked = error === 'not-allowed';
    notify(t(isBlocked ? 'conference.notification.microphone.error.access' : 'general.label.error'), 'error');
  };
  return (
    <>
      <RunButton
        isMinor
        icon={isOn ? 'mic' : 'mic_off'}
        text={t('instructions.run.actions.speech-recognition')}
        className={isOn ? '' : 'is-off'}
        aria-pressed={isOn}
        onClick={() => (isOn ? voiceCommandService.abort() : voiceCommandService.resume(tellWhy))}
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
