/*
 * Shows the form inputs together, most of them controlled by a state of this component. The lists
 * get their entries from the constants at the top, among them 5000 generated people for the
 * multiple choice. One `team` state feeds two select lists and the filter of the people, so a
 * choice in one of them shows in the others.
 */
import Slider from '@mui/material/Slider';
import { useState } from 'react';

import { FloatingEditorActionButtons } from '../../src/ui/inputs/FloatingEditorActionButtons.tsx';
import { MultiSelectList, type MultiSelectEntry } from '../../src/ui/inputs/MultiSelectList.tsx';
import { NumberField } from '../../src/ui/inputs/NumberField.tsx';
import { SelectList } from '../../src/ui/inputs/SelectList.tsx';
import { StyledTextField } from '../../src/ui/inputs/StyledTextField.tsx';
import { TagInput } from '../../src/ui/inputs/TagInput.tsx';

const languages = [
  { id: 'de', text: 'German' },
  { id: 'en', text: 'English' },
  { id: 'fr', text: 'French' },
];
const teams = [
  { id: 'all', text: 'All team members' },
  { id: 'north', text: 'Instandhaltung Norddeutschland' },
];
/**
 * The `%23` must become `#` before encoding. Otherwise `encodeURIComponent` would turn its percent
 * sign into `%25`, and the decoded drawing would hold `%23268` instead of the colour `#268`.
 */
const picture = `data:image/svg+xml,${encodeURIComponent('<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"><path fill="%23268" d="M0 0h9v9H0z"/><circle cx="4.5" cy="4" r="2" fill="%23fff"/></svg>'.replaceAll('%23', '#'))}`;

/**
 * Titles repeat every four entries, so entries 1 and 5 look alike in name; the id built from the
 * index tells them apart. Entry 1 alone has an avatar and entry 2 alone is disabled. `content`
 * carries the same id as its entry.
 */
const people: MultiSelectEntry<{ id: string }>[] = Array.from({ length: 5000 }, (_, index) => ({
  id: `person-${index}`,
  title: ['Anna Berger', 'Luca Rossi', 'Mei Tanaka', 'Maximiliane von Hohenstaufen-Lichtenberg'][index % 4]!,
  subtitle: `person${index}@example.com`,
  avatar: index === 1 ? { alt: 'Luca Rossi', src: picture, onClick: () => alert('Luca Rossi') } : null,
  disabled: index === 2,
  content: { id: `person-${index}` },
}));

export default function FormInputsSample() {
  const [title, setTitle] = useState('Changing the filter of a pump');
  // Null stands for an empty field, which zero could not, being a pressure itself.
  const [pressure, setPressure] = useState<number | null>(null);
  // Holds the whole entry, not its id, as `selectedItem` takes it.
  const [language, setLanguage] = useState(languages[0]!);
  // The people's filter reports only an id, which is looked up in `teams` again; the `!` there
  // relies on that id coming from this same list.
  const [team, setTeam] = useState(teams[0]!);
  // Ids, toggled by `onChange`: with these two selected, `person-0` leaves `['person-2']` and
  // `person-1` is appended at the end. `person-2` starts both selected and disabled.
  const [selected, setSelected] = useState(['person-0', 'person-2']);
  const [tags, setTags] = useState(['pump', 'north hall']);
  return (
    <div style={{ display: 'grid', gap: 24, maxWidth: 560, paddingBottom: 64 }}>
      <StyledTextField label="Title" value={title} onChange={({ target }) => setTitle(target.value)} />
      <NumberField label="Pressure" value={pressure} onChange={setPressure} />
      <Slider defaultValue={70} aria-label="Pass rate" />
      <StyledTextField label="Not now" value="Disabled" disabled />
      <StyledTextField label="E-mail" value="nobody" error helperText="This is no e-mail address." />
      <SelectList icon="translate" items={languages} selectedItem={language} onSelect={setLanguage} />
      <SelectList
        dense
        disableSelectedItemIcon
        icon="groups"
        items={teams}
        selectedItem={team}
        onSelect={setTeam}
      />
      <SelectList embed icon="school" items={teams} selectedItem={team} onSelect={setTeam} />
      <TagInput fullWidth value={tags} onChange={setTags} options={['pump', 'valve', 'conveyor']} />
      <MultiSelectList
        header="Who may see this?"
        content={people}
        selected={selected}
        onChange={({ id }) =>
          setSelected(selected.includes(id) ? selected.filter((one) => one !== id) : [...selected, id])
        }
        renderFilter
        filterOptions={teams}
        selectedFilter={team}
        onFilterChange={(id) => setTeam(teams.find((one) => one.id === id)!)}
      />
      <FloatingEditorActionButtons mode="create" cancel={() => {}} confirm={() => {}} />
    </div>
  );
}
