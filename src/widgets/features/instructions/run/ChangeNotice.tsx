import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './changeNotice.css';

/** Why somebody is at another step than theirs, or misses a tick. */
export function ChangeNotice({ view }: { view: 'step' | 'checklist' }) {
  const t = useTexts();
  return (
    <output className="run-change">
      <Icon name="new_releases" />
      {t(`instructions.run.changed.${view}`)}
    </output>
  );
}
