import { useState } from 'react';

import { buttonTypes } from '../../src/ui/bars/buttonTypes.ts';
import { FloatingActionBar } from '../../src/ui/bars/FloatingActionBar.tsx';
import { FloatingButtonColumn } from '../../src/ui/bars/FloatingButtonColumn.tsx';
import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { IconButton } from '../../src/ui/icons/IconButton.tsx';
import { SearchBar } from '../../src/ui/inputs/SearchBar.tsx';
import { useKit } from '../../src/ui/kit.ts';

/** Keeps floating parts inside. */
const page = {
  height: 320,
  marginTop: 24,
  overflow: 'hidden',
  border: '1px dashed',
  transform: 'translate(0)',
} as const;

export default function BarsAndButtonsSample() {
  const { notify } = useKit();
  const [text, setText] = useState('pump');
  const say = (word: string) => () => notify(word, 'info');
  const filter = <IconButton icon="filter_list" label="Filter" onClick={say('Filter')} />;
  return (
    <>
      <div style={{ display: 'grid', gap: 16 }}>
        <SearchBar value={text} onChange={setText} />
        <SearchBar value={text} onChange={setText}>
          {filter}
        </SearchBar>
        <SearchBar value={text} onChange={setText} filterOnly>
          {filter}
        </SearchBar>
      </div>
      <div className="stage-row">
        {Object.values(buttonTypes).map((type) => (
          <GenericButton key={type} type={type} text={type} icon="check" onClick={say(type)} />
        ))}
        <GenericButton text="Disabled" disabled onClick={say('Never')} />
      </div>
      <div style={page}>
        <FloatingButtonColumn
          buttons={[
            { icon: 'upload_file', text: 'Import', onClick: say('Import'), darkenOnHover: true },
            { icon: 'add', text: 'Add', onClick: say('Add'), lightenOnHover: true },
          ]}
        />
      </div>
      <div style={page}>
        <FloatingActionBar
          left={[<GenericButton key="back" type="secondary" text="Back" onClick={say('Back')} />]}
          right={[
            <GenericButton key="note" type="note" text="Note" onClick={say('Note')} />,
            <GenericButton key="next" text="Next" onClick={say('Next')} />,
          ]}
        />
      </div>
    </>
  );
}
