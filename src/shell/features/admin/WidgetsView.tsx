import { use, useEffect, useState } from 'react';

import { answerFrame } from '../../components/embedding/answerFrame.ts';
import RcWrapper from '../../components/embedding/RcWrapper.tsx';
import { useShell } from '../../core/useShell.ts';
import { ViewTitle } from './ViewFrame.tsx';

/** A screen of the widgets app as a view of the console. It follows the routes that the screen asks for. */
export function WidgetsView({ route }: { route: string }) {
  const shell = useShell();
  const [path, setPath] = useState(route);
  useEffect(() => shell.rcMessenger.onReady(() => answerFrame(shell, setPath)), [shell]);
  return (
    <section className="console-embedded">
      <h2>{use(ViewTitle)}</h2>
      <RcWrapper path={path} />
    </section>
  );
}
