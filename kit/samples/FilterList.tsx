/*
 * Shows a collapsible list of filter groups under a toggle. The static `groups` are turned into
 * entries at each render, with the open group and the chosen filter marked from state.
 */
import { useState } from 'react';

import { CollapsibleFilterList } from '../../src/ui/cards/CollapsibleFilterList.tsx';
import { Toggle } from '../../src/ui/inputs/Toggle.tsx';

/**
 * The keys serve as both title and identity of a group. The last one has no choices.
 */
const groups = {
  Status: { icon: 'flag', choices: ['Open', 'Passed', 'Failed'] },
  Language: { icon: 'language', choices: ['English', 'Deutsch', '日本語'] },
  'Maintenance of compressors and other things with long names': { icon: 'build', choices: [] },
};

export default function FilterListSample() {
  const [isOpen, setOpen] = useState(true);
  const [group, setGroup] = useState('Status');
  const [chosen, setChosen] = useState('Passed');
  return (
    <div style={{ maxWidth: 360 }}>
      <Toggle label="Filters" value={isOpen} onChange={setOpen} />
      <CollapsibleFilterList
        open={isOpen}
        filters={Object.entries(groups).map(([text, { icon, choices }]) => ({
          text,
          icon,
          open: text === group,
          // Clicking the open group stores '', which matches no group, so all are closed.
          action: () => setGroup(text === group ? '' : text),
          children: choices.map((text) => ({
            text,
            firstIcon: text === chosen ? 'radio_button_checked' : 'radio_button_unchecked',
            // One choice for all groups: taking `English` unmarks `Passed`.
            action: () => setChosen(text),
          })),
        }))}
      />
    </div>
  );
}
