import { useEffect, useRef } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { ListNotice } from '../../../ui/notices/ListNotice.tsx';
import { useTexts } from '../../app/useWidgets.ts';
import type { StatusText } from './connectionTestSlice.ts';

/** The look of a line by its kind. Any other kind looks like information. */
const LOOKS: Record<number, { className: string; icon?: string }> = {
  0: { className: 'is-bad', icon: 'error' },
  1: { className: 'is-fair', icon: 'warning' },
  2: { className: 'is-good', icon: 'check_circle' },
  4: { className: 'is-heading' },
  5: { className: 'is-running' },
};

/** What the tests have found out so far. The newest line is in sight. */
export function StatusList({ lines }: { lines: StatusText[] }) {
  const t = useTexts();
  const list = useRef<HTMLDivElement>(null);
  useEffect(() => {
    if (list.current && lines.length > 0) list.current.scrollTop = list.current.scrollHeight;
  }, [lines]);
  return (
    <div
      ref={list}
      className="connection-test-lines"
      role="log"
      aria-label={t('feature.connectiontest.title')}
      // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- keys scroll it
      tabIndex={0}
    >
      {lines.length === 0 && (
        <ListNotice icon="network_check" text={t('feature.connectiontest.description1')} />
      )}
      {lines.map(({ stat, text }, place) => {
        const { className, icon } = LOOKS[stat] ?? {};
        return (
          <p key={place} className={className}>
            {icon && <Icon name={icon} size={18} />}
            <span>{text}</span>
          </p>
        );
      })}
    </div>
  );
}
