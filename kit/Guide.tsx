import { useState } from 'react';

import { samples } from './samples.ts';

import './guide.css';

const themes = { light: 'Light', dark: 'Dark' };
const widths = { '100%': 'Wide', '768px': '768 px', '360px': '360 px' };
const devices = {
  '': 'Mouse and touch',
  phone: 'Phone app',
  vuzix: 'Key-pad glasses',
  hmt1: 'Voice glasses',
};

/** What is chosen stays in the address, so that a reload or a sent link shows the same. */
function useChoices() {
  const [choices, setChoices] = useState(() => ({
    piece: samples[0]?.name ?? '',
    theme: 'light',
    width: '100%',
    device: '',
    ...Object.fromEntries(new URLSearchParams(location.hash.slice(1))),
  }));
  const choose = (choice: Partial<typeof choices>) => {
    const next = { ...choices, ...choice };
    history.replaceState(null, '', `#${new URLSearchParams(next)}`);
    setChoices(next);
  };
  return [choices, choose] as const;
}

/** The list of pieces, and the chosen one in a frame as wide as the device to judge it on. */
export function Guide() {
  const [{ piece, theme, width, device }, choose] = useChoices();
  const address = `?piece=${piece}&theme=${theme}${device && `&${device}`}`;
  return (
    <div className={`guide is-${theme}`}>
      <header>
        <h1>Control kit</h1>
        <Choice label="Theme" options={themes} value={theme} onChange={(theme) => choose({ theme })} />
        <Choice label="Width" options={widths} value={width} onChange={(width) => choose({ width })} />
        <Choice label="Device" options={devices} value={device} onChange={(device) => choose({ device })} />
        <a href={address} target="_blank" rel="noreferrer">
          Open alone
        </a>
      </header>
      <nav aria-label="Pieces">
        {['all', ...samples.map(({ name }) => name)].map((name) => (
          <button
            key={name}
            type="button"
            aria-current={name === piece}
            onClick={() => choose({ piece: name })}
          >
            {name === 'all' ? 'All pieces' : name.replace(/(?<=[a-z])(?=[A-Z])/g, ' ')}
          </button>
        ))}
      </nav>
      <main>
        {/* Our own page on our own origin. */}
        {/* oxlint-disable-next-line react/iframe-missing-sandbox */}
        <iframe key={address} title={piece} src={address} style={{ width }} allow="microphone; camera" />
      </main>
    </div>
  );
}

interface ChoiceProps {
  label: string;
  options: Record<string, string>;
  value: string;
  onChange(value: string): void;
}

function Choice({ label, options, value, onChange }: ChoiceProps) {
  return (
    <fieldset>
      <legend>{label}</legend>
      {Object.entries(options).map(([option, name]) => (
        <label key={option}>
          <input type="radio" name={label} checked={option === value} onChange={() => onChange(option)} />
          {name}
        </label>
      ))}
    </fieldset>
  );
}
