import { useId } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { Progress } from '../../../ui/notices/Progress.tsx';
import { useTexts } from '../../app/useWidgets.ts';
import type { Outcome } from './outcomes.ts';

const ICONS = { good: 'check_circle', fair: 'warning', bad: 'error' };

interface TestCardProps {
  title: string;
  tests: { progress: number; isDone: boolean; outcome: Outcome };
  /** What its button says. */
  seperateTest: string;
  onStart(): void;
}

/** One of the tests: how far it is, how it went, and a way to run it alone. */
export function TestCard({ title, tests, seperateTest, onStart }: TestCardProps) {
  const t = useTexts();
  const titleId = useId();
  const outcome = tests.isDone ? tests.outcome : undefined;
  return (
    <article className="connection-test-card" aria-labelledby={titleId}>
      <Progress label={title} percent={Math.trunc(tests.progress)} />
      <header className={outcome && `is-${outcome}`}>
        <h3 id={titleId}>{title}</h3>
        {outcome && <Icon name={ICONS[outcome]} label={t(`feature.connectiontest.outcome.${outcome}`)} />}
      </header>
      <button
        type="button"
        className="bar-button"
        aria-describedby={titleId}
        onClick={onStart}
        vuzix-focus="true"
      >
        {seperateTest}
        <Icon name="send" />
      </button>
    </article>
  );
}
