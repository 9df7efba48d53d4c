import { Icon } from '../../../ui/Icon.tsx';
import { useTexts } from '../useTexts.ts';
import type { Download } from './appDownloads.ts';

export function Downloads({ entries }: { entries: Download[] }) {
  const t = useTexts();
  return entries.map(({ name, uri }) => (
    <a key={name} className="button" href={uri} target="_blank" rel="noopener noreferrer" vuzix-focus="true">
      <Icon name="file:download" />
      {t('app.label.download', { app: t(name) })}
    </a>
  ));
}
