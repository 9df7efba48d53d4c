import Drawer from '@mui/material/Drawer';

import { useTexts } from '../../../core/texts/useTexts.ts';
import { useShell } from '../../../core/useShell.ts';

import '../chat.css';

/** A sheet with the ways to a file for the chat that is open. Nothing shows it: people use `InputRow.tsx`. */
export function ChatMenu({ visible, onClose }: { visible: boolean; onClose(): void }) {
  const { broadcasts, feature } = useShell();
  const t = useTexts();
  const entries = [
    { name: t('directive.chat.menu.addFile'), run: () => broadcasts.send('chat:dropzone') },
    {
      name: t('directive.chat.menu.fileManager'),
      run: () => feature.open('FILE_MANAGER', undefined, true),
    },
    { name: t('directive.chat.menu.cancel') },
  ];
  return (
    <Drawer anchor="bottom" open={visible} onClose={onClose} onClick={onClose}>
      <ul className="chat-offers">
        {entries.map(({ name, run }) => (
          <li key={name}>
            <button type="button" className="bar-button" onClick={run}>
              {name}
            </button>
          </li>
        ))}
      </ul>
    </Drawer>
  );
}
