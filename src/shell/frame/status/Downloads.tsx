import { Icon } from '../../../ui/Icon.tsx';
import { useTexts } from '../useTexts.ts';
import type { Download } from './appDownloads.ts';

export function Downloads({ entries, isEmphasised }: { entries: Download[]; isEmphasised?: boolean }) {
  const t = useTexts();
  return entries.map(({ name, uri, icon }) => (
    <a
      key={name}
      className={isEmphasised ? 'button is-primary' : 'button'}
      href={uri}
      target="_blank"
      rel="noopener noreferrer"
      vuzix-focus="true"
    >
      <Icon name={icon} />
      {t('app.label.download', { app: t(name) })}
    </a>
  ));
}
