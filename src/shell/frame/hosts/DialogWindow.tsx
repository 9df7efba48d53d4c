import { DialogWindow as Window } from '../../../ui/dialogs/DialogWindow.tsx';
import type { WindowProps } from '../../../ui/dialogs/PlainWindow.tsx';
import { Themed } from '../../components/Themed.tsx';

export default function DialogWindow({ onClose, ...props }: WindowProps) {
  return (
    <Themed>
      <Window open onClose={(_event, reason) => onClose(reason)} {...props} />
    </Themed>
  );
}
