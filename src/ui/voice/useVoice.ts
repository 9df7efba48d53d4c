import {
  createContext,
  useCallback,
  useContext,
  useEffect,
  useEffectEvent,
  useId,
  useSyncExternalStore,
} from 'react';

import { state } from '../../shared/state.ts';
import { isFrameCovered } from '../dialogs/leaveDialog.ts';
import { useValue } from '../hooks/useValue.ts';
import type { Phrases } from './phrases.ts';
import { browserSpeech } from './speech.ts';
import { createVoiceCommandService } from './voiceCommandService.ts';

/** All screens of a page share one recogniser. Made with the first screen that listens, so that no other page pays. */
export const VoiceContext = createContext(
  createVoiceCommandService({
    speech: browserSpeech(),
    getLanguage: () => document.documentElement.lang,
  }),
);

export const useVoiceCommandService = () => useContext(VoiceContext);

/** Whether voice control is on; draws again when that changes. */
export function useIsListening(): boolean {
  const service = useVoiceCommandService();
  const id = useId();
  const watch = useCallback(
    (tell: () => void) => {
      service.registerChangedCallback(id, tell);
      return () => service.unregisterChangedCallback(id);
    },
    [service, id],
  );
  return useSyncExternalStore(watch, service.isEnabled);
}

/** What covers the screen, the topmost last. */
export const layers = state<readonly string[]>([]);

/** The layer that a part stands in; none on the screen itself. */
export const LayerContext = createContext<string | undefined>(undefined);

/** A part's phrases, for as long as it's shown, uncovered and `isActive`. Of equal texts the latest is heard. */
export function usePhrases(phrases: Phrases, isActive = true): void {
  const service = useVoiceCommandService();
  const run = useEffectEvent((phrase: string, spoken: string) => {
    // A dialog of the page around, such as a call that rings, has words of its own on its buttons.
    if (!isFrameCovered()) phrases[phrase]?.(spoken);
  });
  const isHeard = useValue(layers).at(-1) === useContext(LayerContext) && isActive;
  const texts = JSON.stringify(Object.keys(phrases));

  useEffect(() => {
    if (!isHeard) return;
    const own: string[] = JSON.parse(texts);
    service.remove(own);
    service.add(Object.fromEntries(own.map((phrase) => [phrase, (spoken) => run(phrase, spoken)])));
    return () => service.remove(own);
  }, [service, texts, isHeard]);
}
