import { useState } from 'react';

import { CollapsibleFilterList } from '../../../ui/cards/CollapsibleFilterList.tsx';
import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { SearchBar } from '../../../ui/inputs/SearchBar.tsx';
import { useTexts } from '../../app/useWidgets.ts';
import { sortAfter, type ListView } from './listView.ts';
import { ChosenTags, TagPanel, type TagChoice } from './TagPanel.tsx';

import './listHead.css';

const ARROWS = { up: 'arrow_upward', down: 'arrow_downward' };

interface ListHeadProps<Filter extends string> {
  view: ListView<Filter>;
  /** The switches that this list offers. */
  filters: { name: Filter; text: string }[];
  onChange(view: ListView<Filter>): void;
  /** The tags, for entries that carry some: the last filter leads to them, and the chosen ones stay in sight. */
  tags?: TagChoice;
}

/** Search, order and filters above a list of cards. */
export function ListHead<Filter extends string>({ view, filters, onChange, tags }: ListHeadProps<Filter>) {
  const t = useTexts();
  const [open, setOpen] = useState({ panel: false, sort: false, filter: false, tags: false });
  const flip = (part: keyof typeof open) => () => setOpen({ ...open, [part]: !open[part] });

  const sortEntries = (['date', 'name'] as const).map((key) => ({
    text: t(`instructions.main.input.filter.${key}`),
    isOn: view.sort.key === key,
    secondIcon: view.sort.key === key ? ARROWS[view.sort.direction] : undefined,
    action: () => onChange({ ...view, sort: sortAfter(view.sort, key) }),
  }));
  const filterEntries = filters.map(({ name, text }) => {
    const isOn = view.filters.includes(name);
    const others = view.filters.filter((other) => other !== name);
    return {
      text,
      isOn,
      secondIcon: isOn ? 'check' : undefined,
      action: () => onChange({ ...view, filters: isOn ? others : [...others, name] }),
    };
  });

  const toTags = { text: t('reusable.tag.tagFilter'), secondIcon: 'chevron_right', action: flip('tags') };

  return (
    <div className="list-head">
      <SearchBar value={view.searchText} onChange={(searchText) => onChange({ ...view, searchText })} />
      <IconButton
        icon="filter_list"
        label={t('reusable.filter')}
        className={view.filters.length > 0 ? 'is-filtering' : ''}
        aria-expanded={open.panel}
        onClick={flip('panel')}
      />
      <CollapsibleFilterList
        open={open.panel && !open.tags}
        filters={[
          {
            text: t('reusable.sort'),
            icon: 'swap_vert',
            open: open.sort,
            action: flip('sort'),
            children: sortEntries,
          },
          {
            text: t('reusable.filter'),
            icon: 'filter_list',
            open: open.filter,
            action: flip('filter'),
            children: tags ? [...filterEntries, toTags] : filterEntries,
          },
        ]}
      />
      {tags && open.panel && open.tags && <TagPanel {...tags} onClose={flip('tags')} />}
      {tags && <ChosenTags {...tags} />}
    </div>
  );
}
