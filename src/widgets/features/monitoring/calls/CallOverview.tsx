import { useTexts, useWidgetsState } from '../../../app/useWidgets.ts';
import { monitoringSlice } from '../monitoringSlice.ts';
import { PieChart } from '../PieChart.tsx';
import { CombinedTile, SummaryTiles } from '../Tiles.tsx';

type Figure = readonly [title: string, value: number];

const SIZES = ['zero', 'one', 'two', 'threeToFive', 'sixToTen', 'tenOrMore'] as const;

/** How long, of which kind and with how many people the sessions were. */
export function CallOverview() {
  const t = useTexts();
  const { config, sessionStatistics } = useWidgetsState(monitoringSlice.of);
  const { callTypes, participantTypes, numberOfParticipantsData } = sessionStatistics;
  const sizes = SIZES.map((size): Figure => [
    t(`monitoring.call-statistic.participants-in-calls.${size}`),
    numberOfParticipantsData?.[size] ?? 0,
  ]);
  const types: Figure[] = [
    [t('monitoring.call-statistic.regular-calls'), callTypes?.regular ?? 0],
    [t('monitoring.call-statistic.planned-calls'), callTypes?.planned ?? 0],
  ];
  const participants: Figure[] = [
    [t('monitoring.call-statistic.registered-participants'), participantTypes?.registered ?? 0],
    [t('monitoring.call-statistic.anonymous-participants'), participantTypes?.anonymous ?? 0],
  ];
  const sections: [title: string, ...tiles: Figure[][]][] = [
    [t('monitoring.call-statistic.call-types'), types],
    [t('monitoring.call-statistic.participant-types'), participants],
    [t('monitoring.call-statistic.participants-in-calls.title'), sizes.slice(0, 3), sizes.slice(3)],
  ];

  return (
    <>
      <h2>{t('monitoring.call-statistic.overview.summary')}</h2>
      <SummaryTiles {...sessionStatistics} />
      {sections.map(([title, ...tiles]) => (
        <section key={title} className="monitoring-section">
          <h2>{title}</h2>
          {config.call_statistic?.overview?.enabled && (
            <>
              <div className="monitoring-tiles">
                {tiles.map((figures) => (
                  <CombinedTile key={figures[0]![0]} figures={figures} />
                ))}
              </div>
              <PieChart
                name={title}
                slices={tiles.flat().map(([label, value]) => ({ id: label, label, value }))}
              />
            </>
          )}
        </section>
      ))}
    </>
  );
}
