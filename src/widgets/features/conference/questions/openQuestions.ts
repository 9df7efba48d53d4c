import { useEffect } from 'react';

import type { ToShell } from '../../../../protocol/contract.ts';
import { useService } from '../../../app/useWidgets.ts';
import type { Widgets } from '../../../app/widgets.ts';

type Question = ToShell['conference:question'];

/** What waits for this member's answer. The shell keeps its tools from hiding the last of them. */
export function createOpenQuestions({ shellBridge }: Pick<Widgets, 'shellBridge'>) {
  let open: Question[] = [];
  const change = (questions: Question[]) => {
    open = questions;
    shellBridge.send('conference:question', open.findLast(({ canWait }) => !canWait) ?? open.at(-1) ?? {});
  };
  // Of a screen that was loaded anew nothing is left.
  change([]);
  return {
    /** Until the returned function is called. */
    ask(question: Question) {
      change([...open, question]);
      return () => change(open.filter((other) => other !== question));
    },
  };
}

/** Tells the shell of a question as long as it shows; without a title there is none. */
export function useOpenQuestion(title?: string, canWait = false) {
  const { ask } = useService(createOpenQuestions);
  useEffect(() => (title === undefined ? undefined : ask({ title, canWait })), [ask, title, canWait]);
}
