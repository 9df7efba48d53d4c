import Collapse from '@mui/material/Collapse';
import type { ComponentType, ReactNode } from 'react';

import { Icon } from '../icons/Icon.tsx';

import './collapsibleFilterList.css';

interface FilterEntry {
  text: string;
  /** A symbol of the icon font, or a component that draws one. */
  firstIcon?: string | ComponentType;
  secondIcon?: string | ComponentType;
  /** What its icon shows, for those who hear the page. */
  isOn?: boolean;
  action(): void;
}

interface FilterGroup {
  text: string;
  icon?: ReactNode;
  action(): void;
  open: boolean;
  children: FilterEntry[];
}

/** Filters in groups that open and close; the owner keeps what is open and chosen. */
export function CollapsibleFilterList({ open, filters }: { open: boolean; filters: FilterGroup[] }) {
  return (
    <Collapse in={open} unmountOnExit className="filter-list">
      {filters.map(({ text, icon, action, open, children }) => (
        <div key={text}>
          <button type="button" aria-expanded={open} onClick={() => action()} vuzix-focus="true">
            {typeof icon === 'string' ? <Icon name={icon} /> : icon}
            <span className="filter-text">{text}</span>
            <span className="filter-arrow">
              <Icon name="expand_more" />
            </span>
          </button>
          <Collapse in={open} unmountOnExit className="filter-entries">
            {children.map(({ text, firstIcon, secondIcon, isOn, action }) => (
              <button
                key={text}
                type="button"
                aria-pressed={isOn}
                onClick={() => action()}
                vuzix-focus="true"
              >
                <EntryIcon icon={firstIcon} />
                <span className="filter-text">{text}</span>
                <EntryIcon icon={secondIcon} />
              </button>
            ))}
          </Collapse>
        </div>
      ))}
    </Collapse>
  );
}

function EntryIcon({ icon: Drawing }: { icon?: string | ComponentType }) {
  if (!Drawing) return null;
  return typeof Drawing === 'string' ? <Icon name={Drawing} /> : <Drawing />;
}
