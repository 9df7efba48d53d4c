import type { Machine } from '../../../../protocol/machines.ts';

import '../masterdata.css';

/** What a list tells of a machine: its name and kind, what it is, and what its fields hold. */
export function MachineWords({ machine }: { machine: Machine }) {
  const { name, type, description, readableFields } = machine;
  return (
    <span className="record-row-words has-two-lines">
      <span>{type ? `${name} (${type.name})` : name}</span>
      <span>{description}</span>
      <span className="machine-summary" title={readableFields}>
        {readableFields?.trim().replaceAll('\n', ' ').replaceAll('  ', ' · ')}
      </span>
    </span>
  );
}
