import Menu from '@mui/material/Menu';
import MenuItem from '@mui/material/MenuItem';
import { useState } from 'react';

import { IconButton } from '../../../ui/icons/IconButton.tsx';
import { lazyPart } from '../../../ui/lazyPart.tsx';
import { endWork, withLoss } from '../../components/leave.ts';
import { isSmallScreen } from '../../core/isSmallScreen.ts';
import { isAgreed } from '../../core/overlays/question.ts';
import { useTexts } from '../../core/texts/useTexts.ts';
import { useShell } from '../../core/useShell.ts';
import { useRestartQuestion } from './useRestartQuestion.ts';

const ProblemReportDialog = lazyPart(() => import('./ProblemReportDialog.tsx'));

/** Time for the switch to be seen before the restart. */
const RESTART_DELAY = 1000;

interface InformationMenuProps {
  isDeveloping: boolean;
  onDeveloping(isDeveloping: boolean): void;
  onClose(): void;
}

/** What support may ask a person to do. */
export function InformationMenu({ isDeveloping, onDeveloping, onClose }: InformationMenuProps) {
  const shell = useShell();
  const { app, callControl, dialogs, rcMessenger, storage } = shell;
  const t = useTexts();
  const mayRestart = useRestartQuestion();
  const [button, setButton] = useState<HTMLElement | null>(null);

  function reportProblem() {
    // In a call the conference screen asks for the comment, where it can ask the others for reports, too.
    if (callControl.getCallID() && rcMessenger.hasListener('conference:receive_problem_report')) {
      rcMessenger.send('conference:problem-report', {});
      return onClose();
    }
    const options = { fullscreen: isSmallScreen(), multiple: true };
    dialogs.show(ProblemReportDialog, {}, options).catch(() => {});
  }

  async function toggleDevelopment() {
    if (!isDeveloping && !(await mayRestart('dialog.infocenter.button.developerOptionsText'))) return;
    storage.set('developmentMode', !isDeveloping);
    onDeveloping(!isDeveloping);
    if (!isDeveloping) setTimeout(app.reload, RESTART_DELAY);
  }

  async function resetSettings() {
    const question = {
      title: t('dialog.infocenter.resetDialog.title'),
      text: await withLoss(t('dialog.infocenter.resetDialog.textContent'), shell),
      ok: t('dialog.infocenter.resetDialog.button.ok'),
      cancel: t('dialog.infocenter.resetDialog.button.cancel'),
    };
    if (!(await isAgreed(dialogs, question, { clickOutsideToClose: true }))) return;
    await endWork(shell, app.resetLocalAppSettings);
    app.reload();
  }

  const entries: [string, () => unknown][] = [
    [t('dialog.infocenter.button.sendProblemReport'), reportProblem],
    [
      `${t('dialog.infocenter.button.toggleDeveloperOptions')} (${isDeveloping ? 'on' : 'off'})`,
      toggleDevelopment,
    ],
    [t('dialog.infocenter.button.resetLocalSettings'), resetSettings],
  ];
  return (
    <>
      <IconButton
        icon="navigation:more_vert"
        label={t('general.label.more')}
        aria-haspopup="menu"
        aria-expanded={button !== null}
        onClick={(event) => setButton(event.currentTarget)}
      />
      <Menu anchorEl={button} open={button !== null} onClose={() => setButton(null)}>
        {entries.map(([title, act], index) => (
          <MenuItem
            key={title}
            divider={index === entries.length - 2}
            sx={{ minHeight: { sm: 48 }, whiteSpace: 'normal' }}
            onClick={() => {
              setButton(null);
              void act();
            }}
          >
            {title}
          </MenuItem>
        ))}
      </Menu>
    </>
  );
}
