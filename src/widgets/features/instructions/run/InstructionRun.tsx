import { useEffect, useState } from 'react';

import { isGone } from '../../../../shared/requests/RequestError.ts';
import { Loader } from '../../../../ui/notices/Loader.tsx';
import { StatusPage, TryAgain, WayOut } from '../../../../ui/notices/StatusPage.tsx';
import { createSpeechOutputService } from '../../../../ui/voice/speechOutputService.ts';
import type { ScreenProps } from '../../../app/addresses/routes.ts';
import { Themed } from '../../../app/screen/Themed.tsx';
import { useService, useTexts, useWidgets, useWidgetsState } from '../../../app/useWidgets.ts';
import { createRun, takeHistoryState } from './run.ts';
import { runSlice } from './runSlice.ts';
import { RunViews } from './RunViews.tsx';

/** Follows one instruction, from its start page through its steps to the checklist. */
export default function InstructionRun({ params: { id = '' }, query }: ScreenProps) {
  const t = useTexts();
  const widgets = useWidgets();
  const { service } = widgets;
  const run = useService(createRun);
  const instruction = useWidgetsState((state) => runSlice.of(state).instruction);
  const [historyState] = useState(() => takeHistoryState(widgets, query));
  const [attempt, setAttempt] = useState(0);
  // Before the answer, the slice may hold an earlier run.
  const [answered, setAnswered] = useState<{ request: string; error: unknown }>();
  const request = `${id} ${attempt}`;

  useEffect(() => {
    const life = new AbortController();
    void run
      .requestInstruction(id, life.signal)
      .then((error) => life.signal.aborted || setAnswered({ request, error }));
    return () => life.abort();
  }, [run, id, request]);

  // Made now, the speech output has its voices by the first step.
  useEffect(() => service(createSpeechOutputService).cancel, [service]);

  const leave = () => run.leave(historyState);
  if (answered?.request !== request) return <Loader size="small" />;
  if (!instruction) {
    const back = t('instructions.run.step.button.previousStep');
    if (isGone(answered.error)) {
      const wayOut = <WayOut onClick={leave}>{back}</WayOut>;
      return <StatusPage as="main" icon="error" title={t('general.label.isGone')} waysOut={wayOut} />;
    }
    return (
      <StatusPage
        as="main"
        icon="error"
        title={t('instructions.run.loadError')}
        waysOut={
          <>
            <TryAgain retry={() => setAttempt(attempt + 1)} />
            <WayOut isPrimary={false} onClick={leave}>
              {back}
            </WayOut>
          </>
        }
      />
    );
  }
  return (
    <Themed>
      <RunViews instruction={instruction} onLeave={leave} />
    </Themed>
  );
}
