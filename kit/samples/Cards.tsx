import { GenericButton } from '../../src/ui/bars/GenericButton.tsx';
import { GenericCard } from '../../src/ui/cards/GenericCard.tsx';
import { ResponsiveCard } from '../../src/ui/cards/ResponsiveCard.tsx';
import { Icon } from '../../src/ui/icons/Icon.tsx';

const picture = (color: string) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 160 90"><path fill="${color}" d="M0 0h160v90H0z"/><g fill="none" stroke="#fff" stroke-width="6"><circle cx="80" cy="45" r="22"/><path d="M0 45h58M102 45h58M80 23V8h20"/></g></svg>`,
  )}`;

const records = [
  {
    title: 'Changing the oil filter',
    subheader: '12 steps',
    image: picture('#2a4290'),
    content: 'Let the engine cool down first.\nYou need a 27 mm socket and a pan for 5 litres.',
  },
  {
    title: 'Druckluftkompressorenwartungsanweisung für Schraubenverdichter mit Frequenzumrichter',
    subheader: 'Anna Berger',
    image: picture('#25755a'),
    content:
      'Before every start: check the belt, the pressure and the drain. After a longer rest, let it run without a load for five minutes and listen. A sharp noise means worn bearings; call the service then.',
  },
  { title: 'Valve', subheader: '', image: picture('#8c4a1f'), content: '' },
];

const row = { display: 'flex', flexWrap: 'wrap', alignItems: 'flex-start', gap: 8 } as const;

export default function CardsSample() {
  const start = <GenericButton text="Start" icon="play_arrow" onClick={() => {}} />;
  return (
    <>
      <h2>GenericCard</h2>
      <div style={row}>
        {records.map((record) => (
          <GenericCard
            key={record.title}
            {...record}
            avatar={<Icon name="settings" />}
            width="default"
            height="default"
            footerActions={start}
          />
        ))}
        <GenericCard title="Only a header" subheader="Nothing below" width={240} />
      </div>
      <h2>ResponsiveCard</h2>
      <div style={row}>
        {records.map((record) => (
          <ResponsiveCard
            key={record.title}
            {...record}
            headerAction={<Icon name="star" />}
            startAction={start}
          />
        ))}
      </div>
    </>
  );
}
