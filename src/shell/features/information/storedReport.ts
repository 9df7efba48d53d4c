import type { Unchecked } from '../../../protocol/contract.ts';
import type { ProblemReport, ReportedDevice } from '../../../protocol/problemReports.ts';
import { fieldsOf } from '../../../shared/checks/fieldsOf.ts';

const text = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : '';
const number = (value: unknown) => (typeof value === 'number' ? value : NaN);

function deviceIn(value: unknown): ReportedDevice {
  const { deviceId, groupId, kind, label, id } = fieldsOf(value);
  return value
    ? { deviceId: text(deviceId), groupId: text(groupId), kind: text(kind), label: text(label), id: text(id) }
    : '';
}

/** A report from the server with every part that its view reads: anybody can send one, of any shape. */
export function readStoredReport(stored: Unchecked<ProblemReport>): ProblemReport {
  const { client, server } = fieldsOf(stored.versions);
  const { type, version, chcp } = fieldsOf(stored.versionInformation);
  const { currentWebVersion, appVersion, buildVersion } = fieldsOf(chcp);
  const test = fieldsOf(stored.speedTestResults);
  return {
    user: text(stored.user),
    autoUpdateEnabled: stored.autoUpdateEnabled === true,
    autoUpdatePath: text(stored.autoUpdatePath) || null,
    device: text(stored.device),
    hostname: text(stored.hostname),
    newHostname: text(stored.newHostname),
    versions: {
      client: { version: text(fieldsOf(client).version), release: text(fieldsOf(client).release) },
      server: { version: text(fieldsOf(server).version) },
    },
    versionCode: text(stored.versionCode) || undefined,
    versionInformation: {
      type: text(type) as ProblemReport['versionInformation']['type'],
      version: text(version),
      chcp: chcp
        ? {
            currentWebVersion: text(currentWebVersion),
            appVersion: text(appVersion),
            buildVersion: text(buildVersion),
          }
        : null,
    },
    speedTestResults: stored.speedTestResults
      ? {
          resultConnectionType: text(test.resultConnectionType),
          avgLatency: number(test.avgLatency),
          avgUpstream: number(test.avgUpstream),
          avgDownstream: number(test.avgDownstream),
        }
      : null,
    connectionType: text(stored.connectionType),
    userAgent: text(stored.userAgent),
    selectedCamera: deviceIn(stored.selectedCamera),
    selectedMicrophone: deviceIn(stored.selectedMicrophone),
    selectedOutput: deviceIn(stored.selectedOutput),
    contextData: text(stored.contextData),
    jsLog: Array.isArray(stored.jsLog) ? stored.jsLog.map(text) : [],
    comments: text(stored.comments),
  };
}
