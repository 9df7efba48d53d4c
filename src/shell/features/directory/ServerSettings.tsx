import type { Settings } from './rules.ts';

const FLAGS = [
  ['Enabled: ', 'enabled'],
  ['LDAP request over SSL: ', 'useSSL'],
  ['Automatically change user password if user got changed: ', 'userPWchange'],
  ['Create user with duplicated mailadress: ', 'createDuplicatedMailUser'],
  ['Overwrite LDAP verification if user already got one: ', 'overwriteFederatedUser'],
] as const;

const REMOVALS = [
  ['daysToRemoveInactiveUser_NotFound', ' days if not found in LDAP.'],
  ['daysToRemoveInactiveUser_Other', ' days if wrong configured in LDAP.'],
] as const;

const NEVER = '-1';

/** What is set on the server, and can only be read here. */
export function ServerSettings({ settings }: { settings: Settings }) {
  const { skillList, skillTeams } = settings;
  const removals = REMOVALS.filter(([name]) => settings[name] !== NEVER);
  return (
    <details>
      <summary>Server settings:</summary>
      {FLAGS.map(([label, name]) => (
        <p key={name}>
          {label}
          <strong>{settings[name]}</strong>
        </p>
      ))}
      {skillList ? (
        <>
          <p>
            {'Set skills for: '}
            <strong>{skillList}</strong>
          </p>
          <p>
            {'Create teams from skills: '}
            <strong>{skillTeams}</strong>
          </p>
        </>
      ) : (
        <p>No skills set</p>
      )}
      {removals.map(([name, reason]) => (
        <p key={name}>
          {'Remove deactivated user after '}
          <strong>{settings[name]}</strong>
          {reason}
        </p>
      ))}
      {removals.length === 0 && <p>Deactivated user will not automatically removed</p>}
    </details>
  );
}
