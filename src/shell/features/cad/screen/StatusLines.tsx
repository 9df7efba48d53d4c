import { useEffect, useState } from 'react';

import { useValue } from '../../../../ui/hooks/useValue.ts';
import { useRetry } from '../../../../ui/notices/useRetry.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { SceneStatus } from '../scene/sceneStatus.ts';
import { isWaitingForPartner } from '../state/peers.ts';
import type { OpenViewer } from '../state/viewer.ts';

const DOT_INTERVAL = 400;
const MOST_DOTS = 3;

function DottedLine({ id, word }: { id: string; word: string }) {
  const [dots, setDots] = useState(0);
  useEffect(() => {
    const timer = setInterval(() => setDots((count) => (count + 1) % (MOST_DOTS + 1)), DOT_INTERVAL);
    return () => clearInterval(timer);
  }, []);
  return (
    <span id={id} className="cad-surface">
      {word}
      <span className="cad-dots" aria-hidden>
        {'. '.repeat(dots)}
      </span>
    </span>
  );
}

export function StatusLines({ viewer, sceneStatus }: { viewer: OpenViewer; sceneStatus: SceneStatus }) {
  const loadingWord = useValue(sceneStatus.loadingWord);
  const t = useTexts();
  const error = useValue(sceneStatus.error);
  useRetry(error?.onRetry);
  const isWaiting = isWaitingForPartner(useValue(viewer.peers)) && viewer.isInCall && !error;
  return (
    <output className="cad-status">
      {loadingWord && <DottedLine id="dddW-loadingText" word={loadingWord} />}
      {isWaiting && <DottedLine id="dddW-waitingText" word="WAITING FOR PARTNER " />}
      {error && (
        <>
          <span id="dddW-errorText" className="cad-surface" role="alert">
            {error.text}
          </span>
          <button type="button" className="button is-primary" onClick={error.onRetry} vuzix-focus="true">
            {t('general.button.tryAgain')}
          </button>
        </>
      )}
    </output>
  );
}
