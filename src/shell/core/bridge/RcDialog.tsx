/*
 * Lays a screen of the widgets app over the page. The route starts from the dialog's `locals` and
 * is then kept as state; `answerFrame` receives its setter at every handshake. A changed route
 * goes down to `RcWrapper`, which opens a new frame for it.
 */
import AppBar from '@mui/material/AppBar';
import IconButton from '@mui/material/IconButton';
import Toolbar from '@mui/material/Toolbar';
import Typography from '@mui/material/Typography';
import { useEffect, useState } from 'react';

import { Icon } from '../../../ui/Icon.tsx';
import type { DialogProps } from '../services.ts';
import { useShell } from '../useShell.ts';
import { answerFrame } from './answerFrame.ts';
import RcWrapper from './RcWrapper.tsx';

/** A screen of the widgets app over the page, under a title and a way to close it. */
export default function RcDialog({ locals, close }: DialogProps) {
  const shell = useShell();
  const [route, setRoute] = useState<string>(locals.route);

  // `onReady` returns the function that removes the hook, and the effect uses it as its cleanup:
  // once the dialog closes, the handlers registered in the hook end too.
  useEffect(() => shell.rcMessenger.onReady(() => answerFrame(shell, setRoute)), [shell]);

  const { t } = shell.texts;
  return (
    <div className="rc-dialog">
      <AppBar position="static">
        <Toolbar>
          <Typography component="h2" variant="h6" color="inherit" sx={{ flexGrow: 1 }} noWrap>
            {locals.title && t(locals.title)}
          </Typography>
          <IconButton
            color="inherit"
            edge="end"
            size="large"
            aria-label={t('general.button.close')}
            onClick={() => close()}
          >
            <Icon name="navigation:close" />
          </IconButton>
        </Toolbar>
      </AppBar>
      <RcWrapper path={route} />
    </div>
  );
}
