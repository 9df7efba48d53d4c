import { useEffect } from 'react';

import type { ToShell } from '../../../../protocol/contract.ts';
import { useService } from '../../../app/useWidgets.ts';
import type { Widgets } from '../../../app/widgets.ts';
import { createJoinQuestions, type Loudness } from './joinQuestions.ts';

type Question = ToShell['conference:question'];

const NONE: Question = {};

/**
 * Collects the questions that wait for this member's answer. The shell keeps its tools from hiding the latest of them.
 */
export function createOpenQuestions({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  let open: Question[] = [];
  let latest = NONE;
  const tell = () => shellBridge.send('conference:question', latest);

  /** The shell makes room for every question that it is told of, so it is only told of new ones. */
  function change(questions: Question[]) {
    const next = questions.findLast(({ canWait }) => !canWait) ?? questions.at(-1) ?? NONE;
    const hasOnlyLost = next.canWait && latest.canWait && open.includes(next);
    const isNews = next !== latest && !hasOnlyLost;
    [open, latest] = [questions, next];
    if (isNews) tell();
  }

  shellBridge.onReady(tell);
  return {
    /** The question stays open until the returned function is called. */
    ask(asked: Question, loudness: Loudness = 'loud') {
      const question = loudness === 'loud' ? asked : { ...asked, isAside: true };
      if (loudness === 'loud' || loudness === 'beside') change([...open, question]);
      // The question also counts as open in the room that an earlier one has made.
      else if (open.some(({ canWait }) => canWait)) open = [...open, question];
      if (loudness === 'named')
        shellBridge.send('conference:question', { title: asked.title, isAside: true });
      return () => change(open.filter((other) => other !== question));
    },
  };
}

/** After the screen was loaded anew no question is open. The shell is told that at once. */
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
