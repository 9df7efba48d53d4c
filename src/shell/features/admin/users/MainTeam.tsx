import Autocomplete from '@mui/material/Autocomplete';
import { useState } from 'react';

import type { Team } from '../../../../protocol/administration.ts';
import { hasText } from '../../../../shared/rules/searchable.ts';
import { StyledTextField } from '../../../../ui/inputs/StyledTextField.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { byName } from '../byName.ts';
import { fieldIcon } from '../fieldIcon.tsx';

interface MainTeamProps {
  teams: Team[];
  /** The id of the main team. */
  value: string;
  onChange(id: string): void;
  fault?: string;
}

/** One team out of many: typing finds it. */
export function MainTeam({ teams, value, onChange, fault }: MainTeamProps) {
  const t = useTexts();
  const [text, setText] = useState('');
  return (
    <Autocomplete
      options={teams.toSorted(byName)}
      getOptionLabel={({ name }) => name}
      getOptionKey={({ _id }) => _id}
      filterOptions={(options, { inputValue }) =>
        options.filter(({ name }) => hasText([name], inputValue.trim()))
      }
      noOptionsText={t('admin.user.error.noTeamsMatchingFound', { team_name: text })}
      value={teams.find(({ _id }) => _id === value) ?? null}
      onInputChange={(_, next) => setText(next)}
      // A field that is emptied keeps its team.
      onChange={(_, team) => team && onChange(team._id)}
      // Here Enter chooses, and must not save the user when nothing was found.
      onKeyDown={(event) => event.key === 'Enter' && event.preventDefault()}
      autoHighlight
      selectOnFocus
      slotProps={{ paper: { sx: { backgroundImage: 'none' } } }}
      renderInput={(input) => (
        <StyledTextField
          {...input}
          slotProps={{
            ...input.slotProps,
            input: { ...input.slotProps.input, ...fieldIcon('social:group').slotProps.input },
          }}
          label={t('admin.addUser.label.mainTeam')}
          required
          placeholder={t('admin.user.error.pleaseDefineTeamForUsers')}
          error={fault !== undefined}
          helperText={fault}
        />
      )}
    />
  );
}
