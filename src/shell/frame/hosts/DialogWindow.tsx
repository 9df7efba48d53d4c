import { DialogWindow as Window } from '../../../ui/dialogs/DialogWindow.tsx';
import type { WindowProps } from '../../../ui/dialogs/PlainWindow.tsx';
import { Themed } from '../../components/Themed.tsx';

export default function DialogWindow({ isCovered, onClose, ...props }: WindowProps) {
  return (
    <Themed>
      {/* MUI gives way to its own windows only: with a plain one it would fight for the focus without end. */}
      <Window open disableEnforceFocus={isCovered} onClose={(_event, reason) => onClose(reason)} {...props} />
    </Themed>
  );
}
