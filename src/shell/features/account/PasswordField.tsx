import IconButton from '@mui/material/IconButton';
import InputAdornment from '@mui/material/InputAdornment';
import type { TextFieldProps } from '@mui/material/TextField';
import { useState } from 'react';

import { Icon } from '../../../ui/icons/Icon.tsx';
import { StyledTextField } from '../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';

/** A password that its writer may look at. */
export function PasswordField(props: TextFieldProps) {
  const t = useTexts();
  const [isVisible, setVisible] = useState(false);
  const eye = (
    <InputAdornment position="end">
      <IconButton
        size="large"
        edge="end"
        tabIndex={-1}
        aria-label={t('views.login.label.showPassword')}
        aria-pressed={isVisible}
        onClick={() => setVisible(!isVisible)}
      >
        <Icon name={isVisible ? 'action:visibility_off' : 'action:visibility'} />
      </IconButton>
    </InputAdornment>
  );
  return (
    <StyledTextField
      {...props}
      type={isVisible ? 'text' : 'password'}
      slotProps={{ input: { endAdornment: eye } }}
    />
  );
}
