import type { KeyboardEvent } from 'react';

import './tabs.css';

interface TabsProps<Name extends string> {
  /** Name and title of each, in order. */
  tabs: [Name, string][];
  value: Name;
  onChange(name: Name): void;
  /** The element that shows the chosen one. */
  panelId: string;
  /** Those that can't be opened now. */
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
  return (
    <div className="tabs" role="tablist" tabIndex={-1} onKeyDown={walk}>
      {tabs.map(([name, title]) => (
        <button
          key={name}
          type="button"
          role="tab"
          aria-selected={name === value}
          aria-controls={panelId}
          disabled={disabled.includes(name)}
          tabIndex={name === value ? 0 : -1}
          onClick={() => onChange(name)}
          vuzix-focus="true"
        >
          {title}
        </button>
      ))}
    </div>
  );
}
