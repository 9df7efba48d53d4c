import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import type { Form } from '../../../components/records/useForm.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { fieldIcon } from '../fieldIcon.tsx';
import type { UserDraft } from './userForm.ts';

interface UserPasswordProps {
  form: Form<UserDraft>;
  /** Gets mails, and so can get a generated password. */
  isPerson: boolean;
}

/** A new password, typed or generated, and the mail that brings it. */
export function UserPassword({ form: { draft, change, field }, isPerson }: UserPasswordProps) {
  const t = useTexts();
  const { mode, setsPassword, generatePassword } = draft;
  const isNew = mode === 'new';
  const mail = isNew ? 'registrationMail' : 'updateMail';
  const hidden = { type: 'password', autoComplete: 'new-password', ...fieldIcon('action:lock') };
  const toggle = (
    name: 'setsPassword' | 'generatePassword' | 'registrationMail' | 'updateMail' | 'includeQRCode',
    label: string,
  ) => <Toggle label={t(label)} value={draft[name]} onChange={(value) => change({ [name]: value })} />;
  return (
    <>
      {!isNew && toggle('setsPassword', 'admin.addUser.button.setNewPassword')}
      {isPerson && setsPassword && toggle('generatePassword', 'admin.user.toggle.passwordGeneration')}
      {setsPassword && !generatePassword && (
        <>
          <StyledTextField
            label={t('admin.addUser.label.password')}
            required
            {...hidden}
            {...field('password1')}
          />
          <StyledTextField
            label={t('admin.addUser.label.repeatPassword')}
            required
            {...hidden}
            {...field('password2')}
          />
        </>
      )}
      {isPerson &&
        setsPassword &&
        toggle(mail, `admin.user.toggle.${isNew ? 'sendRegistrationMail' : 'sendUpdateMail'}`)}
      {isPerson && setsPassword && draft[mail] && toggle('includeQRCode', 'admin.user.toggle.includeQRCode')}
    </>
  );
}
