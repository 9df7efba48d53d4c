import { Toggle } from '../../../../ui/inputs/Toggle.tsx';
import { PendingRecords } from '../../../components/records/PendingRecords.tsx';
import type { Records } from '../../../components/records/useRecords.ts';
import type { Feature } from '../../../core/catalogue/feature.ts';
import { useTexts } from '../../../core/texts/useTexts.ts';

interface AdminFeaturesProps {
  features: Records<Feature>;
  /** The features that somebody has switched since. */
  switched: Record<string, boolean>;
  onSwitch(id: string, isEnabled: boolean): void;
}

/** "Call in", for one that has no title. */
const wordsIn = (id: string) => id.charAt(0) + id.slice(1).toLowerCase().replaceAll('_', ' ');

/** What a team can have, each with a switch. */
export function AdminFeatures({ features: { records, retry }, switched, onSwitch }: AdminFeaturesProps) {
  const t = useTexts();
  if (!Array.isArray(records)) return <PendingRecords {...{ records, retry }} />;
  return (
    <div className="team-features">
      {records.map(({ id, i18n, isEnabled }) => (
        <Toggle
          key={id}
          label={i18n ? t(i18n) : wordsIn(id)}
          value={switched[id] ?? isEnabled === true}
          onChange={(value) => onSwitch(id, value)}
        />
      ))}
    </div>
  );
}
