import { useEffect, useState } from 'react';

import { answerFrame } from '../../components/embedding/answerFrame.ts';
import RcWrapper from '../../components/embedding/RcWrapper.tsx';
import { useShell } from '../../core/useShell.ts';

/** A screen of the widgets app as a view of the console. It follows the routes that the screen asks for. */
export function WidgetsView({ route }: { route: string }) {
  const shell = useShell();
  const [path, setPath] = useState(route);
  useEffect(() => shell.rcMessenger.onReady(() => answerFrame(shell, setPath)), [shell]);
  return <RcWrapper path={path} />;
}
