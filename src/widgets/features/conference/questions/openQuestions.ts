import { useEffect } from 'react';

import type { ToShell } from '../../../../protocol/contract.ts';
import { useService } from '../../../app/useWidgets.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createJoinQuestions, type Loudness } from './joinQuestions.ts';

type Question = ToShell['conference:question'];

const NONE: Question = {};

/** What waits for this member's answer. The shell keeps its tools from hiding the last of them. */
export function createOpenQuestions({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  let open: Question[] = [];
  let latest = NONE;
  const tell = () => shellBridge.send('conference:question', latest);

  /** The shell makes room for whatever it is told, so it hears only what is new. */
  function change(questions: Question[]) {
    const next = questions.findLast(({ canWait }) => !canWait) ?? questions.at(-1) ?? NONE;
    const hasOnlyLost = next.canWait && latest.canWait && open.includes(next);
    const isNews = next !== latest && !hasOnlyLost;
    [open, latest] = [questions, next];
    if (isNews) tell();
  }

  shellBridge.onReady(tell);
  return {
    /** Until the returned function is called. */
    ask(asked: Question, loudness: Loudness = 'loud') {
      const question = loudness === 'loud' ? asked : { ...asked, isAside: true };
      if (loudness === 'loud' || loudness === 'beside') change([...open, question]);
      // It keeps the room that another has made.
      else if (open.some(({ canWait }) => canWait)) open = [...open, question];
      if (loudness === 'named')
        shellBridge.send('conference:question', { title: asked.title, isAside: true });
      return () => change(open.filter((other) => other !== question));
    },
  };
}

/** Of a screen that was loaded anew no question is left: the shell hears that at once. */
export const followQuestions = ({ service }: Widgets): void => void service(createOpenQuestions);

/** Tells the shell of a question as long as it shows. That of a `guest` can wait. */
export function useOpenQuestion(title: string, guest?: string) {
  const { ask } = useService(createOpenQuestions);
  const { announce } = useService(createJoinQuestions);
  useEffect(
    () =>
      guest === undefined ? ask({ title, canWait: false }) : ask({ title, canWait: true }, announce(guest)),
    [ask, announce, title, guest],
  );
}
