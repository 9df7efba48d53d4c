import { useValue } from '../../../ui/hooks/useValue.ts';
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useShell } from '../../core/useShell.ts';

import './userIcon.css';

/** The signed-in person by initials, or by the picture of their role. */
export function UserIcon({ showInitials = false }: { showInitials?: boolean }) {
  const { auth } = useShell();
  const { name, role } = useValue(auth.user);
  const initials = showInitials && name && auth.getInitials(name);
  return (
    <span className="user-icon" title={name}>
      {initials ? (
        <span className="user-initials" aria-hidden="true">
          {initials}
        </span>
      ) : (
        <Icon name={pictureOf(role)} size={showInitials ? 24 : 56} />
      )}
    </span>
  );
}

const pictureOf = (role?: string) =>
  role && role !== 'admin' ? `assets/icons/${role}.svg` : 'social:person';
