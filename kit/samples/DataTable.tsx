import { useState } from 'react';

import { DataTable } from '../../src/ui/table/DataTable.tsx';
import type { HeadCell, TableRow } from '../../src/ui/table/rules.ts';

const headCells: HeadCell[] = [
  { id: 'name', label: 'Name', sortable: true, mobileProps: { render: true, isTitle: true } },
  {
    id: 'creator',
    label: 'Creator',
    sortable: true,
    mobileProps: { render: true, icon: 'person', wrap: true },
  },
  { id: 'date', label: 'Date', sortable: true, mobileProps: { render: true, icon: 'today', wrap: true } },
  {
    id: 'assignments',
    label: 'Assignments',
    align: 'right',
    sortable: true,
    mobileProps: { render: true, icon: 'people', wrap: true },
  },
];

const machines = ['Pump station', 'Conveyor belt', 'Druckluftkompressorenanlage', 'Valve', 'Packing robot'];
const people = ['Anna Berger', 'Luca Rossi', 'Mei Tanaka', 'Omar Haddad', ''];

const rows: TableRow[] = Array.from({ length: 10_000 }, (_, index) => ({
  key: `course-${index}`,
  data: {
    name: `${machines[index % 5]} ${(index * 7919) % 10_000}`,
    creator: people[(index * 31) % 5],
    date: new Date(2020, 0, 1 + ((index * 4817) % 2000)),
    assignments: (index * 101) % 997,
  },
}));

export default function DataTableSample() {
  const [selected, setSelected] = useState(['course-0', 'course-3']);
  const common = {
    headCells,
    order: 'asc' as const,
    orderBy: '',
    rowsPerPage: 5,
    rowsPerPageOptions: [5, 10, 25],
    changeIfMobile: true,
    showSearchbar: true,
  };
  return (
    <div style={{ display: 'grid', gap: 24 }}>
      <DataTable
        {...common}
        label="Trainings"
        rows={rows}
        possibleExportFormats={['CSV', 'PDF']}
        exportTableContent={(format, _, __, exported) => {
          document.title = `${exported.length} rows as ${format}`;
        }}
      />
      <DataTable
        {...common}
        label="Prerequisites"
        rows={rows.slice(0, 12)}
        dense
        isSelectable
        selected={selected}
        onSelect={setSelected}
      />
    </div>
  );
}
