import MenuItem from '@mui/material/MenuItem';

import type { ListedUser, Team } from '../../../../protocol/administration.ts';
import type { SsoRecord } from '../../../../protocol/singleSignOn.ts';
import type { Skill } from '../../../../protocol/skills.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import type { Form } from '../../../components/records/useForm.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';
import { LanguageField } from '../../account/language/LanguageField.tsx';
import { fieldIcon } from '../fieldIcon.tsx';
import { MainTeam } from './MainTeam.tsx';
import { isExempt, OFFERED_ROLES, roleText, teamsOf, type UserDraft } from './userForm.ts';
import { UserPassword } from './UserPassword.tsx';
import { UserSkills } from './UserSkills.tsx';

interface UserFieldsProps {
  id: string;
  form: Form<UserDraft>;
  user: Partial<ListedUser>;
  teams: Team[];
  skills: Skill[];
  providers?: SsoRecord[];
  onSubmit(): void;
}

export function UserFields({ id, form, user, teams, skills, providers = [], onSubmit }: UserFieldsProps) {
  const { feature } = useShell();
  const t = useTexts();
  const { draft, faults, change, field } = form;
  const isPerson = !isExempt(draft.role);
  const label = (name: string) => t(`admin.addUser.label.${name}`);
  const hasSkills = feature.getFeature('SKILLS').isAccessable() && skills.length > 0;
  const affiliations = teamsOf(user, teams);
  return (
    <form
      id={id}
      ref={form.form}
      className="user-fields"
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <StyledTextField
        label={label('name')}
        required
        autoComplete="off"
        {...fieldIcon('social:person')}
        {...field('name')}
      />
      <StyledTextField
        label={label('eMail')}
        type="email"
        required
        autoComplete="off"
        {...fieldIcon('communication:email')}
        {...field('email')}
      />
      <StyledTextField
        label={label('role')}
        select
        required
        {...fieldIcon('social:group')}
        {...field('role')}
        helperText={draft.wasApiUser ? t('admin.addUser.error.apiUserWarning') : faults.role}
      >
        {OFFERED_ROLES.map((role) => (
          <MenuItem key={role} value={role}>
            {t(roleText(role))}
          </MenuItem>
        ))}
      </StyledTextField>
      {isPerson && draft.role !== '' && (
        <Toggle
          label={t('admin.user.toggle.hasAdminPrivileges')}
          value={draft.hasAdminPrivileges}
          onChange={(hasAdminPrivileges) => change({ hasAdminPrivileges })}
        />
      )}
      {isPerson && (
        <LanguageField
          value={draft.language}
          onChange={(language) => change({ language })}
          readOnly={false}
          required
          fault={faults.language ?? ''}
        />
      )}
      <UserPassword form={form} isPerson={isPerson} />
      {draft.role !== 'api-user' &&
        providers.map(({ _id, metadata }) => (
          <StyledTextField
            key={_id}
            {...fieldIcon('communication:vpn_key')}
            label={`SSO: ${metadata.name} ${metadata.matchingIdentifier}`}
            value={draft.identities[_id] ?? user.sso?.find(({ ssoID }) => ssoID === _id)?.value ?? ''}
            onChange={({ target }) => change({ identities: { ...draft.identities, [_id]: target.value } })}
          />
        ))}
      {hasSkills && <UserSkills {...{ form, skills }} />}
      {isPerson && (
        <section className="user-team">
          <MainTeam
            teams={teams}
            value={draft.team}
            onChange={(team) => change({ team })}
            fault={faults.team}
          />
          {affiliations.length > 0 && (
            <p>
              {label('teamAffiliations')} {affiliations.map(({ name }) => name).join(', ')}
            </p>
          )}
        </section>
      )}
      <p role="alert" className="user-fault">
        {faults.form}
      </p>
    </form>
  );
}
