/*
 * Renders one link for each download, with the entry's name serving both as the React key and as
 * the text key, so names must differ within a list.
 */
import { Icon } from '../../../ui/icons/Icon.tsx';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import type { Download } from './appDownloads.ts';

export function Downloads({ entries, isEmphasised }: { entries: Download[]; isEmphasised?: boolean }) {
  const { host } = useShell();
  const t = useTexts();
  return entries.map(({ name, uri, icon }) => (
    <a
      key={name}
      className={isEmphasised ? 'button is-primary' : 'button'}
      href={uri}
      target="_blank"
      rel="noopener noreferrer"
      onClick={(event) => {
        // Without this function the link opens a new tab as usual. With it, the default is stopped
        // first, or the address would open twice.
        if (!host.openOutside) return;
        event.preventDefault();
        host.openOutside(uri, '_system', '');
      }}
      vuzix-focus="true"
    >
      <Icon name={icon} />
      {t('app.label.download', { app: t(name) })}
    </a>
  ));
}
