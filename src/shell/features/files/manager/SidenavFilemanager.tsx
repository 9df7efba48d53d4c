import Drawer from '@mui/material/Drawer';
import { useId } from 'react';

import { DialogBar } from '../../../../ui/dialogs/DialogBar.tsx';
import { TitleId } from '../../../../ui/dialogs/titleId.ts';
import { Icon } from '../../../../ui/icons/Icon.tsx';
import { useTexts } from '../../../core/texts/useTexts.ts';
import { isView, VIEWS, type View } from './rules.ts';

interface SidenavProps {
  view: View | 'local';
  /** Whether the recordings on this device are offered. */
  hasLocal: boolean;
  onChoose(view: View | 'local'): void;
  onClose(): void;
}

export function SidenavFilemanager({ view, hasLocal, onChoose, onClose }: SidenavProps) {
  const t = useTexts();
  const titleId = useId();
  const paper = {
    className: 'file-manager-sidenav',
    role: 'dialog',
    'aria-modal': true,
    'aria-labelledby': titleId,
  };
  const entry = (name: View | 'local', icon: string, text: string) => (
    <button
      key={name}
      type="button"
      className="bar-button"
      aria-pressed={name === view}
      onClick={() => onChoose(name)}
      vuzix-focus="true"
    >
      <Icon name={icon} />
      {text}
    </button>
  );
  return (
    <Drawer open id="filemanagersidenav" sx={{ zIndex: 'modal' }} slotProps={{ paper }} onClose={onClose}>
      <TitleId value={titleId}>
        <DialogBar title={t('dialog.filemanager.heading')} onClose={onClose} />
      </TitleId>
      <h3>{t('dialog.filemanager.sidenav.text.options')}</h3>
      {Object.keys(VIEWS)
        .filter(isView)
        .map((name) => entry(name, VIEWS[name].icon, t(VIEWS[name].entry)))}
      {hasLocal && <hr />}
      {hasLocal && entry('local', 'videocam', t('dialog.filemanager.sidenav.text.localrecordings'))}
    </Drawer>
  );
}
