import { useEffect, useEffectEvent, useMemo, useState } from 'react';

import { captureDevices } from '../../../../media/captureDevices.ts';
import { openDevices, stop, type OpenedDevices } from '../../../../media/openDevices.ts';
import { NO_CAMERA_ID, NO_MICROPHONE_ID } from '../../../../protocol/bridge.ts';
import { useKit } from '../../../../ui/kit.ts';
import { useTexts, useWidgets } from '../../../app/useWidgets.ts';

export const isNarrow = (width: number) => width < 501;

/** The picture of one camera, for as long as it is the chosen one. A new `attempt` opens it again. */
export function usePreview(camera: string | undefined, attempt: number) {
  const { createLogger, platformService } = useWidgets();
  const t = useTexts();
  const { notify } = useKit();
  const wanted = useMemo(
    () => (camera === undefined || camera === NO_CAMERA_ID ? null : { camera, attempt }),
    [camera, attempt],
  );
  const [answer, setAnswer] = useState<{ to: object; opened: OpenedDevices }>();

  const tellFailure = useEffectEvent((trouble: string) => {
    createLogger('Device Selection').error('onUserMediaError: ', trouble);
    notify(t('reusable.devices.notification.accessDenied'), 'error', {
      edge: isNarrow(window.innerWidth) ? 'top' : 'bottom',
      time: 10_000,
    });
  });

  useEffect(() => {
    if (!wanted) return;
    const life = new AbortController();
    const { signal } = life;
    createLogger('Device Selection').info('getUserMediaNative via constraints: ', wanted);
    const devices = { camera: wanted.camera, microphone: NO_MICROPHONE_ID };
    void openDevices(devices, signal, captureDevices(platformService)).then((opened) => {
      if (signal.aborted) return stop(opened.stream);
      signal.addEventListener('abort', () => stop(opened.stream));
      setAnswer({ to: wanted, opened });
      if (opened.camera) tellFailure(opened.camera);
    });
    return () => life.abort();
  }, [wanted, createLogger, platformService]);

  const opened = answer?.to === wanted ? answer.opened : undefined;
  return {
    stream: opened?.stream ?? null,
    loading: wanted !== null && !opened,
    error: Boolean(opened?.camera),
  };
}
