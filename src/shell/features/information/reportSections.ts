import type { ProblemReport, ReportedDevice } from '../../../protocol/problemReports.ts';
import type { Texts } from '../../core/texts/texts.ts';

/** `updates` marks the row below which their source can be changed. */
type Row = [label: string, value: string, about?: 'updates'];

interface ReportSection {
  title: string;
  rows: Row[];
}

const HEADING = 'dialog.infocenter.heading';
const NONE = '–';

const rounded = (value: number | undefined, unit: string) =>
  !Number.isFinite(value) ? NONE : `${Math.round(Number(value))} ${unit}`;

/** A report in the order in which support reads it. */
export function reportSections(
  report: ProblemReport,
  t: Texts['t'],
  { isDeveloping, isStored }: { isDeveloping: boolean; isStored: boolean },
): ReportSection[] {
  const { versions, versionInformation, speedTestResults: test } = report;
  const { chcp, version } = versionInformation;
  const row = (key: string, value?: string): Row => [t(`${HEADING}.${key}`), value || NONE];

  const device = (key: string, chosen: ReportedDevice): ReportSection => {
    const { deviceId, groupId, kind, label, id } = chosen || {};
    return {
      title: t(`${HEADING}.device.${key}`),
      rows: Object.entries({ deviceId, groupId, kind, label, id }).map(([name, value]) =>
        row(`device.${name}`, value),
      ),
    };
  };

  const client = [versions.client.version, report.versionCode ?? versions.client.release];
  const pages = chcp && [
    chcp.currentWebVersion,
    `(${chcp.appVersion}/${chcp.buildVersion})`,
    report.autoUpdatePath,
  ];
  const updates: Row[] = pages
    ? [[t(`${HEADING}.updateVersion`), pages.filter(Boolean).join(' '), 'updates']]
    : [];
  return [
    {
      title: t(`${HEADING}.environment`),
      rows: [
        ...(isStored ? [row('hostname', report.hostname)] : []),
        row('clientVersion', client.filter(Boolean).join(' ')),
        row('serverVersion', versions.server.version),
        [`${report.device} ${t(`${HEADING}.deviceVersion`)}`, version || NONE],
        ...updates,
        row('userAgent', report.userAgent),
        ...(isDeveloping ? [row('contextData', report.contextData)] : []),
      ],
    },
    device('selectedMicrophone', report.selectedMicrophone),
    device('selectedCamera', report.selectedCamera),
    device('selectedOutput', report.selectedOutput),
    {
      title: t(`${HEADING}.network.networkTestResults`),
      rows: [
        row('network.connectionType', test?.resultConnectionType),
        row('network.averageLatency', rounded(test?.avgLatency, 'ms')),
        row('network.averageUpstream', rounded(test?.avgUpstream, 'kbit/s')),
        row('network.averageDownstream', rounded(test?.avgDownstream, 'kbit/s')),
      ],
    },
    {
      title: t(`${HEADING}.network.selectedQuality`),
      rows: [row('network.connectionType', report.connectionType)],
    },
  ];
}
