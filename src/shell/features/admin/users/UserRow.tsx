import { writeDotted } from '../../../../shared/dates.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { IconButton } from '../../../../ui/icons/IconButton.tsx';
import { Tags } from '../../../../ui/Tags.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import type { UserEntry } from './listUsers.ts';

interface UserRowProps {
  user: UserEntry;
  /** Null while nobody is being selected. */
  isSelected: boolean | 'never' | null;
  mayDelete: boolean;
  onPress(): void;
  onDelete(): void;
}

/** A newer server may have reasons without a text: then its own word stands there. */
function reasonIn(t: (key: string) => string, reason: string) {
  const key = `admin.user.inactive_reason.${reason.toLowerCase()}`;
  const text = t(key);
  return text === key ? reason : text;
}

const MANAGED = { true: ' (managed)', false: ' (unmanaged)' };

/** One user: who they are, where they belong, and what they can do. */
export function UserRow({ user, isSelected, mayDelete, onPress, onDelete }: UserRowProps) {
  const { feature } = useShell();
  const t = useTexts();
  const { name, email, role, federated, inactiveSince, inactiveReason, teams, tags = [] } = user;

  const reason = inactiveReason && reasonIn(t, inactiveReason);
  const hasTags = tags.length > 0 && feature.getFeature('SKILLS').isAccessable();
  const isSelecting = isSelected !== null;
  return (
    <li className="record-row user-row">
      {typeof isSelected === 'boolean' && (
        <Icon name={isSelected ? 'toggle:check_box' : 'toggle:check_box_outline_blank'} />
      )}
      <Icon name={`assets/icons/${role}.svg`} size={48} />
      <button
        type="button"
        className="press-area user-row-words"
        role={isSelecting ? 'checkbox' : undefined}
        aria-checked={isSelecting ? isSelected === true : undefined}
        disabled={isSelected === 'never'}
        onClick={onPress}
        vuzix-focus="true"
      >
        <span className="record-row-words">
          <span>
            {user.hasAdminPrivileges && (
              <Icon name="action:settings" size={18} label={t('admin.user.label.hasAdminPrivileges')} />
            )}
            {name}
            {typeof federated === 'boolean' && (
              <span className={federated ? 'is-managed' : 'is-inactive'}>{MANAGED[`${federated}`]}</span>
            )}
            {(user.inactive || inactiveSince) && <span className="is-inactive"> (inactive)</span>}
          </span>
          <span title={email}>
            <span className="visually-hidden">{t('views.login.label.email')} </span>
            {email}
          </span>
        </span>
        <span className="record-row-words">
          <span>
            <span className="visually-hidden">{t('admin.addUser.label.teamAffiliations')} </span>
            {teams.map((team, place) => (
              <span key={team._id}>
                {place > 0 && ', '}
                {team._id === user.team ? <strong>{team.name}</strong> : team.name}
              </span>
            ))}
          </span>
          {inactiveSince && (
            <span className="is-inactive">
              {t('admin.user.inactive_since')} {writeDotted(new Date(inactiveSince))}
              {reason && ` (${reason})`}
            </span>
          )}
        </span>
        {hasTags && <Tags tags={tags} />}
      </button>
      {!isSelecting && (
        <IconButton
          icon="action:delete"
          label={`${t('general.button.delete')}: ${name}`}
          disabled={!mayDelete}
          onClick={onDelete}
        />
      )}
    </li>
  );
}
