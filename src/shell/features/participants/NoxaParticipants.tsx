import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';

import './participants.css';

/** The members of the call as a plain list. Nothing opens it: people use `widgets/features/conference/participants/`. */
export function NoxaParticipants() {
  const members = useValue(useShell().callControl.members);
  const t = useTexts();
  return (
    <div className="participants">
      <ul>
        {members.map(({ id, name }) => (
          <li key={id} className="participant">
            <Icon name="social:person" />
            {name || t('views.conference.sidenav.participants.unregistered')}
            {id && ` (${id})`}
          </li>
        ))}
      </ul>
    </div>
  );
}
