import type { KeyboardEvent } from 'react';

import { Icon } from './icons/Icon.tsx';

import './tabs.css';

interface TabsProps<Name extends string> {
  /** Name and title of each, in order; some with an icon. */
  tabs: [name: Name, title: string, icon?: string][];
  value: Name;
  onChange(name: Name): void;
  /** The element that shows the chosen one. */
  panelId: string;
  /** The tabs that can't be opened now. */
  disabled?: readonly Name[];
}

/** Titles side by side, one of which is open; the arrow keys walk through them. */
export function Tabs<Name extends string>({
  tabs,
  value,
  onChange,
  panelId,
  disabled = [],
}: TabsProps<Name>) {
  const walk = (event: KeyboardEvent<HTMLElement>) => {
    const step = { ArrowRight: 1, ArrowLeft: -1 }[event.key];
    if (!step) return;
    const names = tabs.map(([name]) => name);
    const open = names.filter((name) => !disabled.includes(name));
    const next = open[(open.indexOf(value) + step + open.length) % open.length];
    if (next === undefined) return;
    onChange(next);
    (event.currentTarget.children[names.indexOf(next)] as HTMLElement).focus();
  };
  const isOneOpen = tabs.some(([name]) => name === value);
  return (
    <div className="tabs" role="tablist" tabIndex={-1} onKeyDown={walk}>
      {tabs.map(([name, title, icon], place) => (
        <button
          key={name}
          type="button"
          role="tab"
          aria-selected={name === value}
          aria-controls={panelId}
          disabled={disabled.includes(name)}
          // While none is open, the Tab key leads to the first.
          tabIndex={name === value || (place === 0 && !isOneOpen) ? 0 : -1}
          onClick={() => onChange(name)}
          vuzix-focus="true"
        >
          {icon && <Icon name={icon} />}
          {title}
        </button>
      ))}
    </div>
  );
}
