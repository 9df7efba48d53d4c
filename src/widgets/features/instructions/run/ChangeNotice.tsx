import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../app/useWidgets.ts';

import './changeNotice.css';

/** Why somebody is at another step than theirs, or misses a tick. */
export function ChangeNotice({ view }: { view: 'step' | 'checklist' }) {
  const t = useTexts();
  return (
    // Glasses scroll by walking with their keys.
    <output className="run-change" tabIndex={-1} vuzix-focus="true">
      <Icon name="new_releases" />
      {t(`instructions.run.changed.${view}`)}
    </output>
  );
}
