import { use, useEffect, useState } from 'react';

import { answerFrame } from '../../components/embedding/answerFrame.ts';
import RcWrapper from '../../components/embedding/RcWrapper.tsx';
import { useInnerScreens } from '../../components/embedding/useInnerScreens.ts';
import { useShell } from '../../core/useShell.ts';
import { ViewTitle } from './ViewFrame.tsx';

/** A screen of the widgets app as a view of the console. It follows the routes that the screen asks for. */
export function WidgetsView({ route }: { route: string }) {
  const shell = useShell();
  const opened = useInnerScreens(route);
  const [asked, setAsked] = useState<string>();
  useEffect(() => shell.rcMessenger.onReady(() => answerFrame(shell, setAsked)), [shell]);
  return (
    <section className="console-embedded">
      <h2>{use(ViewTitle)}</h2>
      <RcWrapper path={asked ?? opened} />
    </section>
  );
}
