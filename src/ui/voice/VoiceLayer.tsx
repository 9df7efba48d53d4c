import { useEffect, useId, type ReactNode } from 'react';

import type { Phrases } from './phrases.ts';
import { LayerContext, layers, usePhrases } from './useVoice.ts';

/**
 * Has to stand around parts that cover the screen: while it is drawn only its own phrases are heard, and afterwards
 * those below again.
 */
export function VoiceLayer({ children }: { children: ReactNode }) {
  const id = useId();
  useEffect(() => {
    layers.set([...layers.get(), id]);
    return () => layers.set(layers.get().filter((layer) => layer !== id));
  }, [id]);
  return <LayerContext value={id}>{children}</LayerContext>;
}

function Listener({ phrases }: { phrases: Phrases }) {
  usePhrases(phrases);
  return null;
}

/** The answers of a dialog. Draw it for as long as the dialog is open. */
export function DialogPhrases({ phrases }: { phrases: Phrases }) {
  return (
    <VoiceLayer>
      <Listener phrases={phrases} />
    </VoiceLayer>
  );
}
