import { DialogWindow as Window } from '../../../ui/dialogs/DialogWindow.tsx';
import { Themed } from '../../components/Themed.tsx';
import type { OpenDialog } from '../../core/overlays/dialogs.ts';

export default function DialogWindow({ dialog }: { dialog: OpenDialog }) {
  const { content, options, cancel } = dialog;
  return (
    <Themed>
      <Window
        open
        fullScreen={options.fullscreen}
        onClose={(_event, reason) => {
          const mayClose =
            reason === 'escapeKeyDown' ? options.escapeToClose !== false : options.clickOutsideToClose;
          if (mayClose) cancel(reason);
        }}
      >
        {content}
      </Window>
    </Themed>
  );
}
