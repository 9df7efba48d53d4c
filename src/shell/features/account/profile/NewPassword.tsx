import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import type { Faults, ProfileDraft } from './profileRules.ts';

type Passwords = NonNullable<ProfileDraft['password']>;

interface NewPasswordProps {
  value: Passwords | undefined;
  onChange(value: Passwords | undefined): void;
  faults: Faults;
}

const fields = [
  { name: 'old', label: 'oldPassword', fault: 'oldPassword', autoComplete: 'current-password' },
  { name: 'new', label: 'newPassword', fault: 'newPassword', autoComplete: 'new-password' },
  { name: 'repeated', label: 'repeatNewPassword', fault: 'repeatedPassword', autoComplete: 'new-password' },
] as const;

/** Opens the fields for another password. */
export function NewPassword({ value, onChange, faults }: NewPasswordProps) {
  const t = useTexts();
  return (
    <>
      <button
        type="button"
        className="button"
        aria-expanded={value !== undefined}
        onClick={() => onChange(value ? undefined : { old: '', new: '', repeated: '' })}
      >
        {t(`views.profile.button.${value ? 'dontSetNewPassword' : 'setNewPassword'}`)}
      </button>
      {value &&
        fields.map(({ name, label, fault, autoComplete }) => (
          <StyledTextField
            key={name}
            type="password"
            label={t(`views.profile.label.${label}`)}
            name={label}
            autoComplete={autoComplete}
            autoFocus={name === 'old'}
            required
            value={value[name]}
            onChange={(event) => onChange({ ...value, [name]: event.target.value })}
            error={faults[fault] !== undefined}
            helperText={faults[fault] && t(faults[fault])}
          />
        ))}
    </>
  );
}
