import InputAdornment from '@mui/material/InputAdornment';

import { Icon } from '../../../ui/icons/Icon.tsx';

/** What a `StyledTextField` needs to begin with an icon. */
export const fieldIcon = (name: string) => ({
  slotProps: {
    input: {
      startAdornment: (
        <InputAdornment position="start">
          <Icon name={name} />
        </InputAdornment>
      ),
    },
  },
});
