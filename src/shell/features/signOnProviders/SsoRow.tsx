import type { SsoRecord } from '../../../protocol/singleSignOn.ts';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { dateText, ownCertValidOf } from './rules.ts';

interface SsoRowProps {
  sso: SsoRecord;
  onEdit(): void;
  onDelete(): void;
}

const FAULTS: Record<string, 'IDPCertExpired' | 'IDPCertInvalid'> = {
  '-1': 'IDPCertExpired',
  '-2': 'IDPCertInvalid',
};

/** One provider, until when its certificates hold, and whether it is offered. */
export function SsoRow({ sso, onEdit, onDelete }: SsoRowProps) {
  const t = useTexts();
  const name = sso.metadata?.name ?? '';
  const label = (key: string) => t(`admin.sso.ariaLabel.${key}`);
  const own = ownCertValidOf(sso);
  const theirs = sso.metadata?.IDPCertValid;
  const fault = FAULTS[String(theirs)];
  return (
    <li className="record-row sso-row">
      <span className="record-row-words">
        <span>SSO: {name}</span>
        {sso.type === 'saml' && (
          <>
            {own === -1 && <span className="sso-is-wrong">{label('ownCertExpired')}</span>}
            {typeof own === 'string' && (
              <span>
                {label('ownCertValid')} {own}
              </span>
            )}
            {fault ? (
              <span className="sso-is-wrong">{label(fault)}</span>
            ) : (
              <span>
                {label('IDPCertValid')} {theirs && theirs > 0 ? dateText(theirs) : theirs}
              </span>
            )}
          </>
        )}
        <span className={sso.active ? 'sso-is-right' : 'sso-is-wrong'}>
          {label(sso.active ? 'enabledSSO' : 'disabledSSO')}
        </span>
      </span>
      <IconButton icon="image:edit" label={`${label('editSSO')}: ${name}`} onClick={onEdit} />
      <IconButton icon="action:delete" label={`${label('removeSSO')}: ${name}`} onClick={onDelete} />
    </li>
  );
}
