import { writeDate, writeTime } from '../../src/shared/dates.ts';
import { useKit } from '../../src/ui/kit.ts';

import './basics.css';

const TYPE = { page: 500, title: 500, text: 400, small: 400 };
const WEIGHTS = [300, 400, 500, 700];
const SPACES = ['xs', 's', 'm', 'l', 'form', 'xl'];
/** These hold red, green and blue; the others are whole colours. */
const TRIPLES = [
  'primary-color',
  'color-success',
  'color-warn',
  'color-error',
  'font-color',
  'background',
  'background-content',
];
const COLOURS = [
  ...TRIPLES.map((name) => [name, `rgb(var(--${name}))`]),
  ...['muted', 'line', 'tint'].map((name) => [name, `var(--${name})`]),
];

const start = new Date(2024, 3, 5, 14, 30);

export default function BasicsSample() {
  const { language } = useKit();
  return (
    <div className="basics">
      <section>
        <h2>Type</h2>
        {Object.entries(TYPE).map(([name, fontWeight]) => (
          <p key={name} style={{ fontSize: `var(--type-${name})`, fontWeight }}>
            --type-{name}
          </p>
        ))}
        {WEIGHTS.map((fontWeight) => (
          <p key={fontWeight} style={{ fontWeight }}>
            {fontWeight} Getriebe, Mjenjač, Hộp số, Редуктор
          </p>
        ))}
        <p style={{ color: 'var(--muted)' }}>A muted line says the less important.</p>
      </section>
      <section>
        <h2>Colours</h2>
        {COLOURS.map(([name, background]) => (
          <p key={name}>
            <span className="basics-colour" style={{ background }} />
            --{name}
          </p>
        ))}
      </section>
      <section>
        <h2>Space</h2>
        {SPACES.map((name) => (
          <p key={name}>
            <span className="basics-space" style={{ borderLeftWidth: `var(--space-${name})` }} />
            --space-{name}
          </p>
        ))}
      </section>
      <section>
        <h2>Dates</h2>
        <p>{writeDate(start, language)}</p>
        <p>{writeTime(start, language)}</p>
      </section>
    </div>
  );
}
