/*
 * Shows four date fields over two states. The first, the German one and the disabled one share
 * `start`, so a change in either of the first two appears in all three, while the plain field
 * keeps `day` for itself.
 */
import { useState } from 'react';

import { DateField } from '../../src/ui/inputs/dates/DateField.tsx';
import { useKit, KitContext } from '../../src/ui/kit.ts';

export default function DateFieldSample() {
  const kit = useKit();
  // Months count from zero, so this is 5 April 2026, 14:30 local time.
  const [start, setStart] = useState<Date | null>(new Date(2026, 3, 5, 14, 30));
  // Null means empty and gives no helper text, because `Number.isNaN(undefined)` is false; only a
  // Date whose time is NaN does.
  const [day, setDay] = useState<Date | null>(null);
  return (
    <div style={{ display: 'grid', gap: 24, maxWidth: 400 }}>
      <DateField
        withTime
        todayText="Today"
        label="Scheduled start"
        value={start}
        onChange={setStart}
        minutesStep={5}
      />
      <DateField
        label="Start date"
        value={day}
        onChange={setDay}
        max={new Date(2030, 0, 1)}
        helperText={Number.isNaN(day?.getTime()) ? 'The date is not complete.' : undefined}
      />
      <KitContext value={{ ...kit, language: 'de' }}>
        <DateField
          withTime
          label="Geplantes Ende"
          value={start}
          onChange={setStart}
          error
          helperText="Das Datum ist ungültig"
        />
      </KitContext>
      <DateField disabled label="End date" value={start} onChange={setStart} />
    </div>
  );
}
